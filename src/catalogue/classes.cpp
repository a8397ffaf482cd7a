#include "catalogue/classes.h"

#include "base/strings.h"
#include "conics/conics.h"
#include "editing/identity.h"
#include "editing/intersection_sets.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "interaction/movers.h"
#include "interaction/redefinition.h"
#include "kinds/const_axes.h"
#include "kinds/const_shapes.h"
#include "kinds/const_transformations.h"
#include "measures/const_measures.h"
#include "measures/properties.h"
#include "toolbox/menus.h"
#include "toolbox/profile_store.h"
#include "toolbox/tool_icons.h"
#include "tools/conic_handlers.h"
#include "tools/handlers.h"
#include "tools/matching.h"
#include "tools/previews.h"

#include <algorithm>

namespace tirva {

namespace {

using codes = std::vector<unsigned short>;

codes operator+(codes a, const codes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}
codes one_of(const codes& kinds) {
    return codes{static_cast<unsigned short>(PARENT_ONE_OF + kinds.size())} + kinds;
}

// clang-format off
const codes point{TYPE_POINT}, number{TYPE_NUMBER}, vector{TYPE_VECTOR}, axes{TYPE_AXES}, formula{TYPE_FORMULA};
const codes points3 = point + point + point, points{PARENT_ANY_NUMBER, TYPE_POINT}, numbers{PARENT_ANY_NUMBER, TYPE_NUMBER};
const codes side = one_of({TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON});
const codes straight = one_of({TYPE_LINE, TYPE_RAY, TYPE_AXES, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON});
const codes shape = one_of({TYPE_POINT, TYPE_LINE, TYPE_RAY, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_CIRCLE,
    TYPE_ARC, TYPE_CONIC});
const codes crossing = one_of({TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_POLYGON, TYPE_LINE, TYPE_RAY, TYPE_AXES,
                               TYPE_CIRCLE, TYPE_ARC, TYPE_CONIC, TYPE_LOCUS, TYPE_LINE});
// What can be named: points and all that carries points. The last kind stands outside the group.
const codes nameable{PARENT_ONE_OF + 15, TYPE_POINT, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_POLYGON, TYPE_LINE,
    TYPE_RAY,
                     TYPE_AXES, TYPE_CIRCLE, TYPE_ARC, TYPE_CONIC, TYPE_GRID, TYPE_LOCUS, TYPE_ANGLE, TYPE_LINE};
// clang-format on

// A vertex of a regular polygon is one of the cells of its carrier.
void const_vertex(object* obj) {
    const auto& cells = obj->parents[0]->values;
    const auto place = std::size_t(obj->math_info.polreg_index());
    if (place < cells.size())
        obj->values.assign(1, cells[place]);
    else
        obj->flags |= FLAG_UNDEFINED;
}

std::shared_ptr<construct_method> way(construct_method method) {
    return std::make_shared<construct_method>(std::move(method));
}

// The texts that say what an object would become, one for each code of the types.
template <short... Rows>
std::vector<const std::string*> help(const text_array<Rows...>& texts) {
    std::vector<const std::string*> list;
    for (int i = 0; i < texts.size(); ++i) list.push_back(texts.rows[i] < 0 ? nullptr : &texts[i]);
    return list;
}
std::vector<const std::string*> help(const std::string& text) {
    return {&text};
}

std::shared_ptr<construct_method> point_on(codes carrier, std::vector<const std::string*> texts) {
    return way({.types = std::move(carrier),
                .compute = const_ptsurobjet,
                .drag = move_point,
                .animate = auto_move_ptsurobj,
                .help_texts = std::move(texts)});
}

}  // namespace

// clang-format off
construct_class classe_point{
    .on_the_fly = true, .type = &point_type, .short_name = "Pt", .code = "PL", .nb_values = 1, .select = select_pt_dyn,
    .preview = fil_default,
    .methods = {way({.drag = move_point})}};
construct_class classe_ptsur{
    .type = &point_type, .short_name = "Pt/", .code = "PS", .nb_values = 2, .select = select_pt_sur, .preview = fil_default,
    .methods = {point_on(one_of({TYPE_LINE, TYPE_RAY, TYPE_AXES}), help(ptsurdrstr)),
                point_on(one_of({TYPE_SEGMENT, TYPE_VECTOR}), help(ptsursegstr)),
                point_on(one_of({TYPE_TRIANGLE, TYPE_POLYGON}), help(ptsurtristr)),
                point_on({TYPE_CIRCLE}, help(ptsurcerstr)),
                point_on({TYPE_ARC}, help(ptsurarcstr)),
                point_on({TYPE_CONIC}, help(ptsurconstr)),
                point_on({TYPE_GRID}, help(ptsurgridstr)),
                point_on({TYPE_LOCUS}, help(ptsurlieustr))}};
construct_class classe_intersection{
    .type = &intersection_type, .short_name = "IntSet", .code = "IntSet", .select = select_intersection, .preview = fil_default,
    .methods = {way({.types = crossing + crossing, .compute = const_intersection, .identical = ident_2constits_out_order})}};
construct_class classe_ptint{
    .type = &point_type, .short_name = "Int", .code = "PI", .nb_values = 1, .preview = fil_default,
    .methods = {way({.types = {TYPE_INTERSECTION}, .compute = const_pt_intersection})}};
construct_class classe_droite{
    .on_the_fly = true, .type = &droite_type, .short_name = "Line", .code = "DR", .nb_values = 4, .select = select_ddr_dr_cir,
    .preview = fil_dr,
    .methods = {way({.types = point, .compute = const_dr1, .drag = move_droite_circle, .help_texts = help(drstr)}),
                way({.types = point + point, .compute = const_dr2, .drag = move_default, .identical = ident_2constits_out_order,
                     .help_texts = help(drstr)})}};
construct_class classe_segment{
    .on_the_fly = true, .type = &segment_type, .short_name = "Seg", .code = "SE", .nb_values = 2, .select = default_select,
    .preview = fil_seg,
    .methods = {way({.types = point + point, .compute = const_poly, .drag = move_default, .identical = ident_2constits_out_order})}};
construct_class classe_demidroite{
    .on_the_fly = true, .type = &demidroite_type, .short_name = "Ray", .code = "DD", .nb_values = 3, .select = select_ddr_dr_cir,
    .preview = fil_demidr,
    .methods = {way({.types = point, .compute = const_dr1, .drag = move_droite_circle}),
                way({.types = point + point, .compute = const_demidr2, .drag = move_default, .identical = identstd})}};
construct_class classe_vecteur{
    .on_the_fly = true, .type = &vecteur_type, .short_name = "Vec", .code = "VE", .nb_values = 2, .select = default_select,
    .preview = fil_vect,
    .methods = {way({.types = point + point, .compute = const_poly, .drag = move_default, .identical = identstd,
                     .help_texts = help(vecstr)})}};
construct_class classe_triangle{
    .on_the_fly = true, .type = &triangle_type, .short_name = "Tr", .code = "TT", .nb_values = 4, .select = default_select,
    .preview = fil_poly,
    .methods = {way({.types = points3, .compute = const_poly, .drag = move_default, .identical = ident_polygon,
                     .help_texts = help(tristr)})}};
construct_class classe_polygone{
    .on_the_fly = true, .type = &polygone_type, .short_name = "Pol", .code = "PO", .nb_values = NB_VARIABLE, .select = select_poly,
    .preview = fil_poly,
    .methods = {way({.types = points, .compute = const_poly, .drag = move_default, .identical = ident_polygon})}};
construct_class classe_polyreg{
    .on_the_fly = true, .type = &polyreg_type, .short_name = "PolReg", .code = "PR", .nb_values = NB_VARIABLE, .select = select_polyreg,
    .preview = fil_polyreg,
    .methods = {way({.types = points, .compute = const_poly, .drag = move_polyreg})}};
construct_class classe_cercle{
    .on_the_fly = true, .type = &cercle_type, .short_name = "Cir", .code = "CE", .nb_values = 2, .select = select_ddr_dr_cir,
    .preview = fil_cer,
    .methods = {way({.types = point, .compute = const_cer1, .drag = move_droite_circle, .help_texts = help(cerstr)}),
                way({.types = point + point, .compute = const_cer2, .drag = move_default, .identical = identstd,
                     .help_texts = help(cerstr)})}};
construct_class classe_arc{
    .on_the_fly = true, .type = &arc_type, .short_name = "Arc", .code = "AR", .nb_values = 4, .select = default_select, .preview = fil_arc,
    .methods = {way({.types = points3, .compute = const_arc, .drag = move_default, .identical = identstd, .help_texts = help(arcstr)})}};
construct_class classe_conic{
    .on_the_fly = true, .type = &conic_type, .short_name = "Con", .nb_values = 11, .select = select_conic, .preview = fil_conic,
    .methods = {way({.types = points3 + point + point, .compute = const_conic, .drag = move_default,
                     .identical = ident_classe_meth_const})}};
construct_class classe_perpendiculaire{
    .on_the_fly = true, .type = &droite_type, .short_name = "Perp", .code = "PE", .nb_values = 4, .select = select_default_without_mask,
    .preview = fil_default,
    .methods = {way({.types = point + straight, .compute = const_per, .identical = identstd, .help_texts = help(perpenstr)})}};
construct_class classe_parallele{
    .on_the_fly = true, .type = &droite_type, .short_name = "Par", .code = "PA", .nb_values = 4, .select = select_default_without_mask,
    .preview = fil_default,
    .methods = {way({.types = point + straight, .compute = const_par, .identical = identstd, .help_texts = help(paralstr)})}};
construct_class classe_milieu{
    .on_the_fly = true, .type = &point_type, .short_name = "Mid", .code = "MI", .nb_values = 1, .select = default_select,
    .preview = fil_default,
    .methods = {way({.types = point + point, .compute = const_mil1, .identical = ident_spec_medi_mil, .help_texts = help(milptstr)}),
                way({.types = side, .compute = const_mil2, .identical = ident_spec_medi_mil, .help_texts = help(milsegstr)})}};
construct_class classe_mediatrice{
    .on_the_fly = true, .type = &droite_type, .short_name = "PBiss", .code = "ME", .nb_values = 4, .select = default_select,
    .preview = fil_default,
    .methods = {way({.types = point + point, .compute = const_med1, .identical = ident_spec_medi_mil, .help_texts = help(medptstr)}),
                way({.types = side, .compute = const_med2, .identical = ident_spec_medi_mil, .help_texts = help(medsegstr)})}};
construct_class classe_bissectrice{
    .on_the_fly = true, .type = &droite_type, .short_name = "Biss", .code = "BI", .nb_values = 4, .select = default_select,
    .preview = fil_default,
    .methods = {way({.types = points3, .compute = const_bis1, .identical = identstd})}};
construct_class classe_compas3{
    .type = &point_type, .short_name = "Transf", .code = "RE", .nb_values = NB_VARIABLE, .select = select_compas3, .preview = fil_report,
    .methods = {way({.types = one_of({TYPE_VECTOR, TYPE_RAY, TYPE_AXES}) + number, .compute = const_report_rect, .identical = identstd}),
                way({.types = codes{TYPE_CIRCLE} + point + number, .compute = const_report_curve, .identical = identstd}),
                way({.types = point + number, .compute = const_report_point, .drag = move_point_report}),
                way({.types = one_of({TYPE_TRIANGLE, TYPE_POLYGON}) + number, .compute = const_report_poly, .identical = identstd})}};
construct_class classe_locus{
    .type = &locus_type, .short_name = "Locus", .code = "LI", .select = select_locus, .preview = fil_default,
    .methods = {way({.types = one_of({TYPE_POINT, TYPE_LINE, TYPE_SEGMENT, TYPE_RAY, TYPE_CIRCLE, TYPE_VECTOR, TYPE_ARC, TYPE_CONIC,
                     TYPE_TRIANGLE, TYPE_POLYGON, TYPE_LOCUS}) + point, .drag = move_locus, .identical = identstd})}};
construct_class classe_redef{
    .type = &point_type, .select = select_redef, .preview = fil_default,
    .methods = {way({.types = {TYPE_POINT, TYPE_LINE, TYPE_SEGMENT, TYPE_VECTOR, TYPE_RAY, TYPE_CIRCLE, TYPE_ARC, TYPE_CONIC, TYPE_TRIANGLE,
                     TYPE_POLYGON}})}};
construct_class classe_translation{
    .on_the_fly = true, .type = &point_type, .short_name = "Tran", .code = "TR", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = shape + vector, .compute = const_translate, .identical = ident_trans, .help_texts = help(translstr)})}};
