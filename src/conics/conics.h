// Conics through five points: their equation and axes, drawing, hit test, points on them.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

struct conic_by_points;
struct object_settings;

enum : short {  // conic_shape::type, conique.type_de_conique
    CONIC_CROSSING_LINES = 1,
    CONIC_PARALLEL_LINES = 2,  // or the same line twice
    CONIC_PARABOLA = 4,
    CONIC_ELLIPSE = 6,
    CONIC_HYPERBOLA = 9
};
struct conic_shape {
    short type = 0;  // CONIC_, 0 for an undefined conic
    bool circle = false;
    RPoint centre;          // a parabola's vertex; where two lines cross
    RPoint axis{1, 0};      // unit vector of the focal axis; a parabola opens towards it
    double AP = 0, CP = 0;  // AP X^2 + CP Y^2 = 1 on the axes; parabola: AP its focal length;
                            // parallels: AP half their distance; crossing lines: Y^2 = AP X^2
};
// Kind and axes of a conic object, as it was last computed.
conic_shape shape_of_conic(const object* conic);

// Computes the conic through its five parents, some of which may be directions.
void const_conic(object* conic);
// Draws the arcs that lie on the device, and a hyperbola's asymptotes.
void DrawTMConique(DisplayDevice* device, object* conic);
// 1 when the pointer is on the conic or its name, else 0.
int dist_conic(object* conic, TMPOINT where);
// Places a point on the conic. Its parameter is the angle at the first parent, from the second
// parent to the point.
void pt_on_conic(object* conic, valeur* point, point_param& param, ptsurcode mode);

// The point of the conic nearest to a place.
RPoint dist_conic_precis(double x, double y, object* conic);
// Whole pixels round an ellipse.
TMRECT getConicLimitRectangle(object* conic);

// For the rasteriser, on the conic in the shared state. Fills limH and limV: where the tangent
// passes into another octant.
void checkLimit();
RPoint fin_octant(int octant);  // the one of those limits at which the octant ends
// Steps from a place, relative to the arc's start, to the end of its octant or of the arc.
int getLimit(int x, int y, int octant);

// Draws a conic that need not be an object yet.
void dess_conic(DisplayDevice* device, const conic_by_points& conic, TMCOLOR colour,
                const object_settings& look);

}  // namespace tirva
