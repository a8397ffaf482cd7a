// What computes numbers, texts and equations, and points placed by a number.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void const_number(object* obj);    // free number: reads its text
void const_L_S_Mang(object* obj);  // length, distance, area, slope or angle
void const_pt_coord(object* obj);  // one coordinate of a point
void const_formule(object* obj);   // calculation
void const_text(object* obj);
void const_equation(object* obj);

void const_report_rect(object* obj);   // point at a distance along a vector, ray or axis
void const_report_curve(object* obj);  // along a circle, from a point of it
void const_report_point(object* obj);  // from a point, in a direction that is kept
void const_report_poly(object* obj);   // along the sides of a polygon

}  // namespace tirva