construct_class classe_symetriquedr{
    .on_the_fly = true, .type = &point_type, .short_name = "Refl", .code = "SD", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = shape + codes{PARENT_STRAIGHT}, .compute = const_symdr, .identical = ident_symdr,
                     .help_texts = help(symestr)})}};
construct_class classe_symetrique{
    .on_the_fly = true, .type = &point_type, .short_name = "Sym", .code = "SP", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = shape + point, .compute = const_sym, .identical = ident_centre, .help_texts = help(symestr)})}};
construct_class classe_rotation{
    .on_the_fly = true, .type = &point_type, .short_name = "Rot", .code = "RO", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = shape + point + one_of({TYPE_NUMBER, TYPE_ANGLE}), .compute = const_rotate, .identical = ident_centre,
                     .help_texts = help(rotatestr)}),
                way({.types = shape + point + points3, .compute = const_rotate3pts, .identical = ident_centre,
                     .help_texts = help(rotate3ptsstr)})}};
construct_class classe_dilatation{
    .on_the_fly = true, .type = &point_type, .short_name = "Dil", .code = "DI", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = shape + point + number, .compute = const_dilate, .identical = ident_centre, .help_texts = help(dilatestr)}),
                way({.types = shape + points3, .compute = const_similitude, .identical = ident_centre})}};
