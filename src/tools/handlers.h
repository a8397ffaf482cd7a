// How a click becomes a constituent of the class in construction, where the rule differs from
// default_select. Each handler answers 1 when the constituents are complete, with the method. Else
// made may hold an object that the handler made or that the click meant.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Shapes.
signed char select_ddr_dr_cir(short* method, object** made);  // line, ray, circle
signed char select_axe(short* method, object** made);
signed char select_poly(short* method, object** made);
signed char select_polyreg(short* method, object** made);
signed char select_locus(short* method, object** made);
signed char select_transform(short* method, object** made);
signed char select_compas3(short* method, object** made);
signed char select_spring(short* method, object** made);

// What shows as text. A click after the last constituent places most of them.
signed char select_text(short* method, object** made);  // texts and formulas
signed char select_number(short* method, object** made);
signed char select_label(short* method, object** made);
signed char select_button(short* method, object** made);
signed char select_prop(short* method, object** made);
signed char select_text_dep(short* method, object** made);  // length, area, slope, angle
signed char select_equa(short* method, object** made);
signed char select_table(short* method, object** made);
signed char select_calculate(short* method, object** made);
signed char select_calculate_2(short* method, object** made);

void take_back_from_button();  // the object that was clicked last; without one the button itself

signed char select_macro(short* method, object** made);

// Adds a row with the present values to a table. It is done on request, never by const_obj: a table
// doesn't grow because something it shows has moved. When the table is full or nothing has moved
// since the last row, it beeps and gives back the pointer tool.
void const_table_manuel(object* table);
bool takes_row(const object* table);  // not full, and something has moved

}  // namespace tirva
