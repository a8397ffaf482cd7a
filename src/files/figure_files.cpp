#include "files/figure_files.h"

#include "base/files.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "figure/codes.h"
#include "figure/device.h"
#include "figure/file_codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/macro_files.h"
#include "files/management.h"
#include "files/menu_files.h"
#include "files/object_reader.h"
#include "files/object_writer.h"
#include "files/recognition.h"
#include "files/record.h"
#include "files/record_words.h"
#include "files/state.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "rendering/image_block.h"
#include "rendering/images.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/active_text.h"
#include "toolbox/profile_store.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace tirva {

namespace {

constexpr std::string_view figure_keyword = "Figure description:",
                           menu_keyword = "Menu bar description:", macro_keyword = "Used macro";

// ---- writing

TMFigureView* view_of_current_figure() {
    TMFigureView* found = nullptr;
    app->enumChildWindows([&](TMFigureView* view) {
        if (view->info() == build.info) found = view;
        return !found;
    });
    return found;
}

bool is_stored(const std::shared_ptr<bitmap_info>& image) {
    return image && image->image && !image->name.empty() && !TI_screens(image->name);
}

// All images of the figure that files hold: the background first.
std::vector<bitmap_info*> stored_images() {
    std::vector<bitmap_info*> images;
    if (is_stored(build.info->background_image))
        images.push_back(build.info->background_image.get());
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (is_stored(obj->image)) images.push_back(obj->image.get());
    return images;
}

bool same_picture(const TMUniversalBitmap& a, const TMUniversalBitmap& b) {
    return &a == &b || (a.width() == b.width() && opaque_pixels(a) == opaque_pixels(b));
}

bool shows(const std::string& path, const TMUniversalBitmap& image) {
    auto there = load_image_file(path);
    return there && same_picture(*there, image);
}

}  // namespace

bool lies_beside(const std::string& figure_path, std::string_view name,
                 const TMUniversalBitmap& image) {
    return !figure_path.empty() && shows(concatbitmaptofigfile(name, figure_path), image);
}