construct_class classe_inverse{
    .on_the_fly = true, .type = &point_type, .short_name = "Inv", .code = "IN", .nb_values = 1, .select = select_transform,
    .preview = fil_default,
    .methods = {way({.types = point + one_of({TYPE_CIRCLE, TYPE_ARC}), .compute = const_inverse, .identical = identstd})}};
construct_class classe_alignement{
    .type = &propriete_type, .short_name = "Col?", .code = "AL", .select = select_prop, .preview = fil_prop,
    .methods = {way({.types = points3, .compute = const_align, .drag = move_text, .identical = ident_polygon})}};
construct_class classe_parallelism{
    .type = &propriete_type, .short_name = "Par?", .code = "Pa", .select = select_prop, .preview = fil_prop,
    .methods = {way({.types = straight + straight, .compute = const_parallel, .drag = move_text, .identical = ident_paral_perp_prop,
                     .help_texts = help(is_paralstr)})}};
construct_class classe_perpendism{
    .type = &propriete_type, .short_name = "Perp?", .code = "Pe", .select = select_prop, .preview = fil_prop,
    .methods = {way({.types = straight + straight, .compute = const_perpendicular, .drag = move_text, .identical = ident_paral_perp_prop,
                     .help_texts = help(is_perpenstr)})}};
