// The kinds of objects: how each is drawn, hit, carries points and crosses others.
#include "conics/conics.h"
#include "conics/intersections.h"
#include "conics/loci.h"
#include "editing/intersection_sets.h"
#include "editing/springs.h"
#include "figure/codes.h"
#include "figure/macro_state.h"
#include "figure/state.h"
#include "figure/types.h"
#include "kinds/angles.h"
#include "kinds/axes.h"
#include "kinds/buttons.h"
#include "kinds/circles.h"
#include "kinds/grids.h"
#include "kinds/line_crossings.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "rendering/lines.h"
#include "rendering/marks.h"
#include "rendering/pixels.h"
#include "rendering/raster_state.h"
#include "texts/drawing.h"
#include "texts/tables.h"

#include <cmath>
#include <utility>

namespace tirva {

// clang-format off
object_type point_type        = {.number = TYPE_POINT,    .draw = DrawTMPoint,      .distance = dist_point};
object_type segment_type      = {.number = TYPE_SEGMENT,  .draw = DrawTMSegment,    .distance = dist_segment,
                                 .point_on = pt_on_segment, .intersection = calcinter_direction};
object_type vecteur_type      = {.number = TYPE_VECTOR,   .draw = DrawTMVecteur,    .distance = dist_segment,
                                 .point_on = pt_on_segment, .intersection = calcinter_direction};
object_type triangle_type     = {.number = TYPE_TRIANGLE, .draw = DrawTMPolygone,   .distance = dist_polygone,
                                 .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type polygone_type     = {.number = TYPE_POLYGON,  .draw = DrawTMPolygone,   .distance = dist_polygone,
                                 .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type polyreg_type      = {.number = TYPE_POLYGON,  .draw = DrawTMPolygone,   .distance = dist_polygone,
                                 .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type droite_type       = {.number = TYPE_LINE,     .draw = DrawTMDroite,     .distance = dist_droite,
                                 .point_on = pt_on_line, .intersection = calcinter_direction};
object_type demidroite_type   = {.number = TYPE_RAY,      .draw = DrawTMDemiDroite, .distance = dist_demidroite,
                                 .point_on = pt_on_line, .intersection = calcinter_direction};
object_type axe_type          = {.number = TYPE_AXES,     .draw = DrawTMAxe,        .distance = dist_axe,
                                 .point_on = pt_on_axes, .intersection = calcinter_direction};
object_type cercle_type       = {.number = TYPE_CIRCLE,   .draw = DrawTMCercle,     .distance = dist_cercle,
                                 .point_on = pt_on_circle, .intersection = calcinter_cerclearc};
object_type arc_type          = {.number = TYPE_ARC,      .draw = DrawTMArc,        .distance = dist_arc,
                                 .point_on = pt_on_arc, .intersection = calcinter_cerclearc};
object_type conic_type        = {.number = TYPE_CONIC,    .draw = DrawTMConique,    .distance = dist_conic,
                                 .point_on = pt_on_conic, .intersection = calcinter_conic};
object_type grid_type         = {.number = TYPE_GRID,     .draw = DrawTMGrille,     .distance = dist_grid,       .point_on = pt_on_grid};
object_type locus_type        = {.number = TYPE_LOCUS,    .draw = DrawTMLieu,       .distance = dist_locus,
                                 .point_on = pt_on_locus, .intersection = calcinter_locus};
object_type angle_type        = {.number = TYPE_ANGLE,    .draw = DrawTMAngle,      .distance = dist_angle,      .point_on = pt_on_arc};
object_type text_type         = {.number = TYPE_TEXT,     .draw = DrawTMTexte,      .distance = dist_text};
object_type nombre_type       = {.number = TYPE_NUMBER,   .draw = DrawTMTexte,      .distance = dist_text};
object_type propriete_type    = {.number = TYPE_PROPERTY, .draw = DrawTMTexte,      .distance = dist_text};
object_type equation_type     = {.number = TYPE_EQUATION, .draw = DrawTMTexte,      .distance = dist_text};
object_type table_type        = {.number = TYPE_TABLE,    .draw = DrawTMTable,      .distance = dist_text};
object_type spring_type       = {.number = TYPE_SPRING,   .draw = DrawTMSpring,     .distance = dist_spring};
object_type formule_type      = {.number = TYPE_FORMULA,  .draw = DrawTMTexte,      .distance = dist_text};
object_type droitefin_type    = {.number = TYPE_LINE,     .draw = DrawTMDroite,     .distance = dist_droite,
                                 .point_on = pt_on_line, .intersection = calcinter_direction};
object_type intersection_type = {.number = TYPE_INTERSECTION, .draw = DrawTMIntersection, .distance = dist_intersection};
object_type button_type       = {.number = TYPE_BUTTON,   .draw = DrawTMButton,     .distance = dist_button};

const std::array<object_type*, 23> Ttype = {
    &point_type, &segment_type, &vecteur_type, &triangle_type, &polygone_type, &polyreg_type, &droite_type, &demidroite_type,
    &axe_type, &cercle_type, &arc_type, &conic_type, &grid_type, &locus_type, &angle_type, &text_type, &nombre_type, &propriete_type,
    &equation_type, &table_type, &spring_type, &formule_type, &droitefin_type};
// clang-format on

}  // namespace tirva
