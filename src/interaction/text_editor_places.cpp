// Where the letters, the caret and the frame of the editing box stand.
#include "interaction/text_editor.h"

#include "base/screen.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "interaction/font_panel.h"
#include "interaction/translation.h"
#include "platform/figure_view.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/runs.h"
#include "texts/text_view.h"

namespace tirva {

// A blank follows the last letter: it carries the caret at the end, and an empty last line.
rich_text TirvaTextEditor::displayed() const {
    rich_text all = draft.shown(0, draft.size());
    std::size_t sign = 0;
    for (const object* value : draft.values()) {
        sign = draft.text().find(Draft::VALUE_SIGN, sign);
        const int start = draft.to_shown(int(sign++));
        keep_together(value, start, draft.to_shown(int(sign)), all);
    }
    append(all, unit, 0, unit.text.size());
    append(all, " ", all.runs.empty() ? draft.style() : all.runs.back());
    if (layers.mode_presentation)
        for (text_run& run : all.runs) run.style.face |= FACE_HEAVY;
    return all;
}

void TirvaTextEditor::lay_out() {
    laid_out = displayed();
    layout = lay_out_for(*attachedObject->text(), laid_out, wrap_width(attachedObject));
}

// The frame.

TMRECT TirvaTextEditor::frame() const {
    const TErec& te = *attachedObject->text();
    const auto [left, top] = corner.value_or(TMPOINT{te.pos.h, te.pos.v});
    int width = wrap_width(attachedObject), height = std::max(layout->height(), LEAST_HEIGHT);
    if (width)
        height = std::max(height, least_height);
    else
        width = std::max(layout->width(), layout->caret({draft.to_shown(draft.size())}).left) + 2;
    width = std::max(width + 2 * TEXT_MARGIN, LEAST_WIDTH) + (is_number() ? STEPPER_WIDTH : 0);
    return {left, top, left + width, top + height};
}

TMPOINT TirvaTextEditor::lines_corner() const {
    const TMRECT box = frame();
    const int room = box.bottom - box.top - layout->height();
    return {box.left + TEXT_MARGIN,
            box.top + (is_type(attachedObject, TYPE_BUTTON) ? room / 2 : 0)};
}

// Nothing else fits the height of a frame whose width the user chose.
void TirvaTextEditor::selfResize() {
    if (!wrap_width(attachedObject)) return;
    const TMRECT box = frame();
    attachedObject->text()->size.height = box.bottom - box.top;
}

void TirvaTextEditor::resizeWindow(int grip, TMPOINT pointer) {
    if (!has_grips(attachedObject)) return;
    const TMRECT was = frame();
    TMRECT box = was;
    if (grip == PART_BOTTOM_RIGHT || grip == PART_RIGHT || grip == PART_TOP_RIGHT)
        box.right = std::max(pointer.x, box.left + LEAST_WIDTH);
    if (grip >= PART_TOP_LEFT && grip <= PART_BOTTOM_LEFT)
        box.left = std::min(pointer.x, box.right - LEAST_WIDTH);
    if (grip >= PART_TOP_RIGHT && grip <= PART_TOP_LEFT)
        box.top = std::min(pointer.y, box.bottom - LEAST_HEIGHT);
    if (grip == PART_BOTTOM_RIGHT || grip >= PART_BOTTOM_LEFT)
        box.bottom = std::max(pointer.y, box.top + LEAST_HEIGHT);
    change_frame();
    if (grip != PART_LEFT && grip != PART_RIGHT) least_height = box.bottom - box.top;
    TErec& te = *attachedObject->text();
    te.pos = {box.left, box.top};
    te.size.width = box.right - box.left;
    if (auto& values = attachedObject->values; !values.empty())
        values[0].h = box.left, values[0].v = box.top;
    lay_out();
    selfResize();
    redisplay();
}

// The caret and the selection.

TMRECT TirvaTextEditor::caret_area() const {
    const TMRECT caret = layout->caret({draft.to_shown(draft.caret()), caret_line});
    const auto [x, y] = lines_corner();
    return {x + caret.left, y + caret.top, x + caret.left + 1, y + caret.bottom};
}

std::vector<TMRECT> TirvaTextEditor::selected_areas(int top, int bottom) const {
    const auto [x, y] = lines_corner();
    std::vector<TMRECT> areas = layout->marked(draft.to_shown(draft.start()),
                                               draft.to_shown(draft.end()), top - y, bottom - y);
    for (TMRECT& area : areas)
        area = {x + area.left, y + area.top, x + area.right, y + area.bottom};
    return areas;
}

// The record has it, too: Undo gives back the one from before the first change.
void TirvaTextEditor::setSelectedRange(int anchor, int caret, int line) {
    draft.select(anchor, caret);
    TErec& te = *attachedObject->text();
    te.sel_start = draft.start(), te.sel_end = draft.end();
    caret_line = line;
    column = -1;
    picked_by = LETTER;
    update_font_panel();
    redisplay();
}

caret_place TirvaTextEditor::place_at(TMPOINT where) const {
    const auto [x, y] = lines_corner();
    const caret_place place = layout->place({where.x - x, where.y - y});
    return {draft.from_shown(place.byte), place.line};
}

void TirvaTextEditor::point_at(TMPOINT where, bool extend) {
    const auto [place, line] = place_at(where);
    if (!extend || picked_by == LETTER)
        return setSelectedRange(extend ? draft.anchor() : place, place, line);
    const auto [by, first, last] = std::tuple(picked_by, picked_first, picked_last);
    const auto [start, end] = around(place, by);
    start < first ? setSelectedRange(last, start) : setSelectedRange(first, std::max(last, end));
    picked_by = by, picked_first = first, picked_last = last;
}

// The click that opened the box may have been on the named object, away from its name.
void TirvaTextEditor::take_click(TMPOINT where) {
    const TMRECT box = frame();
    if (where.x > box.left && where.x < box.right && where.y > box.top && where.y < box.bottom)
        point_at(where, false);
    else
        setSelectedRange(draft.size(), draft.size());
}

// The word or paragraph.
std::pair<int, int> TirvaTextEditor::around(int place, motion by) const {
    if (is_number()) return {0, draft.size()};
    if (by == WORD)
        return {draft.in_word(place - 1) ? draft.word_start(place) : place,
                draft.in_word(place) ? draft.word_end(place) : place};
    const std::string& text = draft.text();
    const std::size_t before = place ? text.rfind('\n', std::size_t(place) - 1) : text.npos;
    return {int(before + 1), int(std::min(text.find('\r', std::size_t(place)), text.size()))};
}

void TirvaTextEditor::pick(motion by) {
    const auto [first, last] = around(draft.caret(), by);
    setSelectedRange(first, last);
    picked_by = by, picked_first = first, picked_last = last;
}

// What a reader takes for one letter may be several characters. A value is one, and the blank
// between thousands none.
int TirvaTextEditor::next_letter(int place, bool forward) const {
    const int beside = forward ? draft.after(place) : draft.before(place),
              passed = std::min(place, beside);
    if (beside == place || draft.text()[passed] == Draft::VALUE_SIGN) return beside;
    if (is_number() && draft.text()[passed] == lang.sep_milliers)
        return next_letter(beside, forward);
    const int next = draft.from_shown(layout->next_letter(draft.to_shown(place), forward));
    return forward ? std::max(next, beside) : std::min(next, beside);
}

caret_place TirvaTextEditor::reached(motion by, bool forward) const {
    const int at = draft.caret(), edge = forward ? draft.size() : 0;
    if (by == LETTER) return {next_letter(at, forward)};
    if (by == WORD) return {forward ? draft.word_end(at) : draft.word_start(at)};
    if (by == TEXT_EDGE) return {edge};
    const caret_place shown{draft.to_shown(at), caret_line};
    if (by == LINE_EDGE) {
        const caret_place to = layout->line_edge(shown, forward);
        return {draft.from_shown(to.byte), to.line};
    }
    const TMRECT caret = layout->caret(shown);
    const int y = forward ? caret.bottom + 1 : caret.top - 1;
    if (y < 0 || y >= layout->height()) return {edge};
    const caret_place to = layout->place({column, y});
    return {draft.from_shown(to.byte), to.line};
}

void TirvaTextEditor::move_caret(motion by, bool forward, bool extend) {
    if (column < 0) column = layout->caret({draft.to_shown(draft.caret()), caret_line}).left;
    const int kept = by == LINE ? column : -1;
    const bool leaves_selection = by == LETTER && !extend && draft.start() < draft.end();
    const auto [place, line] = !leaves_selection ? reached(by, forward)
                               : forward         ? caret_place{draft.end()}
                                                 : caret_place{draft.start()};
    setSelectedRange(extend ? draft.anchor() : place, place, line);
    column = kept;
    show_caret();
}

void TirvaTextEditor::show_caret() const {
    const TMFigureView* front = windows.FrontHwnd;
    if (!attachedObject || !front) return;
    const TMRECT caret = caret_area(), seen = windows.FrontHwnd->getDisplayDevice()->portRect;
    const auto follow = [](int first, int last, int from, int to) {
        return first < from ? first : last > to ? std::min(first, from + last - to) : from;
    };
    const TMPOINT corner{follow(caret.left, caret.right, seen.left, seen.right),
                         follow(caret.top, caret.bottom, seen.top, seen.bottom)};
    if (corner.x != seen.left || corner.y != seen.top) translate(corner, true);
}

}  // namespace tirva
