// The list of objects under the pointer, each in its colour.
#pragma once
#include "platform/application.h"

class QWidget;
class QPoint;

namespace tirva {

// Waits for the user and answers the line chosen, or -1. hover hears every 20 ms of the line under
// the pointer.
int ask_which_line(QWidget* page, const std::vector<coloured_line>& lines, QPoint where,
                   const std::function<void(int)>& hover);

}  // namespace tirva
