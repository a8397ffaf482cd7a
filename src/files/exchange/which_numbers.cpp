#include "files/exchange/which_numbers.h"

#include "editing/intersection_sets.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "files/object_reader.h"
#include "kinds/lines.h"

#include <algorithm>
#include <numeric>

namespace tirva {

namespace {

constexpr std::uint32_t WHICH_NOT_ALONE = 0x8000;  // of a crossing: its curves have another

enum { SIDES = 1, AXES = 2, COORDINATES = 4 };
enum { INDEX = 24, INDEX2 = 16 };  // places in a math_info

// A part of a parent: the byte of the which number and the field of the math_info that hold it.
struct part_rule {
    const construct_class* construction;
    int parent, parts, byte, field;
};
// clang-format off
const part_rule part_rules[] = {
    {&classe_ptsur,           0, AXES,         0, INDEX},
    {&classe_compas3,         0, AXES,         0, INDEX},
    {&classe_milieu,          0, SIDES,        0, INDEX},
    {&classe_mediatrice,      0, SIDES,        0, INDEX},
    {&classe_symetriquedr,    1, SIDES | AXES, 1, INDEX},
    {&classe_perpendiculaire, 1, SIDES | AXES, 1, INDEX},
    {&classe_parallele,       1, SIDES | AXES, 1, INDEX},
    {&classe_parallelism,     0, SIDES | AXES, 0, INDEX},
    {&classe_parallelism,     1, SIDES | AXES, 1, INDEX2},
    {&classe_perpendism,      0, SIDES | AXES, 0, INDEX},
    {&classe_perpendism,      1, SIDES | AXES, 1, INDEX2},
    {&classe_text,            1, AXES,         0, INDEX},
    {&classe_length,          1, AXES,         1, INDEX},
    {&classe_membership,      1, AXES,         1, INDEX},
    {&classe_equation,        0, COORDINATES,  0, INDEX},
};
// clang-format on

int parts_of(int type) {
    return is_polygon(type)     ? SIDES
           : type == TYPE_AXES  ? AXES
           : type == TYPE_POINT ? COORDINATES
                                : 0;
}

bool applies(const part_rule& rule, const which_context& c) {
    return rule.construction == c.construction &&
           rule.parts & parts_of(c.parent_types[rule.parent]);
}

// Where the byte of a curve stands in the number of a crossing.
int shift_of(const which_context& c, int curve) {
    const bool first_high = c.parent_types[0] > c.parent_types[1] || is_round(c.parent_types[0]);
    return (curve == 0) == first_high ? 16 : 0;
}

// The same both ways.
int turned_solution(const which_context& c, int curve, int part) {
    const bool turned = c.calculator && is_round(c.parent_types[curve]) &&
                        c.parent_types[1 - curve] == TYPE_SEGMENT;
    return turned ? part == 0 : part;
}

std::uint32_t old_which2new_interindex(std::uint32_t which, const which_context& c) {
    std::uint32_t number = 0;
    for (int curve : {0, 1}) {
        int part = which >> 8 * curve & 127;
        if (c.parent_types[curve] == TYPE_AXES) part = std::max(part - 1, 0);
        number |= std::uint32_t(turned_solution(c, curve, part)) << shift_of(c, curve);
    }
    return number;
}

std::uint32_t which_of_crossing(std::uint32_t number, const which_context& c) {
    std::uint32_t which = 0;
    for (int curve : {0, 1}) {
        const int part = turned_solution(c, curve, number >> shift_of(c, curve) & 127);
        which |= std::uint32_t(part + (c.parent_types[curve] == TYPE_AXES)) << 8 * curve;
    }
    return which;
}

// path: the kind of what carries the driving point of a locus.
std::uint32_t which_of(math_info info, const which_context& c, int path) {
    if (c.construction == &classe_ptint) return which_of_crossing(info.word, c);
    if (c.construction == &classe_point_polyreg)
        return std::uint32_t(c.method == POLYREG_CARRIER ? info.nbsides() : 0) << 16 |
               info.polreg_index();
    if (c.construction == &classe_locus)
        return (info.lkpt() ? WHICH_LINKED : 0u) | (info.envelop() ? WHICH_ENVELOPE : 0u) |
               std::uint32_t(path - (path >= TYPE_AXES));
    if (c.construction == &classe_axe) return info.standard() == 1;
    std::uint32_t which = 0;
    for (const part_rule& rule : part_rules)
        if (applies(rule, c)) which |= std::uint32_t(info.part(rule.field, 8)) << 8 * rule.byte;
    return which;
}

}  // namespace

std::size_t initial_places(const macro_def& macro) {
    return std::accumulate(macro.nb_suppl.begin(), macro.nb_suppl.end(), macro.nb_suppl.size());
}

const macro_object* step_at(const macro_def& macro, std::size_t place) {
    const std::size_t step = place - initial_places(macro) - 1;
    return step < macro.objects.size() ? &macro.objects[step] : nullptr;
}

int usual_type(int code) {
    return code == PARENT_SIDE       ? int(TYPE_SEGMENT)
           : code == PARENT_STRAIGHT ? int(TYPE_LINE)
                                     : code;
}

int part_in_use(const object* obj) {
    const bool follows =
        obj->math_info.side_of_point() && obj->parents.size() == 2 &&
        is_polygon(type_of(obj->parents[1])) &&
        (obj->construction == &classe_parallele || obj->construction == &classe_perpendiculaire);
    return follows ? pt_on_polygon_side(obj->parents[0]) : obj->math_info.index();
}

which_context context_of(const construct_method& method, const macro_object& step,
                         bool calculator) {
    const auto type = [&](int n) { return usual_type(parent_type_macro_object(method, step, n)); };
    return {step.construction, step.method, {type(0), type(1)}, calculator};
}

math_info update_math_info(std::uint32_t which, const which_context& c, int samples) {
    math_info info;
    if (c.construction == &classe_ptint) {
        info.word = old_which2new_interindex(which, c);
    } else if (c.construction == &classe_point_polyreg) {
        info.polreg_index(which & 0xFFFF);
        if (c.method == POLYREG_CARRIER) info.nbsides(int(which >> 16));
    } else if (c.construction == &classe_locus) {
        info.lkpt(bool(which & WHICH_LINKED));
        info.envelop(bool(which & WHICH_ENVELOPE));
        info.nb_pts(std::clamp(samples, 5, 1000));
    }
    for (const part_rule& rule : part_rules)
        if (applies(rule, c)) info.part(rule.field, 8, which >> 8 * rule.byte & 127);
    return info;
}

std::uint32_t mathinfo_to_which_for_save(const object* obj, bool calculator) {
    const object* set = obj->construction == &classe_ptint ? obj->parents[0] : nullptr;
    const std::vector<object*>& parents = set ? set->parents : obj->parents;
    which_context c{obj->construction, obj->method, {}, calculator};
    for (std::size_t i = 0; i < 2 && i < parents.size(); i++)
        c.parent_types[i] = type_of(parents[i]);
    math_info info = obj->math_info;
    info.index(part_in_use(obj));
    const bool driven = !parents.empty() && !parents[0]->parents.empty();
    std::uint32_t which = which_of(info, c, driven ? type_of(parents[0]->parents[0]) : 0);
    if (!set || !is_round(c.parent_types[1])) return which;
    // The point that both curves run through tells the other crossing, but no side or axis.
    if (c.parent_types[1] != TYPE_CONIC && has_pt_commun(set) && !parts_of(c.parent_types[0]))
        which = 0;
    return other_pt_intersection(set, obj) ? which | WHICH_NOT_ALONE : which;
}

std::uint32_t mathinfo_to_which_for_save(const construct_method& method, const macro_object& step,
                                         bool calculator) {
    const macro_object* driving =
        step.parents.empty() ? nullptr : step_at(*method.definition, step.parents[0]);
    const int path = driving ? context_of(method, *driving, calculator).parent_types[0] : 0;
    return which_of(step.math_info, context_of(method, step, calculator), path);
}

}  // namespace tirva
