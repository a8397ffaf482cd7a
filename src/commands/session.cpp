#include "commands/session.h"

#include "base/files.h"
#include "base/interface_text.h"
#include "base/meanwhile.h"
#include "base/strings.h"
#include "commands/enabling.h"
#include "editing/session.h"
#include "figure/construction.h"
#include "figure/figure.h"
#include "figure/file_codes.h"
#include "figure/macro_state.h"
#include "figure/reading.h"
#include "figure/store.h"
#include "files/figure_files.h"
#include "files/management.h"
#include "files/recognition.h"
#include "files/text_cursor.h"
#include "interaction/choice.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/system.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>

namespace tirva {

namespace {

std::string step_path(const step_files& steps, int number) {
    return steps.name_file_generic + std::to_string(number) + ".fig";
}

// Recording.

constexpr std::uint32_t SCROLL_PAUSE = 2000;  // ms between two steps that only move the view

// By STEP_, as files have them.
// clang-format off
constexpr const char* operationstr[] = {
    "start", "change aspect", "remove stickers", "show all", "construction", "creation", "mesure&equation", "tabulate number",
    "edit name", "edit number", "edit expression", "edit text", "move object", "move object fin", "change object",
    "translate window", "animation", "animation fin", "scroll window", "active window", "resize", "Suppression"};
// clang-format on
static_assert(std::size(operationstr) == STEP_DELETE + 1);

void addconvertedtime(std::string& out, std::uint32_t ms) {
    const std::uint32_t hours = ms / 3600000, minutes = ms / 60000 % 60;
    out += "t=";
    if (hours) out += std::to_string(hours) + "h ";
    if (minutes) out += std::to_string(minutes) + "m ";
    out += std::to_string(ms / 1000 % 60) + "s";
}

// Of a drag only the first step counts, of the view's moves one now and then.
bool is_worth_a_step(int operation) {
    const bool moves = operation == STEP_MOVE || operation == STEP_ANIMATION;
    const bool scrolls = operation == STEP_TRANSLATE || operation == STEP_SCROLL;
    if (std::exchange(session.move_en_cours, moves) && moves) return false;
    const std::uint32_t now = sys->getTickCount();
    if (std::exchange(session.scroll_en_cours, scrolls) && scrolls &&
        now - session.last_move_saved < SCROLL_PAUSE)
        return false;
    if (moves || scrolls) session.last_move_saved = now;
    return true;
}

// With its images inside; empty when it can't be written.
std::string figure_text(tirva_win_info* figure) {
    const current_figure_guard current(figure);
    const meanwhile inside(figure->images_beside, false);
    return mise_a_plat_figure();
}

std::string told_of(int operation) {
    std::string told = std::string(", ") + operationstr[operation];
    if (operation == STEP_CONSTRUCTION && build.default_const)
        told += ": " + build.default_const->name;
    addconvertedtime(told += ", ", sys->getTickCount() - session.start_session_time);
    return told;
}

void write_step(tirva_win_info* figure, int operation) {
    if (!figure || !figure->first || reading.en_lecture || !is_worth_a_step(operation)) return;
    std::string text = figure_text(figure);
    if (!text.empty()) text.insert(text.find('\r'), told_of(operation));
    // Reading stops at a gap: a step that fails leaves its number to the next.
    if (!text.empty() &&
        write_file(step_path(session.recorded, session.recorded.current_photo), text))
        session.recorded.current_photo++;
    else
        session.step_lost = true;
}

// The first that is free: the dialog would only open a folder that is there.
std::string proposed_session(const std::filesystem::path& folder) {
    const std::string name = removeAmpersands(session_menu) + " ";
    int number = 1;
    for (std::error_code unknown;
         std::filesystem::exists(folder / (name + std::to_string(number)), unknown);)
        number++;
    return name + std::to_string(number);
}

void end_session_recording() {
    if (!std::exchange(session.session_recording_started, false)) return;
    session.record_step = nullptr;
    update_session_menu();
    ShowMessage(session.step_lost ? filewritefailedstr : endsessionsavestr);
}

// Reading.

constexpr int MOST_STEPS = 999'999'999;

// "12, construction: Segment, t=1m 5s  ", in the user's language.
std::string display_current_operation(std::string_view text) {
    text_cursor first{text_cursor{text}.line()};
    first.word(",");
    first.skip_blanks();
    std::string told(first.rest());
    const std::string_view operation = std::string_view(told).substr(0, told.find_first_of(":,"));
    const auto known = std::ranges::find(operationstr, operation);
    if (known != std::end(operationstr))
        if (const std::string& words = session_steps[int(known - operationstr)]; !words.empty())
            told.replace(0, operation.size(), words);
    return std::to_string(session.shown.current_photo) + ", " + told + "  ";
}

// The steps that a file is one of: "…/Pupil_12.fig" is the twelfth. Else it stands alone.
step_files steps_around(const std::string& path) {
    const std::string name = std::filesystem::path(path).stem();
    const std::size_t digits = name.rfind('_') + 1;
    int number = 0;
    const auto [end, error] = std::from_chars(&name[digits], &name[name.size()], number);
    if (!digits || error != std::errc() || *end || number < 0 || number > MOST_STEPS)
        return {.current_photo = 1};
    return {std::filesystem::path(path).replace_filename(name.substr(0, digits)), number};
}

// Of the session that is read. Empty when there can be no such step.
std::string path_of_step(int number) {
    if (number == session.first_number) return session.first_step;
    return session.shown.name_file_generic.empty() ? "" : step_path(session.shown, number);
}

std::optional<std::string> figure_in(const std::string& path) {
    auto bytes = read_file(path);
    return bytes && seems_a_figure(*bytes) ? bytes : std::nullopt;
}

// What was only moved or zoomed, to look at it, is none, nor what Escape would give up.
bool holds_work(const tirva_win_info& step) {
    return (building() ? step.modified_before : step.modified) == WORKED_ON;
}

void tell_of_damage() {
    if (session.step_damaged)
        ShowMessage(session.win_read_session->info()->name + "\n" + badobjectti83str);
}

}  // namespace

void start_session_recording() {
    if (session.session_recording_started) return stop_session_recording();
    const char* home = std::getenv("HOME");
    const std::string place = last_folder().empty() && home ? home : last_folder();
    const auto chosen = sys->askFile({.save = true,
                                      .title = session_start_caption,
                                      .folder = place,
                                      .name = proposed_session(place),
                                      .kinds = {{all_file_name_str, {}}}});
    if (!chosen) return;
    std::filesystem::path folder = chosen->path;
    if (kind_of_file(chosen->path, {{"", {"fig"}}}) == 0) folder.replace_extension();
    if (std::error_code failure; !std::filesystem::create_directory(folder, failure))
        return ShowMessage(filewritefailedstr);
    session.recorded = {(folder / folder.filename()).string() + "_", 1};
    session.session_recording_started = true;
    session.step_lost = session.scroll_en_cours = false;
    session.start_session_time = sys->getTickCount();
    session.record_step = write_step;
    update_session_menu();
    save_file_step_session(build.info, STEP_TRANSLATE);
}

void stop_session_recording() {
    end_session_recording();
    if (!session.win_read_session) return;
    end_session_reading();
    ShowMessage(endsessionreadstr);
}

bool start_session_reading(const std::string& title) {
    if (session.session_recording_started &&
        CautionAlert(ALERT_OK_NO, sessionsavingmuststopstr) != ANSWER_OK)
        return false;
    const bool was_reading = session.win_read_session;
    stop_session_recording();
    if (was_reading) return false;

    const auto chosen = sys->askFile(
        {.title = title, .folder = last_folder(), .kinds = {{figure_file_name_str, {"fig"}}}});
    if (!chosen) return false;
    session.shown = steps_around(session.first_step = chosen->path);
    session.first_number = session.shown.current_photo;
    if (figure_in(chosen->path)) session.win_read_session = app->create_new_figure_window({});
    if (!show_session_step(session.first_number)) {
        end_session_reading();
        ShowMessage(TheFilestr + std::string(file_name(chosen->path)) + SeemNotTirvastr);
        return false;
    }
    update_session_menu();
    tell_of_damage();
    return true;
}

bool prev_next_file_session(char direction) {
    if (!session.win_read_session)
        return CautionAlert(ALERT_OK_NO, nosessionreadstr) == ANSWER_OK &&
               start_session_reading(session_reading);
    app->bringToFront(session.win_read_session);
    const int number = session.shown.current_photo + (direction == 'n' ? 1 : -1);
    // At the ends nothing is lost, and nothing to ask.
    if (!figure_in(path_of_step(number))) return false;
    TMFigureView* page = session.win_read_session;
    if (holds_work(*page->info()) && !app->pageMayClose(page)) return false;
    if (!show_session_step(number)) return false;
    tell_of_damage();
    return true;
}

bool show_session_step(int number) {
    if (!session.win_read_session) return false;
    const std::string path = path_of_step(number);
    const auto text = figure_in(path);
    const auto read = text ? app->replaceFigure(session.win_read_session, *text, path) : READ_NONE;
    if (read == READ_NONE) return false;
    session.shown.current_photo = number;
    session.step_damaged = read == READ_PART;
    session.operastr = display_current_operation(*text);
    return true;
}

void end_session_reading() {
    TMFigureView* page = session.win_read_session;
    if (!page) return;
    session_page_closed(page);
    page->sendMessage(WM_CLOSE, 0, 0);
}

void session_page_closed(const TMFigureView* page) {
    if (page != session.win_read_session) return;
    session.win_read_session = nullptr;
    update_session_menu();
}

}  // namespace tirva