construct_class classe_equidistant{
    .type = &propriete_type, .short_name = "Equi?", .select = select_prop, .preview = fil_prop,
    .methods = {way({.types = points3, .compute = const_equidist, .drag = move_text, .identical = identstd})}};
construct_class classe_membership{
    .type = &propriete_type, .short_name = "IsOn?", .select = select_prop, .preview = fil_prop,
    .methods = {way({.types = point + one_of({TYPE_RAY, TYPE_LINE, TYPE_AXES, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON,
                     TYPE_CIRCLE, TYPE_ARC, TYPE_CONIC}), .compute = const_membership, .drag = move_text, .identical = identstd})}};
construct_class classe_length{
    .type = &nombre_type, .short_name = "Lgth", .code = "LO", .nb_values = 1, .select = select_text_dep, .preview = fil_default,
    .methods = {way({.types = one_of({TYPE_SEGMENT, TYPE_VECTOR, TYPE_CIRCLE, TYPE_ARC, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_CONIC}),
                     .compute = const_L_S_Mang, .drag = move_text, .identical = ident_mesure_length, .help_texts = help(objlenstr)}),
                way({.types = point + one_of({TYPE_POINT, TYPE_LINE, TYPE_AXES, TYPE_CIRCLE}), .compute = const_L_S_Mang, .drag = move_text,
                     .identical = ident_mesure_length, .help_texts = help(ptobjstr)})}};
construct_class classe_aire{
    .type = &nombre_type, .short_name = "Area", .code = "SU", .nb_values = 1, .select = select_text_dep, .preview = fil_default,
    .methods = {way({.types = one_of({TYPE_CIRCLE, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_CONIC}), .compute = const_L_S_Mang, .drag = move_text,
                     .identical = ident_classe_meth_const})}};
