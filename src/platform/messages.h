// Window messages and alerts by number.
#pragma once

namespace tirva {

// clang-format off
enum : unsigned {
    WM_ACTIVATE = 6, WM_SETFOCUS = 7, WM_PAINT = 15, WM_CLOSE = 16, WM_NOTIFY = 78, EM_SETMODIFY = 185,
    EM_REPLACESEL = 194, WM_CHAR = 258, WM_INITDIALOG = 272, WM_COMMAND = 273, WM_TIMER = 275, WM_MOUSEMOVE = 512, WM_LBUTTONDOWN = 513,
    WM_LBUTTONUP = 514, WM_CUT = 768, WM_COPY = 769, WM_PASTE = 770, WM_USER = 1024, EM_EXGETSEL = 1076, EM_EXSETSEL = 1079,
    EM_SETBKGNDCOLOR = 1091
};
enum { USER_CHOOSE_TOOL = 101 };                     // WM_USER to the tool bar; lparam is the tool's place
enum { ALERT_OK_NO_CANCEL = 129, ALERT_PLAIN, ALERT_OK_NO, ALERT_OK };
enum { ALERT_SAVE_CANCEL = ALERT_OK + 1, ALERT_OK_CANCEL };  // the first: OK and No read "Save" and "Don't Save"
enum { ANSWER_NO, ANSWER_OK, ANSWER_CANCEL };        // of CautionAlert
// clang-format on

}  // namespace tirva
