#include "commands/dispatcher.h"

#include "base/files.h"
#include "base/lists.h"
#include "base/strings.h"
#include "commands/languages_panel.h"
#include "commands/macro_naming.h"
#include "commands/page_layout.h"
#include "commands/painting.h"
#include "commands/preference_changes.h"
#include "commands/preferences.h"
#include "commands/printing.h"
#include "commands/replay.h"
#include "commands/session.h"
#include "commands/session_printing.h"
#include "commands/tool_bar_dialog.h"
#include "editing/changes.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "editing/traces.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/clipboard.h"
#include "files/macro_files.h"
#include "files/management.h"
#include "files/menu_files.h"
#include "files/recognition.h"
#include "files/save_as.h"
#include "files/state.h"
#include "files/text_cursor.h"
#include "files/web_page.h"
#include "interaction/choice.h"
#include "interaction/kept_typing.h"
#include "interaction/keys.h"
#include "interaction/spring_palette.h"
#include "interaction/text_editor.h"
#include "measures/state.h"
#include "measures/units.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/host_interface.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "texts/active_text.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "toolbox/profile_store.h"
#include "toolbox/state.h"
#include "tools/calculator.h"

#include <algorithm>

namespace tirva {

namespace {

void to_pointer() {
    choix_menu(BACK_TO_POINTER);
}

// Files.

void new_figure() {
    app->create_new_figure_window({});
}

// Nothing was built in it yet: at most the hidden origin and axes.
bool fenetrefigure_vierge(TMFigureView* window) {
    const tirva_win_info* figure = window ? window->info() : nullptr;
    if (!figure || !figure->is_new || figure->has_file || figure->count > 2) return false;
    for (const object* obj = figure->first; obj; obj = obj->next)
        if (obj->settings.visible) return false;
    return true;
}

void open_figure(const std::string& path) {
    TMFigureView* front = windows.FrontHwnd;
    const bool blank = fenetrefigure_vierge(front);
    TMFigureView* opened = app->create_new_figure_window(path);
    if (opened && blank && opened != front) app->closeWindow(front);
}

bool take_preferences(std::string_view bytes) {
    const auto profile = read_profile(bytes);
    if (!profile) return false;
    WritePrivateSettings(*profile);  // what the disk refuses still holds for this run
    update_settings();
    apply_to_unused_axes(PREF_ALL, *profile);
    return true;
}

std::optional<std::string> ask_what_to_open() {
    const auto chosen =
        sys->askFile({.title = file_openbox_title_str,
                      .folder = last_folder(),
                      .kinds = {{figure_file_name_str, {"fig"}},
                                {situation_file_name_str, {"env"}},
                                {macro_file_name_str, {"mac"}},
                                {menu_file_name_str, {"men"}},
                                {preferences_file_name_str, {"plist"}},
                                {calculator_file_name_str,
                                 {"8xv", "89a", "92a", "9xa", "v2a", "89x", "92x", "9xx", "v2x"}},
                                {html_file_name_str, {"html", "htm"}},
                                {all_file_name_str}},
                      .kind = files.current_filter_index});
    if (!chosen) return {};
    files.current_filter_index = chosen->kind;
    return files.last_path = chosen->path;
}

// False when the file doesn't hold what its kind promises.
bool take_file(int kind, const std::string& path, const std::string& bytes) {
    text_cursor in{bytes};
    in.line();
    in.skip("\r\n");
    switch (kind) {
        case FILE_FIGURE:
        case FILE_SITUATION:
            open_figure(path);
            return true;
        case FILE_MACRO: {
            const bool read = read_macro_from_file(bytes);
            app->toolsChanged();
            return read;
        }
        case FILE_MENUS:
            return read_menu_fromStr(in.rest());
        case FILE_PREFERENCES:
            return take_preferences(bytes);
        default:
            return false;
    }
}

void open_read(const std::string& path, const std::string& bytes) {
    const int kind = seems_a_figure(bytes) ? FILE_FIGURE : which_file_type(bytes);
    if (kind != FILE_UNKNOWN) {  // a wrong choice disturbs nothing
        stop_animationAX();
        choix_menu(BACK_TO_POINTER);
    }
    if (!take_file(kind, path, bytes))
        ShowMessage(TheFilestr + std::string(file_name(path)) + SeemNotTirvastr);
}

void open() {
    const auto path = ask_what_to_open();
    if (path && is_web_page(*path)) return open_figure(*path);
    const auto bytes = path ? OpenNewOrExistFile(*path) : std::nullopt;
    if (bytes) open_read(*path, *bytes);
}

void export_figure() {
    SaveAs(windows.FrontHwnd, SAVE_MODE_EXPORT);
}

void close() {
    windows.FrontHwnd->sendMessage(WM_CLOSE, 0, 0);
}

bool is_open(const TMFigureView* sought) {
    return !app->enumChildWindows([=](TMFigureView* window) { return window != sought; });
}

// A figure that the user keeps ends it.
void close_all() {
    app->enumChildWindows([](TMFigureView* window) {
        window->sendMessage(WM_CLOSE, 0, 0);
        return !is_open(window);
    });
}

void quit() {
    app->quit();
}

// Edit.

// In the middle of a construction it takes back what was chosen for it, and no more.
void take_back() {
    const kept_typing typing;
    const bool only_that = building();
    choix_menu(BACK_TO_POINTER);
    if (!only_that) Undo1();
}

std::optional<TMRECT> selection_rectangle() {
    if (!view.rect_de_selection) return {};
    const TMPOINT from = view.rect_de_selectionHG, to = view.rect_de_selectionBD;
    return TMRECT{from.x, from.y, to.x, to.y};
}

// Cut, Copy and Paste belong to the text that is being edited, and rest while a formula is typed.
template <unsigned message>
void use_clipboard() {
    if (calc.calculate_is_active) return;
    if (windows.texteditwindow) {
        windows.texteditwindow->sendMessage(message, 0, 0);
        return;
    }
    const auto area = selection_rectangle();
    if (message == WM_COPY) {
        copy(area);
        return;
    }
    to_pointer();
    message == WM_CUT ? cut(area) : paste();
}

void clear() {
    do_clear_command();
}

void select_all() {
    if (TirvaTextEditor* box = open_editing_box()) return box->selectAll();
    choix_menu(BACK_TO_POINTER);
    select_all_object();
    windows.FrontHwnd->CheckFigureTimer();
}

// Traces go.
void redraw() {
    FreeTracedObjectOffscreen(build.info);
    if (build.drag_en_cours)
        update_offscreen();
    else
        windows.FrontHwnd->InvalidateRect(nullptr);
    update_figure_description(windows.FrontHwnd);
}

void preferences() {
    choix_menu(BACK_TO_POINTER);
    DoPreferDialog();
}

// The only number that the selection or the active text is or shows: a measure is selected as text.
object* selected_number() {
    if (build.info->active_text) return OnlyNumber(build.info->active_text);
    object* number = nullptr;
    for (const picked& p : *build.info->selection) {
        object* obj = OnlyNumber(included_object_selected(p.obj, p.part));
        if (!obj || obj == number) continue;
        if (number) return nullptr;
        number = obj;
    }
    return number;
}

void change_unit() {
    object* number = selected_number();
    if (!number) return;
    const auto unit = popup_unit_menu(number);
    if (!unit) return;
    if (windows.texteditwindow && number->text()->text.empty())
        windows.texteditwindow->sendMessage(WM_CHAR, '0', 0);
    object* active = build.info->active_text;
    change_active_text(nullptr);
    MaJ_UNDO();
    number->display_flags |= DISPLAY_KEEPS_VALUE;
    convert_number(number, *unit);
    values_changed({number});
    if (active && active != number) FormatNameRect(active);
    resume_active_text(active);
}

// The only one among what is selected, or the only number of the selected or active text.
object* selected_calculation() {
    object* active = build.info->active_text;
    object* calculation = nullptr;
    for (const picked& p : active ? dyn_array_object{{active}} : build.info->own_selection) {
        object* number = OnlyNumber(included_object_selected(p.obj, p.part));
        if (!number || number->construction != &classe_calculate || number == calculation) continue;
        if (calculation) return nullptr;
        calculation = number;
    }
    return calculation && !calculation->macro_application ? calculation : nullptr;
}

void edit_calculation() {
    show_calculate(selected_calculation());
}

// View.

void toggle_description() {
    app->toggleFigureDescription();
}

// The pointer, and the panels drawn anew.
void refresh_panels() {
    choix_menu(BACK_TO_POINTER);
    if (calc.wcalculette) calc.wcalculette->sendMessage(WM_PAINT, 0, 0);
    update_figure_description(windows.FrontHwnd);
}

void toggle_attribute_bar() {
    app->showAttributeBar(!windows.AttributeWindow);
}

template <bool in, bool with_axes>
void zoom() {
    record_zoom(building() || build.drag_en_cours);
    zoom_figure(in ? 33. / 32 : 32. / 33, with_axes);
    windows.FrontHwnd->InvalidateRect(nullptr);
}

// Texts are laid out anew with outlines for the projector, or without.
void toggle_presentation() {
    const kept_typing typing;
    change_active_text(nullptr);
    layers.mode_presentation = !layers.mode_presentation;
    app->checkMenu(CMD_PRESENTATION, layers.mode_presentation);
    app->enumChildWindows([](TMFigureView* window) {
        for (object* obj = window->info() ? window->info()->first : nullptr; obj; obj = obj->next)
            for (TErec& text : obj->texts) text.view = nullptr;
        window->InvalidateRect(nullptr);
        return true;
    });
}

// When a command can be chosen.

bool always() {
    return true;
}
bool with_figure() {
    return windows.FrontHwnd && build.info;
}
bool with_changed_file() {
    return with_figure() && build.info->has_file && build.info->modified;
}
bool with_undo() {
    return with_figure() && (build.info->undo_copy || building());
}
bool with_selection() {
    return with_figure() &&
           (!build.info->selection->empty() || view.rect_de_selection || windows.texteditwindow);
}
bool with_number() {
    return with_figure() && selected_number();
}
bool with_calculation() {
    return with_figure() && selected_calculation();
}

bool with_steps() {
    return with_figure() && replay_is_offered(build.info);
}
bool with_figure_or_recording() {
    return with_figure() || session.session_recording_started;
}
bool with_session() {
    return session.session_recording_started || session.win_read_session;
}

struct command {
    int number;
    void (*run)();  // null: the document's own
    bool (*possible)();
};
constexpr command commands[] = {
    {CMD_NEW, new_figure, always},
    {CMD_OPEN, open, always},
    {CMD_SAVE, nullptr, with_figure},
    {CMD_SAVE_AS, nullptr, with_figure},
    {CMD_EXPORT, export_figure, with_figure},
    {CMD_REVERT, nullptr, with_changed_file},
    {CMD_WHOLE_PAGE, show_whole_page, with_figure},
    {CMD_PAGE_LAYOUT, page_layout, with_figure},
    {CMD_PRINT, [] { printDocument(true); }, with_figure},
    {CMD_QUIT, quit, always},
    {CMD_UNDO, take_back, with_undo},
    {CMD_CUT, use_clipboard<WM_CUT>, with_selection},
    {CMD_COPY, use_clipboard<WM_COPY>, with_selection},
    {CMD_PASTE, use_clipboard<WM_PASTE>, with_figure},
    {CMD_CLEAR, clear, with_figure},
    {CMD_SELECT_ALL, select_all, with_figure},
    {CMD_REPLAY, replay_construction, with_steps},
    {CMD_REDRAW, redraw, with_figure},
    {CMD_ATTRIBUTES, toggle_attribute_bar, with_figure},
    {TIRVA_LANGUAGES, openLanguageFileDialog, always},
    {CMD_TOOL_BAR, enterReorganizeIcons, with_figure},
    {CMD_PREFERENCES, preferences, always},
    {CMD_POINTER, to_pointer, with_figure},
    {CMD_CLOSE_ALL, close_all, with_figure},
    {CMD_CLOSE, close, with_figure},
    {CMD_UNIT, change_unit, with_number},
    {CMD_EDIT_CALCULATION, edit_calculation, with_calculation},
    {CMD_REFRESH_PANELS, refresh_panels, with_figure},
    {CMD_DESCRIPTION, toggle_description, with_figure},
    {CMD_DEFINE_MACRO, run_macro_definition, with_figure},
    {CMD_RECORD_SESSION, start_session_recording, with_figure_or_recording},
    {CMD_STOP_RECORDING, stop_session_recording, with_session},
    {CMD_NEXT_STEP, [] { prev_next_file_session('n'); }, always},
    {CMD_PREVIOUS_STEP, [] { prev_next_file_session('p'); }, always},
    {CMD_PRINT_SESSION, print_session, always},
    {CMD_READ_SESSION, [] { start_session_reading(session_reading); }, always},
    {CMD_ENLARGE_FIGURE, zoom<true, false>, with_figure},
    {CMD_REDUCE_FIGURE, zoom<false, false>, with_figure},
    {CMD_PRESENTATION, toggle_presentation, with_figure},
    {CMD_ZOOM_IN, zoom<true, true>, with_figure},
    {CMD_ZOOM_OUT, zoom<false, true>, with_figure},
};

// Pages may send them; they do nothing.
constexpr int idle_commands[] = {117, 122, 40020, 40021, 40022, 40050};

const command* find_command(int number) {
    auto found = std::find_if(std::begin(commands), std::end(commands),
                              [&](const command& c) { return c.number == number; });
    return found == std::end(commands) ? nullptr : found;
}

}  // namespace

bool can_be_chosen(int number) {
    const command* c = find_command(number);
    return c && !bars.special_menu_config && c->possible();
}

bool CommandProc(int number) {
    const command* c = find_command(number);
    if (c && c->run && can_be_chosen(number)) c->run();
    return c || contains(idle_commands, number);
}

bool open_tools(const std::string& path) {
    const auto bytes = read_file(path);
    if (!bytes || seems_a_figure(*bytes) || which_file_type(*bytes) == FILE_UNKNOWN) return false;
    open_read(path, *bytes);
    return true;
}

void update_mouse_modifiers(unsigned short what) {
    if (what == EV_PRESS && windows.pulldownmenuwindow)
        windows.pulldownmenuwindow->sendMessage(WM_CLOSE, 0, 0);
    if (what != EV_MOVE) mouse.mouse_is_down = what == EV_PRESS;
    if (!with_figure()) return;
    if (sys->modifierKeyDown(MOD_COMMAND) && !building())
        sys->my_setcursor(mouse.mouse_is_down ? mouse.cursor_grab_hand : mouse.cursor_hand);
    else if (mouse.cursor_current == mouse.cursor_hand)
        pointer.change_cursor_string = true;
}

}  // namespace tirva
