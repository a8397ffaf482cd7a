// The text that is active in a figure, the layout of its frame and changes of its style.
#pragma once
#include "figure/text_record.h"

#include <functional>

namespace tirva {

// Makes an object's text the active one and does nothing else.
void set_active_text(object* obj);

// What may be typed into an object's editing box.
enum text_box { BOX_NONE, BOX_RICH, BOX_NUMBER, BOX_FORMULA };
text_box kind_of_box(const object* obj);
bool has_grips(const object* obj);  // its box is open, and its frame is the user's to choose
TMCOLOR ground_of_text(const object* obj);  // its fill, or what shows through
// Fills a text or the name of another object; white takes the fill away. Behind letters only an
// opaque one shows.
void fill_text(object* obj, TMCOLOR fill);

// Lays a text or label out again and fits its frame; answers height << 16 | width.
int FormatNameRect(object* obj);
// An equation whose text was rewritten: as FormatNameRect, in a frame as wide as the text.
int format_equation(object* obj);
// Recomputes where in a text the objects shown in it stand.
void Calc_Areas_For_Included_Text(object* text);
// Takes an object, or the one with this place from 1, out of a text.
void supp_object_from_text_zone(const object* obj, int number, object* text);
void refresh_text_size(object* obj);

enum style_change { CHANGE_COLOR, CHANGE_BIGGER, CHANGE_SMALLER };
// Whole points. The same again only for the smallest size and the largest.
int scaled_size(int points, double factor);
// Changes each style of a whole text.
void restyle(TErec& te, const std::function<void(car_info&)>& change);
// The same for one of the changes above.
void update_position(TErec& te, style_change kind, TMCOLOR color = 0);

// Messages to the editing box, windows.texteditwindow.
enum : unsigned {
    WM_TEXT_SHOW = 1100,  // 1 and the object: opens; 0: closes, and answers whether it changed it
    WM_TEXT_POINT         // the caret goes to the TMPOINT of a click, figure coordinates
};
inline constexpr int CHAR_OBJECT = 7;  // with WM_CHAR: a live value; answers whether it went in

}  // namespace tirva
