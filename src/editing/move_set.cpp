#include "editing/move_set.h"

#include "base/lists.h"
#include "editing/drag_state.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "texts/codes.h"
#include "texts/state.h"

#include <algorithm>

namespace tirva {
namespace {

using object_list = std::vector<object*>;

bool moves(const object* obj) {
    return obj && obj->flags & FLAG_MOVING;
}
bool is_fixed(const object* obj) {
    return !obj->parents.empty() || obj->settings.sticky;
}
bool is_class(const object* obj, std::initializer_list<const construct_class*> classes) {
    return contains(classes, obj->construction);
}

// The object agrees to move and marks what it moves itself.
bool accepts(object* obj, tir_EventRecord& event) {
    if (!obj || obj->settings.sticky) return false;
    auto mover = method_of(obj).drag;
    return mover && mover(0, obj, event);
}

// A selected object takes the whole selection along. False when something pinned is in the way.
bool take_selection_along(tir_EventRecord& event, const object* grabbed) {
    const dyn_array_object selected = *build.info->selection;
    auto is_grabbed = [&](const picked& p) { return p.obj == grabbed; };
    if (selected.size() < 2 || std::none_of(selected.begin(), selected.end(), is_grabbed))
        return true;
    drag.liste_object_selected = true;
    for (const picked& p : selected) accepts(p.obj, event);
    drag.liste_object_selected = false;

    RPoint sum;
    int points = 0;
    for (object* o = build.info->first; o; o = o->next) {
        if (!moves(o)) continue;
        drag.selection_deplace.push_back(o);
        if (o->type->number == TYPE_POINT) sum = sum + at(o->values[0]), ++points;
    }
    drag.animate_charact.centre = points ? sum / points : RPoint{};
    drag.barycenter_selection_defined = true;
    auto pinned = [](const object* o) { return o->settings.sticky; };
    return std::none_of(selected.begin(), selected.end(),
                        [&](const picked& p) { return pinned(p.obj); }) &&
           std::none_of(drag.selection_deplace.begin(), drag.selection_deplace.end(), pinned);
}

// No other spring, and nothing else in the selection, moves anything.
bool moves_alone(const object* grabbed) {
    for (const object* o = build.info->first; o; o = o->next)
        if (o != grabbed && moves(o)) return false;
    return true;
}

bool follows_parents(const object* obj, const object* grabbed, bool alone) {
    if (std::none_of(obj->parents.begin(), obj->parents.end(), moves)) return false;
    // Of a table that is being filled the headers follow their texts. It keeps its values.
    if (obj == build.info->edited_table)
        return grabbed && grabbed->type->number == TYPE_TEXT && contains(obj->parents, grabbed);
    // A locus stays while only the point that drives it runs along its path.
    return obj->type->number != TYPE_LOCUS || obj->parents.front() != grabbed || !alone;
}

// The visible part of a cut line reaches to the points on it.
void take_cut_lines_along(const object* point) {
    for (object* line : point->parents)
        if (line && !moves(line) && is_type(line, TYPE_LINE, TYPE_RAY) &&
            line->settings.smartline_type)
            submit(line);
}

// Parents come before their children: one walk reaches all that depends on the marked objects.
void mark_dependants(const object* grabbed) {
    const bool alone = moves_alone(grabbed);
    for (object* o = build.info->first; o; o = o->next) {
        if (follows_parents(o, grabbed, alone) || needs_any(o, NEEDS_SHOWN, moves)) submit(o);
        if (moves(o) && is_type(o, TYPE_POINT, TYPE_INTERSECTION)) take_cut_lines_along(o);
    }
}

// Objects whose colour follows a moving number are drawn again, no more.
void mark_driven_colours() {
    for (object* o = build.info->first; o; o = o->next)
        if (needs_any(o, NEEDS_COLOURS, moves)) o->flags |= FLAG_MOVING;
}

void choose_parts_of_table(const object* grabbed) {
    const object* table = build.info->edited_table;
    const bool whole = table == grabbed || contains(drag.selection_deplace, table);
    textedit.part_of_table_to_draw = moves(table) && !whole ? TABLE_HEADERS : TABLE_ALL;
}

// The centre of turns and scalings.

void pin_centre(const object* obj) {
    drag.animate_charact.centre_pinned = true;
    drag.animate_charact.centre = at(value_of(obj));
}

bool centre_of_regular_polygon(object* obj) {
    object* carrier = carrier_of_polyreg(obj);
    if (!carrier) return false;
    object *centre = carrier->parents[0], *first = carrier->parents[1];
    if (norm1(at(value_of(centre)) - at(value_of(first))) == 0) return false;
    if (!centre->parents.empty() || !first->parents.empty()) return false;
    object_list allowed{centre, first, carrier};
    for (object* child : carrier->children)
        if (child->construction == &classe_point_polyreg) allowed.push_back(child);
    for (object* candidate : allowed) {
        if (!candidate->settings.sticky) continue;
        if (drag.animate_charact.centre_pinned) return false;
        pin_centre(candidate);
    }
    if (obj->construction == &classe_point_polyreg && !drag.animate_charact.centre_pinned)
        pin_centre(centre);
    return nothing_pinned(allowed);
}

// A side keeps its fixed end. False when both are.
bool pin_end_of_side(const object* obj) {
    if (!is_type(obj, TYPE_TRIANGLE, TYPE_POLYGON, TYPE_ARC, TYPE_CONIC) ||
        drag.grip.part >= PART_LABEL)
        return true;
    const std::size_t count = obj->parents.size();
    const std::size_t side = is_type(obj, TYPE_ARC, TYPE_CONIC) ? 0 : drag.grip.part % count;
    const object *a = obj->parents[side], *b = obj->parents[(side + 1) % count];
    if (is_fixed(a) && is_fixed(b)) return false;
    if (is_fixed(a) || is_fixed(b)) pin_centre(is_fixed(a) ? a : b);
    return true;
}

RPoint middle_of_parents(const object* obj) {
    if (obj->type->number >= TYPE_LINE && obj->type->number <= TYPE_CIRCLE)
        return at(value_of(obj->parents[0]));
    RPoint sum;
    for (const object* parent : obj->parents) sum = sum + at(value_of(parent));
    return sum / double(obj->parents.size());
}

// What a turn on the grid of allowed directions brings into line with that grid.
RPoint own_direction(object* obj) {
    const auto& v = obj->values;
    if (const object* carrier = carrier_of_polyreg(obj); carrier && is_type(obj, TYPE_POINT))
        return at(v[0]) - at(value_of(carrier->parents[0]));
    if (v.size() < 2) return {};
    if (is_type(obj, TYPE_LINE)) return at(v[1]);
    if (is_type(obj, TYPE_TRIANGLE, TYPE_POLYGON) && drag.grip.part + 1u < v.size())
        return at(v[drag.grip.part + 1]) - at(v[drag.grip.part]);
    return at(v[1]) - at(v[0]);
}

// Cosine and sine of the turn that brings a direction to its place on the grid.
RPoint turn_to_grid(RPoint direction) {
    RPoint to = direction;
    constr(to, false);
    const double lengths = norm(direction) * norm(to);
    if (!(lengths >= EPSILON)) return {1, 0};
    return {scal(direction, to) / lengths, det(direction, to) / lengths};
}

// From the first constrained step on the pointer keeps to the grid as well: its own turn is
// taken back.
void calc_correction(object* obj, const tir_EventRecord& event) {
    const RPoint pointer =
        turn_to_grid(at(figure_point(event.where)) - drag.animate_charact.centre);
    drag.correction = turned(turn_to_grid(own_direction(obj)), pointer.x, -pointer.y);
}

// Finds the centre; false when something fixed keeps the object from moving.
bool center_barycenter(object* obj, const tir_EventRecord& event) {
    animation& turn = drag.animate_charact;
    const bool selected = tool.current_pointeur != POINTER_TRANSLATE && center_is_select();
    const RPoint chosen = turn.centre;
    if (!obj || obj->parents.empty() || contains(obj->parents, nullptr) ||
        obj->type->number > TYPE_ANGLE)
        return nothing_pinned();

    const bool straight_or_round = obj->type->number >= TYPE_LINE &&
                                   obj->type->number <= TYPE_CIRCLE &&
                                   obj->method == FROM_ONE_POINT;
    const bool regular = is_class(obj, {&classe_polyreg, &classe_point_polyreg});
    const bool own_way =
        straight_or_round || regular || obj->construction == &classe_ptsur ||
        (obj->construction == &classe_compas3 && obj->method == TRANSFER_FROM_POINT) ||
        (obj->construction == &classe_angle && drag.grip.part != PART_WHOLE);
    if (event.what == EV_PRESS && !own_way &&
        std::any_of(obj->parents.begin(), obj->parents.end(),
                    [](const object* p) { return !p->parents.empty() && !p->settings.sticky; }))
        return false;

    if (straight_or_round) {
        object* centre = obj->parents.front();
        if (is_fixed(centre)) pin_centre(centre);
        if (!nothing_pinned({centre})) return false;
    } else if (regular) {
        if (!centre_of_regular_polygon(obj)) return false;
    } else if (!pin_end_of_side(obj) || !nothing_pinned(obj->parents)) {
        return false;
    }
    if (selected && turn.centre_pinned && norm1(turn.centre - chosen) > EPSILON) return false;
    if (!selected && !turn.centre_pinned) turn.centre = middle_of_parents(obj);
    if (tool.current_pointeur != POINTER_TRANSLATE) turn.centre_pinned = false;
    calc_correction(obj, event);
    return true;
}

}  // namespace

bool nothing_pinned(const object_list& allowed) {
    for (const object* o = build.info->first; o; o = o->next) {
        const bool only_shows = o->type->number == TYPE_TEXT && needs_any(o, NEEDS_SHOWN, moves) &&
                                std::none_of(o->parents.begin(), o->parents.end(), moves);
        if (moves(o) && o->settings.sticky && !only_shows && !contains(allowed, o)) return false;
    }
    return true;
}

object* carrier_of_polyreg(object* obj) {
    object* carrier = nullptr;
    if (obj->construction == &classe_polyreg && obj->parents.size() > 1)
        carrier = obj->parents[1];
    else if (obj->construction == &classe_point_polyreg)
        carrier = obj->method == POLYREG_CARRIER || obj->parents.empty() ? obj : obj->parents[0];
    const bool whole = carrier && carrier->construction == &classe_point_polyreg &&
                       carrier->parents.size() == 2 && !contains(carrier->parents, nullptr);
    return whole ? carrier : nullptr;
}

void ajoute_obj_liste_deplace(object* obj) {
    if (!build.liste_deplace) build.liste_deplace = obj;
}

bool submit(object* obj) {
    obj->flags |= FLAG_MOVING;
    ajoute_obj_liste_deplace(obj);
    return true;
}

bool center_is_select() {
    if (drag.barycenter_selection_defined) return true;
    for (const picked& p : *build.info->selection)
        if (p.obj->type->number == TYPE_POINT) {
            drag.animate_charact.centre = at(value_of(p.obj));
            return true;
        }
    return false;
}

bool former_liste_deplace(tir_EventRecord& event, object* obj, bool force, bool with_selection) {
    if (!build.info) return false;
    if (obj && is_animation_tool() &&
        is_type(obj, TYPE_TEXT, TYPE_TABLE, TYPE_EQUATION, TYPE_PROPERTY))
        return false;
    drag.barycenter_selection_defined = false;
    if (!force) drag.animate_charact.centre_pinned = false;
    if (with_selection && !take_selection_along(event, obj)) return false;
    const bool several = !drag.selection_deplace.empty();
    if (!force && !several && !accepts(obj, event)) return false;
    if (tool.current_tool == TOOL_MULTI_ANIMATION && !force) return center_barycenter(obj, event);
    if (several) ajoute_obj_liste_deplace(drag.selection_deplace.front());

    mark_dependants(obj);
    if (!several && !force && !center_barycenter(obj, event)) return false;
    choose_parts_of_table(obj);
    mark_driven_colours();
    return true;
}

void dispose_liste_deplace() {
    if (build.info) init_flag(FLAG_MOVING);
    build.liste_deplace = drag.placed_text = nullptr;
    textedit.part_of_table_to_draw = TABLE_ALL;
    drag.selection_deplace.clear();
    build.drag_en_cours = false;
}

}  // namespace tirva
