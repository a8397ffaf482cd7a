// Grids, cartesian and polar: how they are drawn, hit, and carry points.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

void DrawTMGrille(DisplayDevice* device, object* grid);
int dist_grid(object* grid, TMPOINT where);
void pt_on_grid(object* grid, valeur* point, point_param& param, ptsurcode code);
int count_visited_nodes(object* grid, int steps);  // by a point that may take so many steps

}  // namespace tirva
