// Steps of a work session.
#pragma once

namespace tirva {

// clang-format off
enum {                                               // save_file_step_session
    STEP_START, STEP_ASPECT, STEP_UNPIN_ALL, STEP_SHOW_ALL, STEP_CONSTRUCTION, STEP_CREATION, STEP_MEASURE, STEP_TABLE_ROW, STEP_NAME,
    STEP_NUMBER, STEP_EXPRESSION, STEP_TEXT, STEP_MOVE, STEP_MOVE_END, STEP_CHANGE, STEP_TRANSLATE, STEP_ANIMATION, STEP_ANIMATION_END,
    STEP_SCROLL, STEP_ACTIVATE, STEP_RESIZE, STEP_DELETE
};
// clang-format on

}  // namespace tirva
