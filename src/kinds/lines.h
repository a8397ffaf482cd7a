// Segments, vectors, polygons, lines and rays: how they are drawn, hit, and carry points.
// Coordinates are figure units: pixels, y growing downwards.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

// The pointer is within the tolerance of the line through a point with a direction; of the line
// through two points. Callers add the test that it lies between the ends.
bool dist_pt_vect(const valeur& point, const valeur& direction, TMPOINT where);
bool dist_pt_pt(const valeur& a, const valeur& b, TMPOINT where);

// Gives a line or ray that is cut to its points its ends and margins. They follow from points that
// are computed after the line, so they are settled when it is drawn; whoever needs them without a
// drawing calls this. Other objects stay as they are.
void settle_line_ends(object* line);

void DrawTMSegment(DisplayDevice* device, object* segment);
void DrawTMVecteur(DisplayDevice* device, object* vector);
void DrawTMPolygone(DisplayDevice* device, object* polygon);  // triangles and regular polygons too
void DrawTMDroite(DisplayDevice* device, object* line);
void DrawTMDemiDroite(DisplayDevice* device, object* ray);

int dist_segment(object* segment, TMPOINT where);   // and vectors
int dist_polygone(object* polygon, TMPOINT where);  // leaves the side in hit.which_part
int dist_droite(object* line, TMPOINT where);       // leaves 1 or 2 on an end that can be dragged
int dist_demidroite(object* ray, TMPOINT where);

void pt_on_segment(object* segment, valeur* point, point_param& param, ptsurcode code);
void pt_on_polygone(object* polygon, valeur* point, point_param& param, ptsurcode code);
void pt_on_line(object* line, valeur* point, point_param& param, ptsurcode code);  // and rays

int pt_on_polygon_side(const object* point);  // the side that carries a point on a polygon

}  // namespace tirva
