// Where the letters, the caret and the frame of the editing box stand.
#include "interaction/text_editor.h"

#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "interaction/font_panel.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/runs.h"
#include "texts/text_view.h"

namespace tirva {
namespace {

constexpr int FAR = 1 << 20;  // pixels: beyond either end of any line

}  // namespace

// A blank follows the last letter: it carries the caret at the end, and an empty last line.
rich_text TirvaTextEditor::displayed() const {
    rich_text all = draft.shown(0, draft.size());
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
        width = std::max(layout->width(), letter_area(draft.size()).left) + 2;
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

TMRECT TirvaTextEditor::letter_area(int place) const {
    const int at = draft.to_shown(place);
    return layout->range(at, at + my_mbclen(std::string_view(laid_out.text).substr(at)));
}

int TirvaTextEditor::place_at(TMPOINT in_lines) const {
    return draft.from_shown(layout->position(in_lines));
}

TMRECT TirvaTextEditor::caret_area() const {
    const TMRECT letter = letter_area(draft.caret());
    const auto [x, y] = lines_corner();
    return {x + letter.left, y + letter.top, x + letter.left + 1, y + letter.bottom};
}

std::vector<TMRECT> TirvaTextEditor::selected_areas(int top, int bottom) const {
    std::vector<TMRECT> areas;
    const auto [x, y] = lines_corner();
    const int end = draft.to_shown(draft.end());
    int at = std::max(draft.to_shown(draft.start()), layout->position({-FAR, top - y - 1}));
    while (at < end) {
        const int length = my_mbclen(std::string_view(laid_out.text).substr(at));
        const TMRECT letter = layout->range(at, at + length);
        if (y + letter.top > bottom) break;
        const int next_line = layout->position({-FAR, letter.bottom + 1});
        const int last = next_line > at ? std::min(next_line, end) : end;
        const TMRECT line = layout->range(at, last);
        areas.push_back({x + line.left, y + line.top, x + std::max(line.right, line.left + 3),
                         y + line.bottom});
        at = last;
    }
    return areas;
}

// The record has it, too: Undo gives back the one from before the first change.
void TirvaTextEditor::setSelectedRange(int anchor, int caret) {
    draft.select(anchor, caret);
    TErec& te = *attachedObject->text();
    te.sel_start = draft.start(), te.sel_end = draft.end();
    column = -1;
    update_font_panel();
    redisplay();
}

void TirvaTextEditor::point_at(TMPOINT where, bool extend) {
    const auto [x, y] = lines_corner();
    const int place = place_at({where.x - x, where.y - y});
    setSelectedRange(extend ? draft.anchor() : place, place);
}

// The click that opened the box may have been on the named object, away from its name.
void TirvaTextEditor::take_click(TMPOINT where) {
    const TMRECT box = frame();
    if (where.x > box.left && where.x < box.right && where.y > box.top && where.y < box.bottom)
        point_at(where, false);
    else
        setSelectedRange(draft.size(), draft.size());
}

void TirvaTextEditor::select_word() {
    const int at = draft.caret();
    if (is_number()) return selectAll();
    setSelectedRange(draft.in_word(at - 1) ? draft.word_start(at) : at,
                     draft.in_word(at) ? draft.word_end(at) : at);
}

int TirvaTextEditor::reached(motion by, bool forward) const {
    const int at = draft.caret(), edge = forward ? draft.size() : 0;
    if (by == LETTER) return forward ? draft.after(at) : draft.before(at);
    if (by == WORD) return forward ? draft.word_end(at) : draft.word_start(at);
    if (by == TEXT_EDGE) return edge;
    const TMRECT letter = letter_area(at);
    if (by == LINE_EDGE) return place_at({forward ? FAR : -FAR, (letter.top + letter.bottom) / 2});
    const int y = forward ? letter.bottom + 1 : letter.top - 1;
    return y < 0 || y >= layout->height() ? edge : place_at({column, y});
}

void TirvaTextEditor::move_caret(motion by, bool forward, bool extend) {
    if (column < 0) column = letter_area(draft.caret()).left;
    const int kept = by == LINE ? column : -1;
    const bool leaves_selection = by == LETTER && !extend && draft.start() < draft.end();
    const int place = !leaves_selection ? reached(by, forward)
                      : forward         ? draft.end()
                                        : draft.start();
    setSelectedRange(extend ? draft.anchor() : place, place);
    column = kept;
}

}  // namespace tirva
