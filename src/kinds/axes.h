// Axes: how they are drawn with their graduations, hit, and carry points.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

// Units of an axis between two graduations, from the code in the axis vector's `entier`: 1 means
// one, others 10^(code >> 3) / (code & 7).
double graduation_unit(int code);

// Axes whose units lie in one line don't exist, but show, so that they can be pulled apart again.
bool are_folded_axes(const object* obj);

void DrawTMAxe(DisplayDevice* device, object* axes);

// Draws the graduations of the axis from (ox, oy) with the unit vector (ux, uy) across the device.
void draw_grad(DisplayDevice* device, double ox, double oy, double ux, double uy, TMCOLOR colour,
               int code);

int dist_axe(object* axes, TMPOINT where);  // leaves PART_AXIS_ or PART_UNIT_
void pt_on_axes(object* axes, valeur* point, point_param& param, ptsurcode code);

// Between the parameter of a point on axes and its math_info, which files keep.
void axe_info_to_mathinfo(object* point);
void mathinfo_to_axe_info(object* point);

}  // namespace tirva