namespace {

// An image is found by its name alone, so different images get different ones, and a name never
// means somebody else's file. A name ends at a comma, and an image that has no file is stored as a
// bitmap.
void settle_image_names(const std::string& path) {
    const std::string& old_path = build.info->path;
    std::map<std::string, const TMUniversalBitmap*> taken;
    for (bitmap_info* record : stored_images()) {
        const TMUniversalBitmap* image = record->image.get();
        std::string name(file_name(record->name));
        std::replace(name.begin(), name.end(), ',', '_');
        std::size_t point = std::min(name.rfind('.'), name.size());
        if (name.size() - point > 3 && !lies_beside(old_path, name, *image))
            name.replace(point, std::string::npos, ".bmp");
        auto is_free = [&](const std::string& wanted) {
            if (auto other = taken.find(wanted); other != taken.end())
                return same_picture(*other->second, *image);
            std::string beside = concatbitmaptofigfile(wanted, path);
            if (build.info->images_beside && stamp_of(beside) != file_stamp() &&
                !shows(beside, *image))
                return false;
            taken.emplace(wanted, image);
            return true;
        };
        record->name = name;
        for (int n = 2; !is_free(record->name); n++)
            record->name = name.substr(0, point) + " " + std::to_string(n) + name.substr(point);
    }
}

bool save_bitmap_desc(const bitmap_info& image, std::string& out) {
    std::string bytes = compress_bitmap(*image.image);
    if (bytes.empty()) return false;
    out += image.name;
    addendline(out);
    out += encode64(bytes);
    addendline(out);
    addendline(out);
    return true;
}

bool images_to_text(std::string& out) {
    std::set<std::string> written;
    for (const bitmap_info* image : stored_images()) {
        if (written.empty()) {
            out += images_separator;
            addendline(out);
            if (!is_stored(build.info->background_image)) addendline(out);
        }
        if (written.insert(image->name).second && !save_bitmap_desc(*image, out)) return false;
    }
    return true;
}

void objects_to_text(std::string& out) {
    files.Minfo_current = nullptr;
    for (object* obj = build.info->first; obj; obj = obj->next) {
        save_init_macro_appl(obj, out);
        if (obj->final_number && obj->construction != &classe_intersection)
            object_to_string(obj, out);
    }
}

void write_auto_animate(const tirva_win_info* info, std::string& out) {
    if (!info->animate_on_open || !current_figure_has_spring()) return;
    out += "Animate on open";
    addendline(out);
}

void write_bk_bitmap(std::string& out) {
    const tirva_win_info& info = *build.info;
    if (info.background_image && !info.background_image->name.empty())
        out += "Background:" + info.background_image->name;
    else if (info.background_color != BLANC)
        out +=
            "Background Color:" + TIRVACOLORNAME(TMCOLORTOCLOSESTINDEXCOLOR(info.background_color));
    else
        return;
    addendline(out);
}

void write_window_rect(std::string& out) {
    const TMRECT window = window_of_current_figure();
    const TMPOINT origin{window.left, window.top},
        size{window.right - window.left, window.bottom - window.top};
    out += "Window center x:";
    sprintfWracshort(origin.x + size.x / 2, 1, out);
    out += "cm y:";
    sprintfWracshort(origin.y + size.y / 2, -1, out);
    out += "cm Window size x:";
    sprintfWracshort(size.x, 1, out);
    out += "cm y:";
    sprintfWracshort(size.y, 1, out);
    out += "cm";
    addendline(out);
}

// The lines between the macros and the objects.
void write_heading(std::string& out) {
    write_window_rect(out);
    out += "Resolution: " + std::to_string(int(screen.PixelPerCm)) + " ppc";
    addendline(out);
    write_bk_bitmap(out);
    write_password(build.info->password, out);
    write_auto_animate(build.info, out);
    addendline(out);
}

// ---- reading

void next_line(text_cursor& in) {
    in.supprendline();
    in.skip_lines();
}

bool take_line(text_cursor& in, std::string_view word, std::string& value) {
    if (!in.take(word)) return false;
    value = in.line();
    in.skip_lines();
    return true;
}

// What doesn't need a damaged macro is a figure all the same.
bool read_macro_section(text_cursor& in) {
    if (!in.begins(macro_keyword)) return true;
    const std::size_t objects = std::min(in.text.find(figure_keyword, in.at), in.text.size());
    next_line(in);
    bool whole = read_used_macros(in, figure_keyword, true);
    if (!whole) in.at = objects;
    next_line(in);
    return whole;
}

// What was in the top left corner of the view comes there again, whatever size the view has now.
void read_window_line(text_cursor& in) {
    if (!in.begins("Window center x:")) return;
    text_cursor line{in.line()};
    TMPOINT centre;
    centre.x = cm2pixI(line);
    centre.y = -cm2pixI(line);
    TMPOINT& size = reading.saved_size;
    size = {};
    if (std::size_t at = line.text.find("Window size x:", line.at); at != std::string_view::npos) {
        line.at = at;
        size.x = std::max(cm2pixI(line), 0);
        size.y = std::max(cm2pixI(line), 0);
    }
    in.skip_lines();
    TMPOINT half{size.x / 2, size.y / 2};
    if (size.x == 0 || size.y == 0)
        if (const DisplayDevice* device = layers.staticdisplaydevice) {
            const TMRECT& shown = device->portRect;
            half = {(shown.right - shown.left) / 2, (shown.bottom - shown.top) / 2};
        }
    const TMRECT& page = build.FullDrawingPage;
    reading.saved_origin = {std::clamp(centre.x - half.x, page.left, page.right),
                            std::clamp(centre.y - half.y, page.top, page.bottom)};
    reading.move_origin = true;
}

// A calculator screen, an image of the images section, or a file beside the figure.
std::shared_ptr<TMUniversalBitmap> load_image(const std::string& name, const std::string& path,
                                              const image_section& images) {
    std::int64_t& left = reading.allowance.pixels;
    if (left < 0 || reading.unseen) return nullptr;
    if (!TI_screens(name) && !images.empty()) return load_included_bitmap(images, name);
    auto image = TI_screens(name) ? load_TI_bitmap_by_name(name)
                                  : load_image_file(concatbitmaptofigfile(name, path));
    if (image) left -= std::int64_t(image->width()) * image->height();
    return left < 0 ? nullptr : image;
}

// The image that a file means by a name; all objects that name it share its pixels. One that can't
// be found keeps its name, without a picture: the next save still names it.
std::shared_ptr<bitmap_info> _add_bitmap_to(std::string_view name, const std::string& path,
                                            const image_section& images) {
    std::string plain(file_name(name));  // an image of this figure, whatever folder the file names
    if (plain.empty() || plain == "..") return nullptr;
    std::shared_ptr<bitmap_info>& first = reading.images[plain];
    if (!first) first = create_bitmap_info(load_image(plain, path, images), plain);
    if (!first) (first = std::make_shared<bitmap_info>())->name = plain;
    return std::make_shared<bitmap_info>(*first);
}

void read_heading(text_cursor& in, const std::string& path, const image_section& images) {
    tirva_win_info& info = *build.info;
    text_cursor resolution{in.line()};
    if (resolution.take("Resolution:")) resolution.real(reading.DocumentPixelPerCm);
    in.skip_lines();
    std::string name;
    if (take_line(in, "Background Color:", name))
        info.background_color = COLORNAMETMCOLOR(name);
    else if (take_line(in, "Background:", name))
        info.background_image = _add_bitmap_to(name, path, images);
    info.password.clear();
    info.password_came_along = read_password(in, info.password);
    // The user's own macros stay open.
    for (std::size_t i = reading.classes_before; i < build.Tclasse.size(); ++i)
        if (construct_class& brought = *build.Tclasse[i]; brought.password.empty())
            brought.password = info.password;
    if (in.begins("Animate on open")) {
        info.animate_on_open = true;
        next_line(in);
    }
}

bool begins_record(text_cursor in) {
    if (in.peek() == '"' || in.begins("Ma:")) return true;
    std::size_t start = in.at;
    in.skip("0123456789");
    return in.at > start && in.peek() == ':';
}

bool ends_amid_a_line(std::string_view text) {
    const std::size_t last = text.find_last_not_of(" \t\x1A");
    return reading.file_version == VERSION_CURRENT && last != text.npos && text[last] != '\n' &&
           text[last] != '\r';
}

// A polygon keeps its image as it was laid into its corners: up to a window full of pixels.
std::int64_t size_when_warped(const object* obj) {
    if (!obj->image || !is_polygon(type_of(obj)) || obj->values.empty()) return 0;
    constexpr double WINDOW = 1e6, PIXELS_FOR_ONE = 4;
    const auto [left, right] = std::ranges::minmax(obj->values, {}, &valeur::h);
    const auto [top, bottom] = std::ranges::minmax(obj->values, {}, &valeur::v);
    return std::int64_t(std::fmin((right.h - left.h) * (bottom.v - top.v), WINDOW) /
                        PIXELS_FOR_ONE);
}

bool read_objects(text_cursor& in, const std::string& path, const image_section& images) {
    tirva_win_info& info = *build.info;
    for (in.skip_lines(); begins_record(in); in.skip_lines()) {
        std::size_t start = in.at;
        object* made = nullptr;
        bool applies_macro = in.begins("Ma:");
        if (!(applies_macro ? read_init_macro_appl(in) : string_to_object(in, made)) ||
            in.at == start)
            return false;
        if (!made) continue;
        if (made->image && !made->image->image)
            made->image = _add_bitmap_to(made->image->name, path, images);
        reading.allowance.size -= size_when_warped(made);
        if (made->type->number == TYPE_AXES && info.count == 2) info.axes = made;
        if (made->type->number == TYPE_TABLE) info.edited_table = made;
        if (in.done() && ends_amid_a_line(in.text)) return false;  // in a text with empty lines
    }
    // Anything else ends the objects. That is damage when more of them follow.
    for (; !in.done(); in.supprendline())
        if (begins_record(in)) return false;
    return true;
}

object* numbered(std::uint32_t number) {
    object* obj = indice2object_read(number);
    return obj && obj->index == number ? obj : nullptr;
}

// A number that drives a colour. Hidden steps of macros drive some, too.
object* number_of(std::uint32_t number) {
    object* obj = indice2object_read(number);
    bool meant = obj && (obj->index == number || !obj->index);
    return meant && obj->type->number == TYPE_NUMBER ? obj : nullptr;
}

// Buttons, colours and macros name objects that may come later.
void resolve_references() {
    for (const record_references& r : reading.references) {
        object* owner = numbered(r.owner);
        if (!owner) continue;
        for (std::uint32_t number : r.buttons)
            if (object* shown = numbered(number); shown && owner->type->number == TYPE_BUTTON)
                owner->button_objects.push_back(shown);
        set_paramcolor_of(owner, number_of(r.color[0]), number_of(r.color[1]),
                          number_of(r.color[2]));
        set_paramfillcolor_of(owner, number_of(r.fill[0]), number_of(r.fill[1]),
                              number_of(r.fill[2]));
    }
    for (const default_initial_object& d : reading.default_objects)
        if (object* obj = numbered(d.number)) {
            auto& slots = build.info->method_slots[d.method];
            if (slots.size() <= d.place) slots.resize(d.place + 1);
            slots[d.place] = {obj};
        }
}

void compute_all() {
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (obj->type->number == TYPE_TABLE) continue;
        compute_keeping_values(obj);
        if (obj->type->number == TYPE_TEXT && !obj->included.empty()) FormatNameRect(obj);
    }
}

