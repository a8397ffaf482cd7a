// Results that show as text: once the constituents are complete, the next click says where.
#pragma once
#include "editing/pointer_state.h"
#include "tools/filters.h"

#include <utility>

namespace tirva {

constexpr int SMALLEST_BUTTON = 5;  // pixels each way

// Answers 0, as a handler does that waits for the click. Width and height of the frame shown.
inline signed char await_placement(short method, int width, int height) {
    choice.text_en_cours = true;
    choice.meth_select = method;
    choice.l_rect_fil = width;
    choice.h_rect_fil = height;
    filters.mask_object = true;
    return 0;
}

// True when this click is the one.
inline bool is_placement(short* method, object** made) {
    if (!std::exchange(choice.text_en_cours, false)) return false;
    *method = choice.meth_select;
    *made = nullptr;
    return true;
}

}  // namespace tirva
