// How each kind of object follows the pointer, a key or a spring.
//
// mode 0: whether the object would move; it submits all that it moves itself. mode 1: one step.
#pragma once
#include "figure/fwd.h"
#include "platform/event.h"

namespace tirva {

inline constexpr signed char NOTHING_MORE = 0, MOVED = 1, NOT_NOW = 2;  // answers to a step

signed char move_point(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_point_report(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_default(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_droite_circle(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_angle(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_polyreg(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_axe(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_text(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_locus(signed char mode, object*& obj, tir_EventRecord& event);

// Name labels and the ends of cut lines, whatever the object.
signed char move_label(signed char mode, object*& obj, tir_EventRecord& event);
signed char move_smartline_end(signed char mode, object*& obj, tir_EventRecord& event);

// Moves, turns or scales the free points that define an object, or the object itself.
signed char move_object_standard(object* obj, tir_EventRecord& event, bool through_parents);

}  // namespace tirva
