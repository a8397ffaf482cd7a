// Window messages and alerts by number.
#pragma once

namespace tirva {

// clang-format off
enum : unsigned {
    WM_CREATE = 1, WM_DESTROY = 2, WM_ACTIVATE = 6, WM_SETFOCUS = 7, WM_SETTEXT = 12, WM_PAINT = 15, WM_CLOSE = 16, WM_DRAWITEM = 43,
    WM_SETFONT = 48, WM_GETFONT = 49, WM_NOTIFY = 78, WM_NCACTIVATE = 134, EM_GETSEL = 176, EM_SETSEL = 177, EM_SETMODIFY = 185,
    EM_REPLACESEL = 194, BM_GETCHECK = 240, BM_SETCHECK = 241, WM_CHAR = 258, WM_INITDIALOG = 272, WM_COMMAND = 273, WM_SYSCOMMAND = 274,
    WM_TIMER = 275, CB_ADDSTRING = 323, CB_GETCOUNT = 326, CB_GETCURSEL = 327, CB_SETCURSEL = 334, WM_MOUSEMOVE = 512,
    WM_LBUTTONDOWN = 513, WM_LBUTTONUP = 514, WM_LBUTTONDBLCLK = 515, WM_CUT = 768, WM_COPY = 769, WM_PASTE = 770, WM_USER = 1024,
    EM_EXGETSEL = 1076, EM_EXSETSEL = 1079, EM_GETCHARFORMAT = 1082, EM_SETBKGNDCOLOR = 1091, EM_SETCHARFORMAT = 1092
};
enum { USER_CHOOSE_TOOL = 101 };                     // WM_USER to the tool bar; lparam is the tool's place
enum { ALERT_OK_NO_CANCEL = 129, ALERT_PLAIN, ALERT_OK_NO, ALERT_OK };  // CautionAlert answers 1 OK, 0 No, 2 Cancel
enum { ALERT_SAVE = ALERT_OK + 1, ALERT_SAVE_CANCEL };                  // OK and No read "Save" and "Don't Save"
// clang-format on

}  // namespace tirva