// What was read before a damaged record is a figure too.
void finish_reading() {
    if (!reading.allowance.holds_objects() || reading.allowance.pixels < 0)
        reading.complaint = file_too_large_str;
    dispos_finaux_non_sauve_macro_courante();
    resolve_references();
    init_indice();
    compute_all();
    init_flag(FLAG_TRANSIENT);
}

struct figure_reading_scope {
    figure_reading_scope() {
        forget();
        reading.reconstruit_pt_sur_grid = false;
    }
    ~figure_reading_scope() {
        forget();
        reading.reconstruit_pt_sur_grid = true;
    }
    static void forget() {
        reading.numbers = {};
        reading.gaps.clear();
        reading.images.clear();
        reading.references.clear();
        reading.default_objects.clear();
        reading.obj_dep_macro = reading.obj_complete_beginning = nullptr;
    }
};

// The images section of a file, from its separator on; empty when there is none.
std::string_view check_included_bitmaps(std::string_view text) {
    if (reading.file_version != VERSION_CURRENT) return {};
    std::size_t last_text = 0;  // a text may quote the separator
    for (const char* behind_text : {"\"\r\nTP: ", "\"\r\np: "})
        if (const std::size_t end = text.rfind(behind_text); end != text.npos)
            last_text = std::max(last_text, end);
    std::size_t at = text.find(images_separator, last_text);
    while (at != std::string_view::npos && at > 0 && text[at - 1] != '\n' && text[at - 1] != '\r')
        at = text.find(images_separator, at + 1);
    return at == std::string_view::npos ? std::string_view() : text.substr(at);
}