construct_class classe_pente{
    .type = &nombre_type, .short_name = "Slo", .code = "PN", .nb_values = 1, .select = select_text_dep, .preview = fil_default,
    .methods = {way({.types = one_of({TYPE_LINE, TYPE_RAY, TYPE_SEGMENT, TYPE_VECTOR}), .compute = const_L_S_Mang, .drag = move_text,
                     .identical = ident_classe_meth_const})}};
construct_class classe_angleMes{
    .type = &nombre_type, .short_name = "AngVal", .code = "MA", .nb_values = 1, .select = select_text_dep, .preview = fil_default,
    .methods = {way({.types = points3, .compute = const_L_S_Mang, .drag = move_text, .identical = ident_classe_meth_const}),
                way({.types = {TYPE_ANGLE}, .compute = const_L_S_Mang, .drag = move_text, .identical = ident_classe_meth_const})}};
construct_class classe_equation{
    .type = &equation_type, .short_name = "Eq/Co", .code = "EQ", .nb_values = 3, .select = select_equa, .preview = fil_default,
    .methods = {way({.types = point + axes, .compute = const_pt_coord, .drag = move_text, .identical = ident_pt_coord,
                     .help_texts = {&coordstr, &equastr[5]}}),
                way({.types = one_of({TYPE_LINE, TYPE_CIRCLE, TYPE_CONIC, TYPE_LOCUS}) + axes, .compute = const_equation, .drag = move_text,
                     .identical = ident_classe_meth_const, .help_texts = help(equastr)})}};
construct_class classe_calculate{
    .type = &nombre_type, .short_name = "Formula", .code = "FO", .nb_values = 1, .select = select_calculate, .preview = fil_prop,
    .methods = {way({.types = numbers, .compute = const_formule, .drag = move_text})}};
construct_class classe_calculate_2{
    .type = &nombre_type, .short_name = "Exp_num_App", .code = "FO", .nb_values = 1, .select = select_calculate_2, .preview = fil_prop,
    .methods = {way({.types = numbers + formula, .compute = const_formule, .drag = move_text, .help_texts = help(apply_exp_m_str)}),
                not_owned(graphmth)}};
construct_class classe_tabulate{
    .type = &table_type, .short_name = "Table", .nb_values = NB_VARIABLE, .select = select_table, .preview = fil_default,
    .methods = {way({.types = numbers, .drag = move_text, .help_texts = help(tabulate_str)})}};
construct_class classe_label{
    .type = &point_type, .select = select_label, .preview = fil_default,
    .methods = {way({.types = nameable})}};
construct_class classe_text{
    .type = &text_type, .short_name = "Text", .code = "TE", .nb_values = NB_VARIABLE, .select = select_text, .preview = fil_default,
    .methods = {way({.types = {TYPE_TEXT, TYPE_PROPERTY, TYPE_BUTTON}, .compute = const_text, .drag = move_text,
                     .help_texts = help(text_m_str)})}};
construct_class classe_nombre{
    .type = &nombre_type, .short_name = "Num", .code = "NO", .nb_values = 1, .select = select_number, .preview = fil_default,
    .methods = {way({.compute = const_number, .drag = move_text})}};
construct_class classe_formule{
    .type = &formule_type, .short_name = "Exp_num", .code = "EN", .nb_values = 1, .select = select_text, .preview = fil_default,
    .methods = {way({.types = formula, .compute = const_text, .drag = move_text})}};
construct_class classe_angle{
    .on_the_fly = true, .type = &angle_type, .short_name = "Angle", .code = "AN", .nb_values = 4, .select = default_select,
    .preview = fil_angle,
    .methods = {way({.types = points3, .compute = const_ang3, .drag = move_angle, .identical = identstd})}};
construct_class classe_axe{
    .on_the_fly = true, .type = &axe_type, .short_name = "Axes", .code = "AX", .nb_values = 3, .select = select_axe, .preview = fil_axe,
    .methods = {way({.types = point, .compute = const_axe1, .drag = move_axe}),
                way({.types = points3, .compute = const_axe2, .drag = move_default, .identical = identstd})}};
