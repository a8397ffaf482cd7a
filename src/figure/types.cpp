#include "figure/types.h"

#include "commands/codes.h"
#include "commands/state.h"
#include "conics/conics.h"
#include "conics/intersections.h"
#include "conics/loci.h"
#include "figure/codes.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "interaction/springs.h"
#include "kinds/angles.h"
#include "kinds/axes.h"
#include "kinds/buttons.h"
#include "kinds/circles.h"
#include "kinds/grids.h"
#include "kinds/line_crossings.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "macros/replay.h"
#include "macros/state.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "rendering/layers.h"
#include "rendering/lines.h"
#include "rendering/marks.h"
#include "rendering/pixels.h"
#include "rendering/raster_state.h"
#include "texts/drawing.h"
#include "texts/naming.h"
#include "texts/tables.h"

#include <cmath>
#include <utility>

namespace tirva {

// clang-format off
object_type point_type        = {.number = TYPE_POINT,    .draw = DrawTMPoint,      .distance = dist_point};
object_type segment_type      = {.number = TYPE_SEGMENT,  .draw = DrawTMSegment,    .distance = dist_segment,    .point_on = pt_on_segment,  .intersection = calcinter_direction};
object_type vecteur_type      = {.number = TYPE_VECTOR,   .draw = DrawTMVecteur,    .distance = dist_segment,    .point_on = pt_on_segment,  .intersection = calcinter_direction};
object_type triangle_type     = {.number = TYPE_TRIANGLE, .draw = DrawTMPolygone,   .distance = dist_polygone,   .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type polygone_type     = {.number = TYPE_POLYGON,  .draw = DrawTMPolygone,   .distance = dist_polygone,   .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type polyreg_type      = {.number = TYPE_POLYGON,  .draw = DrawTMPolygone,   .distance = dist_polygone,   .point_on = pt_on_polygone, .intersection = calcinter_direction};
object_type droite_type       = {.number = TYPE_LINE,     .draw = DrawTMDroite,     .distance = dist_droite,     .point_on = pt_on_line,     .intersection = calcinter_direction};
object_type demidroite_type   = {.number = TYPE_RAY,      .draw = DrawTMDemiDroite, .distance = dist_demidroite, .point_on = pt_on_line,     .intersection = calcinter_direction};
object_type axe_type          = {.number = TYPE_AXES,     .draw = DrawTMAxe,        .distance = dist_axe,        .point_on = pt_on_axes,     .intersection = calcinter_direction};
object_type cercle_type       = {.number = TYPE_CIRCLE,   .draw = DrawTMCercle,     .distance = dist_cercle,     .point_on = pt_on_circle,   .intersection = calcinter_cerclearc};
object_type arc_type          = {.number = TYPE_ARC,      .draw = DrawTMArc,        .distance = dist_arc,        .point_on = pt_on_arc,      .intersection = calcinter_cerclearc};
object_type conic_type        = {.number = TYPE_CONIC,    .draw = DrawTMConique,    .distance = dist_conic,      .point_on = pt_on_conic,    .intersection = calcinter_conic};
object_type grid_type         = {.number = TYPE_GRID,     .draw = DrawTMGrille,     .distance = dist_grid,       .point_on = pt_on_grid};
object_type locus_type        = {.number = TYPE_LOCUS,    .draw = DrawTMLieu,       .distance = dist_locus,      .point_on = pt_on_locus,    .intersection = calcinter_locus};
object_type angle_type        = {.number = TYPE_ANGLE,    .draw = DrawTMAngle,      .distance = dist_angle,      .point_on = pt_on_arc};
object_type text_type         = {.number = TYPE_TEXT,     .draw = DrawTMTexte,      .distance = dist_text};
object_type nombre_type       = {.number = TYPE_NUMBER,   .draw = DrawTMTexte,      .distance = dist_text};
object_type propriete_type    = {.number = TYPE_PROPERTY, .draw = DrawTMTexte,      .distance = dist_text};
object_type equation_type     = {.number = TYPE_EQUATION, .draw = DrawTMTexte,      .distance = dist_text};
object_type table_type        = {.number = TYPE_TABLE,    .draw = DrawTMTable,      .distance = dist_text};
object_type spring_type       = {.number = TYPE_SPRING,   .draw = DrawTMSpring,     .distance = dist_spring};
object_type formule_type      = {.number = TYPE_FORMULA,  .draw = DrawTMTexte,      .distance = dist_text};
object_type droitefin_type    = {.number = TYPE_LINE,     .draw = DrawTMDroite,     .distance = dist_droite,     .point_on = pt_on_line,     .intersection = calcinter_direction};
object_type intersection_type = {.number = TYPE_INTERSECTION, .draw = DrawTMIntersection, .distance = dist_intersection};
object_type button_type       = {.number = TYPE_BUTTON,   .draw = DrawTMButton,     .distance = dist_button};

const std::array<object_type*, 23> Ttype = {
    &point_type, &segment_type, &vecteur_type, &triangle_type, &polygone_type, &polyreg_type, &droite_type, &demidroite_type,
    &axe_type, &cercle_type, &arc_type, &conic_type, &grid_type, &locus_type, &angle_type, &text_type, &nombre_type, &propriete_type,
    &equation_type, &table_type, &spring_type, &formule_type, &droitefin_type};
// clang-format on

namespace {

bool exists_in_drawings(const object* obj) {
    if (obj->flags & FLAG_UNDEFINED && obj->type->number != TYPE_AXES) return false;
    if (obj->flags & FLAG_INFINITY) return false;
    return obj->final_number || (macros.en_replay_const && can_be_shown_replay(obj));
}

// A hidden object as the show/hide tool offers it.
void draw_hidden(DisplayDevice* device, object* obj) {
    if (obj->type->number == TYPE_POINT) {
        device->dc->allowsAntialiasing(false);
        DrawTMMotif(device, obj->values[0].h, obj->values[0].v, 0, obj->settings.thickness,
                    get_color_of(obj), obj->settings.graph_type);
        device->dc->allowsAntialiasing(true);
    } else if (TErec* te = obj->text(); te && of_text_type(obj)) {
        dess_rect(device, te->pos.h, te->pos.v, te->pos.h + te->size.width,
                  te->pos.v + te->size.height, get_color_of(obj), 0, dotted_for_hide);
    } else {
        dot own = std::exchange(obj->settings.dot_style, dotted_for_hide);
        raster.pix_dep = 0;
        obj->type->draw(device, obj);
        obj->settings.dot_style = own;
    }
}

// Both coordinates as they were, undefined ones too.
bool same_place(const valeur& a, const valeur& b) {
    auto same = [](double p, double q) { return p == q || (std::isnan(p) && std::isnan(q)); };
    return same(a.h, b.h) && same(a.v, b.v);
}

}  // namespace

void DrawTMObjet(DisplayDevice* device, object* obj) {
    if (!device && windows.FrontHwnd) device = windows.FrontHwnd->getDisplayDevice();
    if (!device || !obj || !exists_in_drawings(obj)) return;

    bool show_hide_tool =
        tool.current_tool == TOOL_ATTRIBUTE && tool.current_graph_tool == ATTR_HIDE_SHOW;
    bool grid = obj->type->number == TYPE_GRID;
    if (!obj->settings.visible && (show_hide_tool || !grid)) {
        // The two first objects are the figure's own and never show.
        if (!show_hide_tool || is_built_in(obj)) return;
        draw_hidden(device, obj);
    } else {
        if (!raster.marching_ants) raster.pix_dep = 0;
        if (obj->construction != &classe_spring || build.default_const == &classe_spring) {
            obj->type->draw(device, obj);
            if (!(obj->flags & FLAG_UNDEFINED)) DrawTMLabel(device, obj);
        }
    }
    if (tool.current_tool == TOOL_FIX && obj->settings.sticky) DrawTMPunaise(device, obj);
}

void const_ptsurobjet(object* point) {
    object* carrier = point->parents[0];
    point->flags &= ~FLAG_UNDEFINED;
    if (!carrier->type->point_on) return;
    auto& place = point->values[0];
    auto& former = point->values[1];
    bool stays = point->param.kept && same_place(place, former);
    carrier->type->point_on(carrier, point->values.data(), point->param,
                            stays ? PT_FROM_PARAMETER : PT_FROM_POSITION);
    if (carrier->type->number == TYPE_AXES) axe_info_to_mathinfo(point);
    former.h = place.h;
    former.v = place.v;
    if (place.infini_inexist_indetermine & VAL_DIRECTION) point->flags |= FLAG_INFINITY;
    if (place.infini_inexist_indetermine & VAL_UNDEFINED) point->flags |= FLAG_UNDEFINED;
}

void auto_move_ptsurobj(object* point, int nb_steps, double step) {
    object* carrier = point->parents[0];
    if (!carrier->type->point_on) return;
    auto& place = point->values[0];
    place.h = nb_steps;
    place.v = step;
    carrier->type->point_on(carrier, point->values.data(), point->param, PT_FROM_RATIO);
    if (place.infini_inexist_indetermine & VAL_DIRECTION) point->flags |= FLAG_INFINITY;
}

}  // namespace tirva