// The text without a last record that was cut short. Whatever else follows the records is no harm.
std::string_view whole_records(std::string_view text) {
    if (!ends_amid_a_line(text)) return text;
    text_cursor last{text};
    for (text_cursor in{text}; !in.done(); in.supprendline())
        if (const std::size_t start = in.at; in.line().empty() || text.substr(start, 3) == "Ma:")
            last.at = start;
    last.skip_lines();
    return is_digit(last.peek()) || last.begins("Ma:") ? text.substr(0, last.at) : text;
}

// Each block of the images section ends with a star.
bool is_cut(std::string_view images) {
    return !images.empty() &&
           images[images.find_last_not_of(std::string_view(" \t\r\n\x1A\0", 6))] != '*';
}

// Objects, then images unless they are kept beside the file.
bool figure_to_text(std::string& out) {
    objects_to_text(out);
    return build.info->images_beside || images_to_text(out);
}

}  // namespace

std::string mise_a_plat_figure(const std::string& path) {
    std::string out, objects;
    settle_image_names(path.empty() ? build.info->path : path);
    if (!figure_to_text(objects) || objects.empty()) return {};
    write_header_file(out, FILE_FIGURE, 2);
    std::size_t header = out.size();
    put_macro_at_top(false, true, out);
    if (out.size() != header) add_sep_macro_descript(figure_keyword, out);
    write_heading(out);
    out += objects;
    return out;
}

