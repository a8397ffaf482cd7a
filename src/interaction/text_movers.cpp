// Texts, numbers, tables and name labels: moved, resized, changed by keys or by a spring.
#include "base/numbers.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/movers.h"
#include "interaction/number_entry.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/state.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/drawing.h"
#include "texts/tables.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

constexpr int SMALLEST_TEXT = 5, NARROWEST_COLUMN = 20;  // pixels

// Name labels, properties and tables lie where their record says, others where their value does.
bool placed_by_record(const object* obj) {
    return !of_text_type(obj) || obj->type->number == TYPE_PROPERTY ||
           obj->type->number == TYPE_TABLE;
}

void put_corner(object* obj, RPoint corner) {
    if (!placed_by_record(obj)) put(obj->values[0], corner);
    if (!placed_by_record(obj) && obj->type->number == TYPE_TEXT) return;  // its own doing
    for (TErec& te : obj->texts) te.pos = {to_int(corner.x), to_int(corner.y)};
}

// A table that is being filled is held by a cell, by the border of a column or by its corner.
void take_hold_of_table(const object* table, TMPOINT where) {
    int row = 0, column = 0;
    const TErec& te = *table->text();
    drag.grip.columns_before = mouse_table_position(where, te, row, column) + 5;
    if (column < 0) {
        drag.grip.column = -column - 1;
        for (int i = 0; i < drag.grip.column && i < int(te.colwidth.size()); ++i)
            drag.grip.columns_before += te.colwidth[i];
    }
    drag.grip.text = row || column ? grip::CELLS : grip::MOVES;
    drag.cursor_during_drag = column < 0 ? mouse.cursor_ecarte : mouse.cursor_ibeam;
}

void take_hold(const object* obj, TMPOINT where) {
    const TErec& te = *obj->text();
    dist_text(const_cast<object*>(obj), where);
    drag.grip.part = hit.which_part;
    drag.grip.offset = {where.x - te.pos.h, where.y - te.pos.v};
    const bool resizable =
        is_type(obj, TYPE_TABLE) || (of_text_type(obj) && te.style_platform != FRAME_FITS);
    if (obj->type->number == TYPE_TABLE && obj == build.info->active_text &&
        drag.grip.part == PART_TEXT)
        return take_hold_of_table(obj, where);
    if (drag.grip.part == PART_BOTTOM_RIGHT && resizable && !drag.liste_object_selected) {
        drag.grip.text = grip::GROWS;
        drag.cursor_during_drag = mouse.cursor_ibeam;
    } else {
        drag.grip.text = grip::MOVES;
    }
}

void resize(object* obj, RPoint corner) {
    TErec& te = *obj->text();
    te.size = {std::max(SMALLEST_TEXT, to_int(corner.x) - te.pos.h),
               std::max(SMALLEST_TEXT, to_int(corner.y) - te.pos.v)};
    if (obj->type->number != TYPE_TABLE && obj->type->number != TYPE_BUTTON) FormatNameRect(obj);
}

// The row or column under the pointer is the one that Backspace deletes.
void select_in_table(object* table, TMPOINT where) {
    TErec& te = *table->text();
    mouse_table_position(where, te, te.sel_start, te.sel_end);
    te.sel_end = std::max(0, te.sel_end);
    redraw_list_only();
}

void move_border(object* table, TMPOINT where) {
    TErec& te = *table->text();
    if (drag.grip.column < int(te.colwidth.size()))
        te.colwidth[drag.grip.column] =
            std::max(NARROWEST_COLUMN, where.x - te.pos.h - drag.grip.columns_before);
}

// Pulled by a spring a number counts up or down, the faster the longer the spring.
signed char count(object* number) {
    static constexpr struct {
        double speed;  // below it
        int pace;      // ms
    } paces[] = {{1.5, 500}, {3, 250}, {4.5, 125}, {6, 62}};
    animation& a = drag.animate_charact;
    a.deltat = 33;
    for (const auto& p : paces)
        if (norm(a.translation) < p.speed) {
            a.deltat = p.pace;
            break;
        }
    manage_key_entry(number, a.translation.y > 0 ? KEY_DOWN : KEY_UP);
    return MOVED;
}

signed char take_key(object* obj) {
    if (!std::exchange(drag.move_beginning, false)) return NOTHING_MORE;
    manage_key_entry(obj, drag.ev_beginning.message);
    return MOVED;
}

bool agrees_to_move(object* obj, tir_EventRecord& event) {
    if (obj->settings.sticky || !obj->text()) return false;
    if (is_animation_tool()) return obj->construction == &classe_nombre;
    if (event.what == EV_KEY) return accept_char_entry(obj, event.message);
    if (event.what == EV_PRESS) take_hold(obj, figure_point(event.where));
    return event.what == EV_PRESS;
}

}  // namespace

signed char move_text(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode == 0) {
        if (!agrees_to_move(obj, event)) return 0;
        submit(obj);
        // A coordinate that is typed moves its point, and keeps the digits as they are typed.
        if (event.what == EV_KEY && obj->construction == &classe_equation &&
            obj->method == OF_A_POINT) {
            obj->parents[0]->flags |= FLAG_MOVING;
            if (event.message != '+' && event.message != '-') drag.placed_text = obj;
        }
        return 1;
    }
    const grip& held = drag.grip;
    if (held.text == grip::CELLS && held.column < 0) {
        select_in_table(obj, figure_point(event.where));
        return event.what == EV_MOVE ? NOT_NOW : NOTHING_MORE;
    }
    if (event.what != EV_MOVE) return NOTHING_MORE;
    if (is_animation_tool()) return count(obj);
    if (drag.manage_keydown) return take_key(obj);
    if (drag.delta.x == 0 && drag.delta.y == 0) return NOT_NOW;
    const TErec& te = *obj->text();
    if (held.text == grip::GROWS) {
        resize(obj, drag.mouse);
    } else if (held.text == grip::CELLS) {
        move_border(obj, figure_point(event.where));
    } else if (drag.selection_deplace.empty()) {
        put_corner(obj, drag.mouse - at(held.offset));
    } else {
        put_corner(obj, RPoint{double(te.pos.h), double(te.pos.v)} + drag.delta);
    }
    return MOVED;
}

signed char move_label(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode == 0) {
        if (event.what != EV_PRESS || !can_be_named(obj) || !obj->text()) return 0;
        obj->type->distance(obj, figure_point(event.where));
        return (hit.which_part & ~PART_AS_LINE) >= PART_LABEL && move_text(0, obj, event);
    }
    const signed char answer = move_text(1, obj, event);
    if (answer == MOVED) attach_name_to_object(obj, true);
    return answer;
}

}  // namespace tirva
