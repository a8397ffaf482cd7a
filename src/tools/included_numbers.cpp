#include "tools/included_numbers.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "kinds/const_shapes.h"
#include "measures/text_places.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace tirva {
namespace {

// Where the distance from a point to an object ends.
RPoint foot_of(RPoint point, const picked& other) {
    const unsigned short part = other.part & ~PART_AS_LINE;
    const bool near_centre =
        is_type(other.obj, TYPE_CIRCLE) && norm1(point - at(value_of(other.obj))) < 5;
    return near_centre ? at(value_of(other.obj, 1))
                       : nearest_place(other.obj,
                                       part == PART_AXIS_X || part == PART_UNIT_X ? 1 : 2, point);
}

// The frame of the next text keeps its size.
void put_text_at(RPoint place) {
    textedit.text_right += to_pixel(place.x) - textedit.text_left;
    textedit.text_bottom += to_pixel(place.y) - textedit.text_top;
    textedit.text_left = to_pixel(place.x);
    textedit.text_top = to_pixel(place.y);
}

// Below the texts that begin there already.
void put_measure_at(RPoint place) {
    constexpr int line = 15, width = 50;  // pixels
    const auto in_the_way = [&](const object* obj) {
        const TErec* te = of_text_type(obj) ? obj->text() : nullptr;
        return te && obj->settings.visible && !(obj->display_flags & DISPLAY_IN_TEXT) &&
               place.x < te->pos.h + te->size.width && place.x + width > te->pos.h &&
               std::abs(te->pos.v - place.y) < line;
    };
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        if (!in_the_way(obj)) continue;
        place.y = obj->text()->pos.v + line;
        obj = build.info->first;
    }
    put_text_at(place);
}

// The mark goes into the text with the style around it.
void insert_mark(object* text, int place, const std::string& mark) {
    TErec& te = *text->text();
    regenrtfFromFileInfoStringTextIfNec(te);
    place = std::clamp(place, 0, int(te.source.text.size()));
    te.source.text.insert(std::size_t(place), mark);
    for (text_run& run : te.source.runs)
        if (run.start > 0 && run.start >= place) run.start += int(mark.size());
    te.sel_start = te.sel_end = place + int(mark.size());
    refreshHtext(text);
}

// The first mark of the number, or the one at a place, from 1. What no text shows any more stands
// by itself again.
void take_out(object* number, int place, object* text) {
    suppObjectFromText(text, place ? nullptr : number, place);
    if (!first_associated_text_to_number(number)) number->display_flags &= ~DISPLAY_IN_TEXT;
}

void enleve_object_to_button(object* obj, object* button) {
    std::erase(button->button_objects, obj);
}

// The frames overlap.
bool intersect_text(const object* a, const object* b) {
    const TErec *p = a->text(), *q = b->text();
    return p && q && p->pos.h < q->pos.h + q->size.width && q->pos.h < p->pos.h + p->size.width &&
           p->pos.v < q->pos.v + q->size.height && q->pos.v < p->pos.v + p->size.height;
}

}  // namespace

void adjust_measure_position(construct_class* construction, short method) {
    const dyn_array_object& chosen = build.info->constituents;
    const bool angle = construction == &classe_angleMes, length = construction == &classe_length;
    if (construction == &classe_aire || construction == &classe_pente ||
        (length && method == LENGTH_OF_OBJECT) || (angle && method == ANGLE_OF_MARK))
        return put_measure_at(at(pointer.position_mouse));
    if (angle && chosen.size() > 2)
        return put_measure_at(midpoint_3pts(chosen[0].obj, chosen[1].obj, chosen[2].obj));
    if (!length || chosen.size() < 2) return;
    picked point = chosen[0], other = chosen[1];
    if (!is_type(point.obj, TYPE_POINT)) std::swap(point, other);
    const RPoint from = at(value_of(point.obj));
    put_measure_at((from + foot_of(from, other)) / 2);
}

void avoid_other_texts() {
    put_measure_at({double(textedit.text_left), double(textedit.text_top)});
}

void frame_at_pointer(int width, int height) {
    put_text_at(at(pointer.position_mouse));
    textedit.text_right = textedit.text_left + width;
    textedit.text_bottom = textedit.text_top + height;
}

// A text stands behind what it shows.
bool parts_a_macro(const object* shown, const object* text) {
    return shown && text && text->macro_application && shown->index > text->index;
}

void introduce_number_in_text_window(object* number) {
    if (parts_a_macro(number, build.info->active_text)) return sys->beep();
    MessageTarget* box = windows.texteditwindow;
    if (box && box->sendMessage(WM_CHAR, CHAR_OBJECT, reinterpret_cast<std::intptr_t>(number)) &&
        is_type(number, TYPE_NUMBER))
        number->display_flags |= DISPLAY_IN_TEXT;
}

bool introduce_number_in_text(object* number, object* text, bool remove) {
    if (!text->text()) return false;
    if (remove) {
        take_out(number, 0, text);
        return true;
    }
    if (!intersect_text(number, text) || depends_on(number, text)) return false;
    if (parts_a_macro(number, text)) return false;
    TErec& te = *text->text();
    MessageTarget* box = windows.texteditwindow;
    if (box) {
        int selection[2] = {te.sel_start, te.sel_end};
        box->sendMessage(EM_EXGETSEL, 0, reinterpret_cast<std::intptr_t>(selection));
        te.sel_start = selection[0], te.sel_end = selection[1];
    }
    remove_selected_number(text, false);
    insert_mark(text, te.sel_start, mark_object_str(new_insert_object(number, text->included)));
    number->display_flags |= DISPLAY_IN_TEXT;
    if (box) box->sendMessage(WM_CHAR, 7, 0);
    return true;
}

void remove_selected_number(object* text, bool backspace) {
    TErec& te = *text->text();
    const int start = te.sel_start, end = te.sel_end;
    int caret = start, place = 0;
    std::vector<std::pair<object*, int>> removed;
    for (const text_reference& mark : ListOfRangesAndObjects(text)) {
        ++place;
        const bool before_caret = backspace && start == end && mark.start + mark.length == start;
        if (!before_caret && (mark.start < start || mark.start >= end)) continue;
        removed.emplace_back(mark.included->object, place);
        if (before_caret) caret = mark.start;
    }
    for (const auto& [number, at] : std::views::reverse(removed)) take_out(number, at, text);
    te.sel_start = te.sel_end = caret;
}

bool ajoute_object_to_bouton(object* obj, object* button) {
    auto& objects = button->button_objects;
    const bool known = contains(objects, obj);
    if (known)
        enleve_object_to_button(obj, button);
    else
        objects.push_back(obj);
    return !known;
}

void restitue_etat_bouton_selectione() {
    const dyn_array_object& chosen = build.info->constituents;
    if (!choice.restitue_bouton_enfonce || chosen.empty() || !is_type(chosen[0].obj, TYPE_BUTTON))
        return;
    chosen[0].obj->display_flags |= DISPLAY_PRESSED;
    for (object* obj : chosen[0].obj->button_objects) obj->settings.visible = 0;
}

}  // namespace tirva