construct_class classe_grid{
    .on_the_fly = true, .type = &grid_type, .short_name = "Grid", .code = "GR", .nb_values = 3, .select = default_select,
    .preview = fil_default,
    .methods = {way({.types = axes, .compute = const_grid, .drag = move_axe, .identical = identstd})}};
construct_class classe_button{
    .type = &button_type, .short_name = "Button", .code = "BU", .nb_values = 1, .select = select_button, .preview = fil_button,
    .methods = {way({.types = {TYPE_BUTTON}, .compute = const_button, .drag = move_text})}};
construct_class classe_spring{
    .type = &spring_type, .short_name = "Spr", .nb_values = 2, .select = select_spring, .preview = fil_spring,
    .methods = {way({.types = one_of({TYPE_POINT, TYPE_LINE, TYPE_RAY, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_CIRCLE,
                     TYPE_ARC, TYPE_CONIC, TYPE_NUMBER}) + point, .compute = const_spring, .drag = move_default,
                     .identical = ident_spring})}};
construct_class classe_point_polyreg{
    .type = &point_type, .short_name = "PReg", .code = "PP", .nb_values = NB_VARIABLE,
    .methods = {way({.types = point, .compute = const_vertex, .drag = move_polyreg}),
                way({.types = point + point, .compute = const_pt_polyreg, .drag = move_polyreg})}};

