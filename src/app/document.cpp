#include "app/document.h"

#include "app/engine.h"
#include "app/view.h"
#include "base/files.h"
#include "base/strings.h"
#include "commands/session.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/file_codes.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/store.h"
#include "files/figure_files.h"
#include "files/management.h"
#include "files/recognition.h"
#include "files/save_as.h"
#include "files/state.h"
#include "interaction/choice.h"
#include "interaction/kept_typing.h"
#include "measures/formulas.h"
#include "platform/alerts.h"
#include "platform/state.h"
#include "platform/system.h"
#include "qt/image_fetcher.h"
#include "rendering/images.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "toolbox/menus.h"

#include <QFileInfo>
#include <QUrl>

#include <algorithm>
#include <cerrno>
#include <map>
#include <optional>
#include <set>

namespace tirva {

namespace {

std::vector<TMGeoDocument*> documents;  // in the order of their opening
int new_figures = 0;

// Right after read_file has failed.
std::string cannot_open(const std::string& path) {
    const std::string reason = qt_error_string(errno).toStdString();
    return fileopenfailedstr + "\n" + path + "\n" + reason;
}

// Of a file, or of what lies at an address.
std::string name_of(const std::string& path) {
    if (path.starts_with('/')) return std::string(file_name(path));
    return QUrl::fromEncoded(path.c_str()).fileName().toStdString();
}

// Save replaces a file of the previous edition by one of ours, and never one of another kind.
int format_of(const std::string& bytes) {
    if (which_file_type(bytes) == FILE_SITUATION) return SAVE_SITUATION;
    if (reading.file_version == VERSION_OLD_BINARY) return SAVE_OLD_BINARY;
    return reading.file_OS == OS_TI92   ? SAVE_TI92
           : reading.file_OS == OS_TI83 ? SAVE_TI83
                                        : SAVE_FIGURE;
}

std::string is_no_figure(const std::string& path) {
    return TheFilestr + name_of(path) + SeemNotTirvastr;
}

}  // namespace

TMGeoDocument::TMGeoDocument(FigureView& view) : figureView(view) {
    documents.push_back(this);
}

TMGeoDocument::~TMGeoDocument() {
    close();
}

void TMGeoDocument::close() {
    std::erase(documents, this);
    fetcher.reset();
    session_page_closed(&figureView);
}

const std::vector<TMGeoDocument*>& TMGeoDocument::openDocuments() {
    return documents;
}

TMGeoDocument* TMGeoDocument::currentDocument() {
    return FindDocumentWith(windows.FrontHwnd);
}

TMGeoDocument* TMGeoDocument::FindDocumentWith(const TMFigureView* view) {
    auto found = std::find_if(documents.begin(), documents.end(),
                              [&](auto* d) { return &d->figureView == view; });
    return found == documents.end() ? nullptr : *found;
}

TMGeoDocument* TMGeoDocument::FindDocumentWith(const tirva_win_info* figure) {
    auto found = std::find_if(documents.begin(), documents.end(),
                              [&](auto* d) { return d->figureView.info() == figure; });
    return found == documents.end() ? nullptr : *found;
}

// Opening.

// The figure takes its place in the view, the former one goes.
void TMGeoDocument::show(std::unique_ptr<tirva_win_info> fresh) {
    auto former = figureView.setInfo(std::move(fresh));
    if (former) dispos_tobjet(std::move(former), true);
    build.info = figureView.info();
    if (std::exchange(reading.move_origin, false))
        figureView.SetOriginDD(reading.saved_origin.x, reading.saved_origin.y);
    else
        figureView.SetOriginDD(-figureView.width() / 2, -figureView.height() / 2);
}

// What the user does from now on can be undone, and nothing before it.
void TMGeoDocument::settle() {
    tirva_win_info* figure = figureView.info();
    restore_HS_axe_string();
    forget_steps();
    _undo_dirty(figure);
}

void TMGeoDocument::newFigure() {
    show(init_Tobjet());
    figureView.info()->is_new = true;
    figureView.info()->name = Figurestr + std::to_string(++new_figures);
    if (!construct_axe_invisible()) return;
    settle();
}

bool TMGeoDocument::read(const std::string& bytes, const std::string& path, bool part_will_do,
                         bool with_menus) {
    auto former = build.info;
    auto fresh = init_Tobjet();
    const int format = format_of(bytes);
    bool whole = format == SAVE_SITUATION ? read_situation_fromStr(bytes, path, with_menus)
                                          : read_figure_from_file(bytes, path);
    if (!fresh->count || (!whole && !part_will_do)) {
        build.info = former;
        dispos_tobjet(std::move(fresh), false);
        return false;
    }
    show(std::move(fresh));
    tirva_win_info* figure = figureView.info();
    figure->name = name_of(path);
    // What a later edition adds isn't kept.
    if (whole &&
        (reading.file_version != VERSION_CURRENT || reading.file_version_nb <= iFileVersion)) {
        figure->path = path;
        figure->has_file = true;
        figure->file_format = format;
    }
    settle();
    return whole;
}

std::string TMGeoDocument::readFromFile(const std::string& path, const std::string& local_copy) {
    bool local = QFileInfo::exists(QString::fromStdString(path));
    const file_stamp on_disk = stamp_of(path);
    unreadable = true;
    const auto bytes = read_file(local ? path : local_copy);
    if (!bytes) return cannot_open(local ? path : local_copy);
    if (!seems_a_figure(*bytes)) return is_no_figure(path);
    unreadable = false;
    figureView.setCurrentView();  // readers lay texts out for the view in front
    ViewLock lock(&figureView);
    const tirva_win_info* former = figureView.info();
    bool whole = read(*bytes, path, true, local);
    tirva_win_info* figure = figureView.info();
    const std::string complaint = std::exchange(reading.complaint, {}),
                      heading = name_of(path) + "\n";
    if (figure == former) return complaint.empty() ? is_no_figure(path) : heading + complaint;
    figure->on_disk = on_disk;
    if (!local && figure->images_beside) fetchImages(path);
    if (!whole) {
        ShowMessage(heading + (complaint.empty() ? badobjectti83str : complaint));
    } else if (local) {
        files.last_path = path;
    } else {
        figure->path.clear();
        figure->has_file = false;
    }
    return {};
}

// The figure is shown without them meanwhile. Its undo copy shares the records that are filled.
void TMGeoDocument::fetchImages(const std::string& address) {
    std::multimap<std::string, std::shared_ptr<bitmap_info>> missing;
    std::set<std::string> names;
    const auto note = [&](const std::shared_ptr<bitmap_info>& record) {
        if (record && !record->image) names.insert(missing.emplace(record->name, record)->first);
    };
    note(figureView.info()->background_image);
    for (const object* obj = figureView.info()->first; obj; obj = obj->next) note(obj->image);
    if (names.empty()) return;
    const auto fill = [this, missing](const std::string& name, const auto& image) {
        for (auto [record, end] = missing.equal_range(name); record != end; ++record)
            *record->second = *create_bitmap_info(image, name);
        const current_figure_guard current(figureView.info());
        for (object* obj = build.info->first; obj; obj = obj->next)
            if (obj->type->number == TYPE_BUTTON) const_obj(obj);  // it grows round its image
        figureView.InvalidateRect(nullptr);
    };
    fetcher = std::make_unique<ImageFetcher>(address, names, fill);
}

void TMGeoDocument::revertDocumentToSaved() {
    tirva_win_info* figure = figureView.info();
    if (!figure || !figure->has_file) return;
    choix_menu(BACK_TO_POINTER);
    if (figure->modified && sys->CautionAlert(ALERT_OK_NO, DicardChanges1) != ANSWER_OK) return;
    const file_stamp on_disk = stamp_of(figure->path);
    const auto bytes = read_file(figure->path);
    if (!bytes) return ShowMessage(cannot_open(figure->path));
    if (!read(*bytes, std::string(figure->path), false))
        return ShowMessage(is_no_figure(figure->path));
    figureView.info()->on_disk = on_disk;
    windowDidBecomeMain();
    figureView.InvalidateRect(nullptr);
}

how_much_read TMGeoDocument::replaceFigure(const std::string& bytes, const std::string& path) {
    figureView.setCurrentView();
    const ViewLock lock(&figureView);
    if (!lock || windows.FrontHwnd != &figureView) return READ_NONE;
    choix_menu(BACK_TO_POINTER);
    reading.saved_size = {};
    const tirva_win_info* former = figureView.info();
    const bool whole = read(bytes, path, true);
    tirva_win_info* figure = figureView.info();
    if (figure == former) return READ_NONE;
    figure->path.clear();
    figure->has_file = false;
    windowDidBecomeMain();
    return whole ? READ_WHOLE : READ_PART;
}

// Coming to the front.

void TMGeoDocument::windowDidBecomeMain() {
    figureView.stopTimer();
    figureView.activate();
    if (std::exchange(unreadable, false)) newFigure();
    figureView.CheckFigureTimer();
    engine().update_description_menu();
    engine().modifiedChanged(figureView.info());
}

void TMGeoDocument::windowDidResignMain() {
    if (figureView.printing) return;
    change_active_text(nullptr);
    figureView.stopTimer();
}

// Saving.

bool TMGeoDocument::saveDocument() {
    const ViewLock lock(&figureView);
    if (!lock || !figureView.info()) return false;
    return has_own_file(*figureView.info()) ? save_figure(&figureView) : saveDocumentAs();
}

bool TMGeoDocument::saveDocumentAs() {
    const ViewLock lock(&figureView);
    if (!lock) return false;
    const kept_entry entry;
    choix_menu(BACK_TO_POINTER);  // the figure rests while the dialog is open
    return SaveAs(&figureView, SAVE_MODE_FIGURE);
}

bool TMGeoDocument::writeToURL(const std::string& path) {
    const ViewLock lock(&figureView);
    return lock && figureView.info() && save_figure_to(&figureView, path);
}

bool TMGeoDocument::mayClose() {
    const ViewLock lock(&figureView);  // the page may go away while the question is open
    if (!lock || !figureView.info()) return true;
    figureView.setCurrentView();
    // What the hand is doing ends here: the question takes the release.
    if (std::exchange(mouse.mouse_is_down, false)) choix_menu(BACK_TO_POINTER);
    switch (save_modif_figure(&figureView)) {
        case CLOSE_SAVE:
        case CLOSE_SAVE_AS:
            // A copy for the previous edition may lack something: the figure itself isn't saved.
            return saveDocument() && (has_own_file(*figureView.info()) || mayClose());
        case CLOSE_CANCEL:
            return false;
        default:
            return true;
    }
}

std::string TMGeoDocument::title() const {
    const tirva_win_info* figure = figureView.info();
    if (!figure) return {};
    return figure->modified && !figure->name.ends_with('*') ? figure->name + " *" : figure->name;
}

// Change of language.

namespace {

struct written_form {
    void (*number)(std::string&);
    void (*formula)(std::string&);
    std::string (*coordinates)(std::string, const std::vector<insert_object>&);
};

void rewrite(object& obj, const written_form& form) {
    if (!obj.type_text_fixed) obj.type_text.clear();
    form.formula(obj.formule_str);
    for (TErec& te : obj.texts) {
        const bool pending = te.regen || te.text != te.source_text;
        te.text = form.coordinates(std::move(te.text), obj.included);
        te.source.text = form.coordinates(std::move(te.source.text), obj.included);
        te.source_text = te.text;
        if (obj.type->number == TYPE_FORMULA) form.formula(te.text);
        if (te.style_origin == STYLE_VALUE) form.number(te.text);
        for (std::vector<std::string>& row : te.rows)
            for (std::string& cell : row) form.number(cell);
        te.regen = pending || te.text != te.source_text;
    }
}

void rewrite(FigureView& view, const written_form& form) {
    tirva_win_info* shown = view.info();
    for (tirva_win_info* figure : {shown, shown ? shown->undo_copy.get() : nullptr})
        for (object* obj = figure ? figure->first : nullptr; obj; obj = obj->next)
            rewrite(*obj, form);
    view.InvalidateRect(nullptr);
}

}  // namespace

void TMGeoDocument::convertUSproc() {
    rewrite(figureView, {nombre_fromLang2US, Conform, coordsep_fromLang2US});
}
void TMGeoDocument::convertLanguageproc() {
    rewrite(figureView, {nombre_fromUS2Lang, formula_fromUS2Lang, coordsep_fromUS2Lang});
}

}  // namespace tirva
