#include "editing/identity.h"

#include "base/lists.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

using pair = std::pair<object*, object*>;

bool same_way(const object* made, const object* existing) {
    return made->construction == existing->construction && made->method == existing->method &&
           made->made_with.same_units(existing->made_with);
}

// The ends of a segment, or of a polygon's side.
pair ends(const object* line, int side) {
    const auto& vertices = line->parents;
    if (vertices.empty()) return {};
    std::size_t i = std::size_t(side) % vertices.size();
    return {vertices[i], vertices[(i + 1) % vertices.size()]};
}

// The two points that a midpoint, bisector or distance stands between; it may have been made of a
// segment or side instead.
pair between(const object* obj) {
    object* first = obj->parents[0];
    if (type_of(first) == TYPE_POINT) return {first, obj->parents[1]};
    return first ? ends(first, obj->math_info.index()) : pair();
}

bool same_pair(pair a, pair b) {
    return a.first && (a == b || a == pair(b.second, b.first));
}

// Lengths that measure from one point to another.
bool is_distance(const object* obj) {
    return obj->construction == &classe_length &&
           (type_of(obj->parents[0]) == TYPE_SEGMENT ||
            (type_of(obj->parents[0]) == TYPE_POINT && type_of(obj->parents[1]) == TYPE_POINT));
}

object* polygon_measured_along(const object* distance) {
    return distance->parents.size() > 2 ? distance->parents[2] : nullptr;
}

// Keeps the oldest object that passes the test. Hidden steps of macros stand for nothing else.
struct search {
    object* made;
    int (*identical)(object*, object*);
    object* found = nullptr;

    void look(object* existing) {
        if (existing && existing != made && existing->final_number &&
            (!found || existing->index < found->index) && identical(made, existing))
            found = existing;
    }
    void look(const std::vector<object*>& list) {
        for (object* o : list) look(o);
    }
};

bool less_used(const object* a, const object* b) {
    return a->children.size() < b->children.size();
}

}  // namespace

// The same construction has the same parents, so only the children of one parent are compared: of
// the one with the fewest.
object* accepter(object* made) {
    const auto& parents = made->parents;
    search search{made, method_of(made).identical};
    if (!search.identical || !made->final_number || parents.empty() || contains(parents, nullptr))
        return nullptr;
    if (is_a_transformation(made->construction))
        for (object* parent : parents) {
            search.look(parent);
            search.look(parent->parents);
        }
    if (made->construction == &classe_milieu || made->construction == &classe_mediatrice ||
        is_distance(made)) {
        auto [a, b] = between(made);
        if (!a || !b) return nullptr;
        for (object* child : std::min(a, b, less_used)->children) {
            search.look(child);
            if (has_sides(type_of(child))) search.look(child->children);
        }
    } else if (made->construction == &classe_spring) {
        search.look(parents[0]->children);
    } else {
        search.look((*std::min_element(parents.begin(), parents.end(), less_used))->children);
    }
    return search.found;
}

int ident_classe_meth_const(object* made, object* existing) {
    return same_way(made, existing) && !made->parents.empty() && made->parents == existing->parents;
}

int identstd(object* made, object* existing) {
    return ident_classe_meth_const(made, existing) &&
           made->math_info.word == existing->math_info.word;
}

int ident_2constits_out_order(object* made, object* existing) {
    return same_way(made, existing) && same_pair({made->parents[0], made->parents[1]},
                                                 {existing->parents[0], existing->parents[1]});
}

int ident_polygon(object* made, object* existing) {
    const auto &a = made->parents, &b = existing->parents;
    if (!same_way(made, existing) || a.size() != b.size()) return 0;
    auto twice = a;
    twice.insert(twice.end(), a.begin(), a.end());
    return std::search(twice.begin(), twice.end(), b.begin(), b.end()) != twice.end();
}

int ident_trans(object* made, object* existing) {
    if (identstd(made, existing)) return 1;
    auto [from, to] = ends(made->parents[1], 0);
    return made->parents[0] == from && existing == to;
}

int ident_symdr(object* made, object* existing) {
    if (identstd(made, existing)) return 1;
    const object* mirror = made->parents[1];
    if (made->parents[0] != existing || !has_sides(type_of(mirror))) return 0;
    auto [a, b] = ends(mirror, made->math_info.index());
    return existing == a || existing == b;
}

int ident_centre(object* made, object* existing) {
    const bool similitude =
        made->construction == &classe_dilatation && made->method == DILATE_BY_POINTS;
    const object* centre = made->parents[similitude ? 2 : 1];
    return identstd(made, existing) || (made->parents[0] == centre && existing == centre);
}

int ident_pt_coord(object* made, object* existing) {
    return existing->display_flags & DISPLAY_HAS_TEXT && ident_classe_meth_const(made, existing) &&
           made->math_info.format() == existing->math_info.format();
}

int ident_paral_perp_prop(object* made, object* existing) {
    if (!same_way(made, existing)) return 0;
    const auto &a = made->parents, &b = existing->parents;
    const math_info &m = made->math_info, &e = existing->math_info;
    if (a == b) return m.word == e.word;
    return a[0] == b[1] && a[1] == b[0] &&
           (type_of(a[0]) != TYPE_AXES || m.index() == e.index2()) &&
           (type_of(a[1]) != TYPE_AXES || m.index2() == e.index());
}

int ident_spec_medi_mil(object* made, object* existing) {
    return made->construction == existing->construction &&
           same_pair(between(made), between(existing));
}

int ident_mesure_length(object* made, object* existing) {
    if (!(existing->display_flags & DISPLAY_HAS_TEXT)) return 0;
    if (ident_classe_meth_const(made, existing))
        return made->parents.size() < 2 || type_of(made->parents[1]) != TYPE_AXES ||
               made->math_info.word == existing->math_info.word;
    return existing->construction == &classe_length && is_distance(made) && is_distance(existing) &&
           same_pair(between(made), between(existing)) &&
           polygon_measured_along(made) == polygon_measured_along(existing);
}

int ident_spring(object* made, object* existing) {
    return same_way(made, existing) && made->parents[0] == existing->parents[0];
}

}  // namespace tirva