// The tools in the order in which redefinition offers them; a code that two share means the first.
struct class_row {
    construct_class* record;
    const std::string* name;
    const char* name_us;
    const std::string* help;
    const char *page, *icon;
};
static const class_row tools[] = {
    {&classe_point, &menu_point[0], "Point", &point_lib_help, "point.html", "point"},
    {&classe_ptsur, &menu_point[1], "Point on Object", &point_on_help, "point_on.html", "point_on_object"},
    {&classe_intersection, &menu_point[2], "Intersection Point", &point_int_help, "intersection_point.html", "intersection_point"},
    {&classe_ptint, nullptr, "", nullptr, "", "inter_pt"},
    {&classe_droite, &menu_line[0], "Line", &line_help, "line.html", "line"},
    {&classe_segment, &menu_line[1], "Segment", &segment_help, "segment.html", "segment"},
    {&classe_demidroite, &menu_line[2], "Ray", &ray_help, "ray.html", "ray"},
    {&classe_vecteur, &menu_line[3], "Vector", &vector_help, "vector.html", "vector"},
    {&classe_triangle, &menu_line[4], "Triangle", &triangle_help, "triangle.html", "triangle"},
    {&classe_polygone, &menu_line[5], "Polygon", &polygon_help, "polygon.html", "polygon"},
    {&classe_polyreg, &menu_line[6], "Regular Polygon", &polygonreg_help, "regular_polygon.html", "regular_polygon"},
    {&classe_cercle, &menu_curve[0], "Circle", &circle_help, "circle.html", "circle"},
    {&classe_arc, &menu_curve[1], "Arc", &arc_help, "arc.html", "arc"},
    {&classe_conic, &menu_curve[2], "Conic", &conic_help, "conic.html", "conic"},
    {&classe_perpendiculaire, &menu_construc[0], "Perpendicular Line", &perpen_help, "perpendicular_line.html", "perpendicular_line"},
    {&classe_parallele, &menu_construc[1], "Parallel Line", &paral_help, "parallel_line.html", "parallel_line"},
    {&classe_milieu, &menu_construc[2], "Midpoint", &midp_help, "midpoint.html", "midpoint"},
    {&classe_mediatrice, &menu_construc[3], "Perpendicular Bisector", &med_help, "perp_bissector.html", "perpendicular_bisector"},
    {&classe_bissectrice, &menu_construc[4], "Angle Bisector", &biss_help, "ang_bissector.html", "angle_bisector"},
    {&classe_sum2vect, &menu_construc[5], "Vector Sum", &vsum_help, "vector_sum.html", "vector_sum"},
    {&classe_compas, &menu_construc[6], "Compass", &compas_help, "compass.html", "compass"},
    {&classe_compas3, &menu_construc[7], "Measurement Transfer", &meas_t_help, "measurement_transfer.html", "measurement_transfer"},
    {&classe_locus, &menu_construc[8], "Locus", &locus_help, "locus.html", "locus"},
    {&classe_redef, &menu_construc[9], "Redefine Object", &redef_help, "redefine_object.html", "redefine_object"},
    {&classe_translation, &menu_transform[0], "Translation", &trans_help, "translation.html", "translation"},
    {&classe_symetriquedr, &menu_transform[1], "Reflection", &reflect_help, "reflection.html", "reflection"},
    {&classe_symetrique, &menu_transform[2], "Symmetry", &symm_help, "symmetry.html", "symmetry"},
    {&classe_rotation, &menu_transform[3], "Rotation", &rotat_help, "rotation.html", "rotation"},
    {&classe_dilatation, &menu_transform[4], "Dilation", &dilat_help, "dilation.html", "dilation"},
    {&classe_inverse, &menu_transform[5], "Inverse", &inverse_help, "inverse.html", "inverse"},
    {&classe_alignement, &menu_propriete[0], "Collinear", &collin_help, "is_collinear.html", "collinear"},
    {&classe_parallelism, &menu_propriete[1], "Parallel", &parallism_help, "is_parallel.html", "parallel"},
    {&classe_perpendism, &menu_propriete[2], "Perpendicular", &perpendism_help, "is_perpendicular.html", "perpendicular"},
    {&classe_equidistant, &menu_propriete[3], "Equidistant", &equid_help, "equidistant.html", "equidistant"},
    {&classe_membership, &menu_propriete[4], "Member", &member_help, "is_member.html", "member"},
    {&classe_length, &menu_mesure[0], "Distance & Length", &dist_help, "dist_length.html", "distance_length"},
    {&classe_aire, &menu_mesure[1], "Area", &area_help, "area.html", "area"},
    {&classe_pente, &menu_mesure[2], "Slope", &slope_help, "slope.html", "slope"},
    {&classe_angleMes, &menu_mesure[3], "Angle", &measang_help, "angle.html", "angle"},
    {&classe_equation, &menu_mesure[4], "Equation & Coordinates", &equat_help, "coord_equation.html", "equation_coordinates"},
    {&classe_calculate, &menu_mesure[5], "Calculate", &calculate_help, "calculate.html", "calculate"},
    {&classe_calculate_2, &menu_mesure[7], "Expression", &calculate2_help, "applyexpression.html", "apply_a_formula"},
    {&classe_tabulate, &menu_mesure[6], "Tabulate", &tabulate_help, "table.html", "tabulate"},
    {&classe_label, &menu_texte[0], "Label", &label_help, "label.html", "label"},
    {&classe_text, &menu_texte[1], "Comments", &comment_help, "comments.html", "comments"},
    {&classe_nombre, &menu_texte[2], "Numerical Edit", &numed_help, "edit_number.html", "numerical_edit"},
    {&classe_formule, &menu_texte[4], "Apply a formula", &formule_help, "defineexpression.html", "expression"},
    {&classe_angle, &menu_texte[3], "Mark Angle", &markang_help, "mark_angle.html", "mark_angle"},
    {&classe_axe, &menu_draw[8], "New Axes", &def_axe_help, "new_axes.html", "new_axes"},
    {&classe_grid, &menu_draw[9], "Define Grid", &grid_help, "define_axes.html", "define_grid"},
    {&classe_button, &menu_buttonstr, "Hide/Show Button", &button_help, "hide_show_button.html", "hide_show_button"},
    {&classe_spring, &menu_pointeur[5], "Multiple Animation", &mul_anime_help, "mult_animation.html", ""},
    {&classe_point_polyreg, &regularpolygonvertexstr, "Regular polygon vertex", nullptr, "", ""},
};
// clang-format on

void init_constructions_methods() {
    build.Tclasse.clear();
    for (const class_row& row : tools) ajoute_construction(not_owned(*row.record));
    init_constructions_strings();
    update_settings();
}

void init_constructions_strings() {
    for (std::size_t i = 0; i < Ttype.size(); ++i) Ttype[i]->type_text = type_str[int(i)];
    intersection_type.type_text = point_type.type_text;
    button_type.type_text = button_typestr;
    for (const class_row& row : tools) {
        row.record->name = row.name ? *row.name : std::string();
        row.record->name_us = row.name_us;
        row.record->help_text = row.help ? *row.help : std::string();
        row.record->help_page = row.page;
        row.record->icon = icon_named(row.icon);
    }
}

}  // namespace tirva
