// Macros that are part of the program. Places count from 1: each initial object after the points
// that come along with it, then the steps.
#include "editing/identity.h"
#include "figure/codes.h"
#include "figure/macro.h"
#include "figure/registry.h"
#include "figure/types.h"
#include "tools/handlers.h"
#include "tools/matching.h"
#include "tools/previews.h"

namespace tirva {

namespace {

std::shared_ptr<construct_method> macro(std::vector<unsigned short> types, macro_def definition) {
    return std::make_shared<construct_method>(
        construct_method{.types = std::move(types),
                         .identical = identstd,
                         .definition = std::make_shared<macro_def>(std::move(definition))});
}

math_info on_axis(int axis) {
    math_info info;
    info.index(axis);
    return info;
}

math_info vertical_coordinate() {
    math_info info;
    info.format(1);
    return info;
}

math_info linked_samples(int count) {
    math_info info;
    info.lkpt(1);
    info.nb_pts(count);
    return info;
}

}  // namespace

// clang-format off
construct_class classe_compas{.on_the_fly = true, .type = &cercle_type, .code = "CO", .nb_values = 2, .select = default_select,
    .preview = fil_default, .methods = {
    macro({TYPE_POINT, TYPE_POINT, TYPE_POINT}, {.nb_suppl = {0, 0, 0}, .first_final = 2, .objects = {
        {.construction = &classe_milieu, .parents = {2, 3}, .nb_values = 1},
        {.construction = &classe_symetrique, .parents = {1, 4}, .nb_values = 1},
        {.final = true, .method = 1, .construction = &classe_cercle, .parents = {3, 5}, .nb_values = 2}}}),
    macro({TYPE_SEGMENT, TYPE_POINT}, {.nb_suppl = {2, 0}, .first_final = 2, .objects = {
        {.construction = &classe_milieu, .parents = {2, 4}, .nb_values = 1},
        {.construction = &classe_symetrique, .parents = {1, 5}, .nb_values = 1},
        {.final = true, .method = 1, .construction = &classe_cercle, .parents = {4, 6}, .nb_values = 2}}}),
    macro({TYPE_NUMBER, TYPE_POINT}, {.nb_suppl = {0, 0}, .first_final = 1, .objects = {
        {.method = 2, .construction = &classe_compas3, .parents = {2, 1}, .nb_values = 2},
        {.final = true, .method = 1, .construction = &classe_cercle, .parents = {2, 3}, .nb_values = 2}}})}};

construct_class classe_sum2vect{.on_the_fly = true, .type = &vecteur_type, .code = "S2", .nb_values = 2, .select = default_select,
    .preview = fil_default, .methods = {
    macro({TYPE_VECTOR, TYPE_VECTOR, TYPE_POINT}, {.nb_suppl = {2, 2, 0}, .first_final = 4, .objects = {
        {.construction = &classe_milieu, .parents = {7, 2}, .nb_values = 1},
        {.construction = &classe_symetrique, .parents = {1, 8}, .nb_values = 1},
        {.construction = &classe_milieu, .parents = {9, 5}, .nb_values = 1},
        {.final = true, .construction = &classe_symetrique, .parents = {4, 10}, .nb_values = 1},
        {.final = true, .construction = &classe_vecteur, .parents = {7, 11}, .nb_values = 2}}})}};

// The angle of an arc: its length through its radius.
construct_class classe_arcangle{.on_the_fly = true, .type = &point_type, .short_name = "ArcAng", .code = "AA", .name = "ArcAngle",
    .name_us = "ArcAngle", .nb_values = 1, .select = default_select, .preview = fil_default, .methods = {
    macro({TYPE_ARC}, {.nb_suppl = {3}, .first_final = 5, .objects = {
        {.construction = &classe_mediatrice, .parents = {1, 2}, .nb_values = 4},
        {.construction = &classe_mediatrice, .parents = {2, 3}, .nb_values = 4},
        {.construction = &classe_ptint, .parents = {5, 6}, .nb_values = 1},
        {.construction = &classe_length, .parents = {4}, .nb_values = 1},
        {.method = 1, .construction = &classe_length, .parents = {7, 1}, .nb_values = 1},
        {.final = true, .construction = &classe_calculate, .parents = {8, 9}, .nb_values = 1, .formule_str = "a/b"},
        {.final = true, .construction = &classe_text, .included = {10}, .nb_values = 3, .text = "$1$"}}})}};

// The angle at the second point, below 0 when the third one lies clockwise of the first: the sign is that of the
// third point's height over the side through the first.
construct_class classe_Angle_oriente{.on_the_fly = true, .type = &point_type, .name = "Angle orienté", .name_us = "Angle orienté",
    .nb_values = NB_VARIABLE, .select = select_macro, .preview = fil_prop, .methods = {
    macro({TYPE_POINT, TYPE_POINT, TYPE_POINT}, {.nb_suppl = {0, 0, 0}, .first_final = 7, .objects = {
        {.construction = &classe_vecteur, .parents = {2, 1}, .nb_values = 2},
        {.construction = &classe_perpendiculaire, .parents = {2, 4}, .nb_values = 4},
        {.method = 1, .construction = &classe_cercle, .parents = {2, 1}, .nb_values = 2},
        {.construction = &classe_ptint, .math_info = {.word = 0x10000}, .parents = {5, 6}, .nb_values = 1},
        {.method = 1, .construction = &classe_axe, .parents = {2, 1, 7}, .nb_values = 3},
        {.construction = &classe_equation, .math_info = vertical_coordinate(), .parents = {3, 8}, .nb_values = 3},
        {.construction = &classe_angleMes, .parents = {1, 2, 3}, .nb_values = 1},
        {.final = true, .construction = &classe_calculate, .parents = {10, 9}, .nb_values = 1, .formule_str = "a*sign(b)"},
        {.final = true, .construction = &classe_text, .included = {11}, .nb_values = 3, .text = "$1$"}}})}};

construct_class classe_Ratio{.on_the_fly = true, .type = &point_type, .short_name = ".ratio", .name = "Ratio", .name_us = "Ratio",
    .nb_values = NB_VARIABLE, .select = select_macro, .preview = fil_prop, .methods = {
    macro({PARENT_SIDE, PARENT_SIDE}, {.nb_suppl = {2, 2}, .first_final = 2, .objects = {
        {.method = 1, .construction = &classe_length, .parents = {1, 2}, .nb_values = 1},
        {.method = 1, .construction = &classe_length, .parents = {4, 5}, .nb_values = 1},
        {.final = true, .construction = &classe_calculate, .parents = {7, 8}, .nb_values = 1, .formule_str = "a / b"},
        {.final = true, .construction = &classe_text, .included = {9}, .nb_values = 3, .text = "$1$"}}})}};

// The point (x, f(x)) while x runs along the first axis.
construct_method graphmth{.types = {TYPE_AXES, TYPE_FORMULA}, .identical = identstd,
    .definition = std::make_shared<macro_def>(macro_def{.nb_suppl = {0, 0}, .first_final = 7, .objects = {
    {.construction = &classe_ptsur, .math_info = on_axis(1), .parents = {1}, .nb_values = 2},
    {.construction = &classe_equation, .parents = {3, 1}, .nb_values = 3},
    {.construction = &classe_calculate_2, .parents = {4, 2}, .nb_values = 1},
    {.construction = &classe_compas3, .math_info = on_axis(2), .parents = {1, 5}, .nb_values = 1},
    {.construction = &classe_parallele, .math_info = on_axis(2), .parents = {3, 1}, .nb_values = 4},
    {.construction = &classe_parallele, .math_info = on_axis(1), .parents = {6, 1}, .nb_values = 4},
    {.construction = &classe_ptint, .parents = {7, 8}, .nb_values = 1},
    {.final = true, .construction = &classe_locus, .math_info = linked_samples(50), .parents = {3, 9}, .nb_values = 50}}})};
// clang-format on

construct_class* const predefmacro[5] = {&classe_compas, &classe_sum2vect, &classe_arcangle,
                                         &classe_Angle_oriente, &classe_Ratio};

}  // namespace tirva
