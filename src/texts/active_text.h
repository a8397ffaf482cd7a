// The text that is active in a figure, the layout of its frame and changes of its style.
#pragma once
#include "figure/text_record.h"

namespace tirva {

// Makes an object's text the active one and does nothing else.
void set_active_text(object* obj);
// The same for one that was active before, unless it went meanwhile: empty texts do.
void resume_active_text(const object* was);

// Lays a text or label out again and fits its frame; answers height << 16 | width.
int FormatNameRect(object* obj);
// An equation whose text was rewritten: as FormatNameRect, in a frame as wide as the text.
int format_equation(object* obj);
// Recomputes where in a text the objects shown in it stand.
void Calc_Areas_For_Included_Text(object* text);
// Takes an object, or the one with this place from 1, out of a text.
void supp_object_from_text_zone(const object* obj, int number, object* text);
void refresh_text_size(object* obj);

enum style_change {
    CHANGE_STYLE = 1,
    CHANGE_DEFAULT_STYLE,
    CHANGE_COLOR,
    CHANGE_BIGGER = 5,
    CHANGE_SMALLER,
    CHANGE_ALIGNMENT
};
// Changes the style of a whole text; without a text, of the texts to come.
void update_position(TErec* te, int kind, const car_info* style, TMCOLOR color);

// Messages to the editing box, windows.texteditwindow.
enum : unsigned {
    WM_TEXT_SHOW = 1100,  // wparam: 1 show, 0 hide
    WM_TEXT_STORE         // write the text, its marks and styles into its object
};

}  // namespace tirva