std::string mise_a_plat_situation(const std::string& path) {
    std::string out;
    settle_image_names(path.empty() ? build.info->path : path);
    write_header_file(out, FILE_SITUATION, 2);
    out += write_default_attributs();
    addendline(out);
    put_macro_at_top(true, false, out);
    add_sep_macro_descript(menu_keyword, out);
    menu_to_text(out);
    add_sep_macro_descript(figure_keyword, out);
    write_heading(out);
    if (!figure_to_text(out)) return {};
    return out;
}

TMRECT window_of_current_figure() {
    TMPOINT origin = reading.saved_origin, size = reading.saved_size;
    if (TMFigureView* view = view_of_current_figure()) {
        const TMRECT &shown = view->getDisplayDevice()->portRect, bounds = view->bounds();
        origin = {shown.left, shown.top};
        size = {bounds.right - bounds.left, bounds.bottom - bounds.top};
    }
    return {origin.x, origin.y, origin.x + size.x, origin.y + size.y};
}

void write_password(const std::string& password, std::string& out) {
    if (password.empty()) return;
    out += "Password:" + password;
    addendline(out);
}

bool read_figure_fromStr(std::string_view text, const std::string& path) {
    figure_reading_scope scope;
    tirva_win_info& info = *build.info;
    nettoie_val_tobjet();
    info.animate_on_open = false;
    reading.DocumentPixelPerCm = 0;

    std::string_view images = check_included_bitmaps(text);
    info.images_beside = images.empty();
    text = text.substr(0, std::min(text.find('\0'), text.size() - images.size()));
    text_cursor in{whole_records(text)};
    next_line(in);
    bool whole = read_macro_section(in);
    read_window_line(in);
    const image_section blocks(images);
    if (reading.file_version == VERSION_CURRENT) read_heading(in, path, blocks);
    whole = read_objects(in, path, blocks) && whole;
    if (in.text.size() < text.size() || is_cut(images) || reading.allowance.pixels < 0)
        whole = false;

    finish_reading();
    if (reading.file_version == VERSION_OLD_TEXT) delete_muliple_pt_intersection();
    return whole;
}

bool read_figure_by(bool (*reader)(std::string_view), std::string_view bytes) {
    figure_reading_scope scope;
    nettoie_val_tobjet();
    build.info->animate_on_open = false;
    const bool whole = reader(bytes);
    finish_reading();
    return whole;
}

bool read_situation_fromStr(std::string_view text, const std::string& path, bool with_menus) {
    if (which_file_type(text) != FILE_SITUATION) return false;
    identificateur_fichier();
    if (!reading.unseen) update_settings();
    std::size_t menus = text.find(menu_keyword);
    std::size_t figure = text.find(figure_keyword, std::min(menus, text.size()));
    if (figure == std::string_view::npos) return false;
    text_cursor in{text.substr(0, figure), std::min(menus, text.find(macro_keyword))};
    if (in.take(menu_keyword)) in.skip("\r\n");
    const bool whole = reading.unseen || read_menu_fromStr(in.rest(), with_menus);
    return read_figure_fromStr(text.substr(figure), path) && whole;
}

void read_records(std::string_view text) {
    reading.index_fichier_lu = std::exchange(reading, {}).index_fichier_lu;
    identificateur_fichier();
    reading.file_OS_MAC = true;
    reading.file_version_nb = iFileVersion;
    figure_reading_scope scope;
    text_cursor in{whole_records(text.substr(0, text.find('\0')))};
    for (in.skip_lines(); begins_record(in) && !in.begins("Ma:"); in.skip_lines()) {
        const std::size_t start = in.at;
        object* made = nullptr;
        if (!string_to_object(in, made) || !made || in.at == start) break;
        made->image = nullptr;
        if (made->type->number == TYPE_TABLE) build.info->edited_table = made;
    }
    finish_reading();
}

bool read_password(text_cursor& in, std::string& password) {
    return take_line(in, "Password:", password);
}

}  // namespace tirva
