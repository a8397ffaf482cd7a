#include "editing/constructor.h"

#include "base/lists.h"
#include "base/strings.h"
#include "editing/attributes.h"
#include "editing/deletion.h"
#include "editing/identity.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/file_codes.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/types.h"
#include "figure/unit_factors.h"
#include "kinds/lines.h"
#include "measures/state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/naming.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

using codes = std::vector<unsigned short>;

bool is_property(const construct_class* c) {
    return c == &classe_alignement || c == &classe_parallelism || c == &classe_perpendism ||
           c == &classe_equidistant || c == &classe_membership;
}

// How many codes a place of a method's list takes: one, or a group's header and members.
std::size_t place_length(const codes& types, std::size_t at) {
    unsigned short code = types[at] & PARENT_TYPE;
    std::size_t members = code & PARENT_ONE_OF ? code & 0xFFF : 0;
    return std::min(1 + members, types.size() - at);
}

bool place_accepts(const codes& types, std::size_t at, int type) {
    unsigned short code = types[at] & PARENT_TYPE;
    if (!(code & PARENT_ONE_OF)) return code == type || takes_as_line(code, type);
    auto first = types.begin() + std::ptrdiff_t(at) + 1,
         last = types.begin() + std::ptrdiff_t(at + place_length(types, at));
    return std::any_of(first, last, [&](unsigned short t) { return (t & PARENT_TYPE) == type; });
}

bool may_accept(const codes& types, std::size_t at, int kind) {
    if (place_accepts(types, at, kind)) return true;
    for (int type = TYPE_SEGMENT; type <= TYPE_AXES; ++type)
        if (takes_as_line(static_cast<unsigned short>(kind), type) &&
            place_accepts(types, at, type))
            return true;
    return false;
}

std::vector<std::size_t> places_of(const codes& types) {
    std::vector<std::size_t> places;
    for (std::size_t at = 0; at < types.size(); at += place_length(types, at)) places.push_back(at);
    return places;
}

// Part of an axis: the first one, its unit point included, or the second.
unsigned axis_of(unsigned short part) {
    return part == PART_AXIS_X || part == PART_UNIT_X ? 1 : 2;
}

// What a constituent adds to the which-word: the side, vertex or axis that was designated.
unsigned part_of(const picked& chosen) {
    unsigned short part = chosen.part & ~PART_AS_LINE;
    int type = type_of(chosen.obj);
    if (type == TYPE_AXES) return axis_of(part);
    bool has_parts = is_polygon(type) || (type >= TYPE_CIRCLE && type <= TYPE_CONIC);
    return has_parts && part < PART_LABEL ? part : 0;  // a label stands for the whole object
}

// Puts each constituent into the first free place that takes its type; one that fits nowhere is
// left out and its place stays empty.
std::uint32_t place_parents(object* obj, const codes& types, const dyn_array_object& chosen) {
    const std::vector<std::size_t> places = places_of(types);
    std::vector<object*> parents(std::max(places.size(), chosen.size()));
    std::uint32_t which = 0;
    for (const picked& p : chosen)
        for (std::size_t i = 0; i < places.size(); ++i)
            if (!parents[i] && place_accepts(types, places[i], type_of(p.obj))) {
                parents[i] = p.obj;
                which |= part_of(p) << (i ? 16 : 0);
                break;
            }
    set_parents(obj, std::move(parents));
    return which;
}

// Lists of any length, and texts, keep their parents as they were chosen.
std::uint32_t keep_parents(object* obj, dyn_array_object chosen) {
    std::uint32_t which = 0;
    if (obj->construction == &classe_text && chosen.size() > 1) {
        if (type_of(chosen[0].obj) != TYPE_POINT && type_of(chosen[1].obj) == TYPE_POINT)
            std::swap(chosen[0], chosen[1]);
        if (type_of(chosen[1].obj) == TYPE_AXES) which = axis_of(chosen[1].part) << 16;
    }
    if (obj->construction == &classe_formule) chosen.clear();
    std::vector<object*> parents;
    for (const picked& p : chosen) parents.push_back(p.obj);
    set_parents(obj, std::move(parents));
    return which;
}

std::uint32_t take_parents(object* obj) {
    const auto& chosen = build.info->constituents;
    const codes& types = method_of(obj).types;
    const construct_class* c = obj->construction;
    if ((!types.empty() && types[0] == PARENT_ANY_NUMBER) || c == &classe_locus ||
        c == &classe_text || c == &classe_formule || c == &classe_tabulate)
        return keep_parents(obj, chosen);
    std::uint32_t which = place_parents(obj, types, chosen);
    // A spring may hang free, and a button is built from nothing: they do without what isn't there.
    if (c == &classe_spring || c == &classe_button)
        while (!obj->parents.empty() && !obj->parents.back())
            remove_parent(obj, obj->parents.size() - 1);
    auto round = [](const object* o) {
        return type_of(o) >= TYPE_CIRCLE && type_of(o) <= TYPE_CONIC;
    };
    if (c == &classe_ptint && which >> 16 && !(which & 0xFFFF) && obj->parents.size() > 1 &&
        round(obj->parents[0]) && round(obj->parents[1]))
        which >>= 16;
    return which;
}

object* carrying_polygon(const object* point) {
    bool on_object = point->construction == &classe_ptsur || point->construction == &classe_compas3;
    return on_object && !point->parents.empty() && is_polygon(type_of(point->parents[0]))
               ? point->parents[0]
               : nullptr;
}

bool belongs_to(const object* point, const object* polygon) {
    return carrying_polygon(point) == polygon || contains(polygon->parents, point);
}

// The one polygon that two points have in common; null when there are several.
object* common_polygon(const object* a, const object* b) {
    std::vector<object*> polygons;
    auto add = [&](object* o) {
        if (o && is_polygon(type_of(o)) && belongs_to(b, o) && !contains(polygons, o))
            polygons.push_back(o);
    };
    add(carrying_polygon(a));
    for (object* child : a->children)
        if (belongs_to(a, child)) add(child);
    return polygons.size() == 1 ? polygons[0] : nullptr;
}

// Refinements that the option key asks for: the side that carries the point, and distances along a
// polygon.
void point_sur_polygone(object* obj) {
    if (obj->parents.size() != 2 || !sys->modifierKeyDown(MOD_OPTION)) return;
    object *a = obj->parents[0], *b = obj->parents[1];
    if (type_of(a) != TYPE_POINT || !b) return;
    if (is_polygon(type_of(b))) {
        if (carrying_polygon(a) == b && pt_on_polygon_side(a) == obj->math_info.index())
            obj->math_info.side_of_point(1);
    } else if (obj->construction == &classe_length && type_of(b) == TYPE_POINT) {
        if (object* polygon = common_polygon(a, b)) add_parent(obj, polygon);
    }
}

void give_text(object* obj) {
    const construct_class* c = obj->construction;
    bool coordinates = c == &classe_equation && obj->method == OF_A_POINT;
    bool placed = c == &classe_text || c == &classe_formule || c == &classe_button || coordinates ||
                  obj->type == &nombre_type;
    if (!placed && !is_property(c) && c != &classe_tabulate) return;
    add_text_to_obj(obj);
    TErec* te = obj->text();
    if (placed && te && !obj->values.empty()) {
        obj->values[0].h = te->pos.h;
        obj->values[0].v = te->pos.v;
        // Another place than before: the first computation takes the distance from the parents.
        if (obj->values.size() > 1) obj->values[1].h = obj->values[0].h + 1;
    }
    if (c == &classe_formule && te && !calc.formule_str.empty()) te->text = calc.formule_str;
    if (coordinates) obj->math_info.format(0);
}

void give_values(object* obj) {
    unsigned short count = obj->construction->nb_values;
    obj->values.resize(count == NB_VARIABLE ? build.nb_needed_val : count);
    std::copy_n(build.val_default.begin(), std::min(obj->values.size(), build.val_default.size()),
                obj->values.begin());
    for (valeur& value : obj->values) value.infini_inexist_indetermine = 0;
    // Different places: the first computation asks for the parameter.
    if ((obj->construction == &classe_ptsur || obj->construction == &classe_equation) &&
        obj->values.size() > 1)
        obj->values[1].h = obj->values[0].h + 1;
}

// An existing object that stands for the new one, or null. An image read from a file stays an
// object of its own where it merely falls on a point that was there.
object* existing_for(object* obj) {
    object* existing = obj->final_number == 1 ? accepter(obj) : nullptr;
    if (existing && reading.en_lecture && is_a_transformation(obj->construction) &&
        !identstd(obj, existing))
        return nullptr;
    return existing;
}

// What differs by kind and not by construction.
void finish_kind(object* obj) {
    switch (type_of(obj)) {
        case TYPE_EQUATION:
            if (obj->construction != &classe_equation || obj->parents.empty() ||
                type_of(obj->parents[0]) != TYPE_POINT)
                break;
            obj->type = &nombre_type;
            obj->type_text = coord_type_str;
            break;
        case TYPE_ANGLE:
            // Its turn is taken from the figure when it is computed.
            obj->values[0].info.rayon = 0;
            obj->values[1].info.rayon = 1;
            break;
        case TYPE_LINE:
        case TYPE_RAY:
            obj->settings.smartline_length[0] = -1;
            obj->settings.smartline_length[1] = std::exchange(build.line_reach, {}).value_or(-1);
            break;
        case TYPE_VECTOR:
            if (object* end = obj->parents.size() > 1 ? obj->parents[1] : nullptr;
                end && end->flags & FLAG_ON_THE_FLY && !reading.en_lecture)
                end->settings.graph_type = 0;
            break;
        case TYPE_CONIC:
            obj->math_info.word = 1;
            break;
        default:
            break;
    }
}

// Where a math_info keeps the part chosen of a parent: 1 in index, 2 in index2, 0 nowhere.
int part_field(const construct_class* c, int position, int type) {
    if (c == &classe_milieu || c == &classe_mediatrice) return position == 0 && is_polygon(type);
    if (c == &classe_compas3) return position == 0 && type == TYPE_AXES;
    if (c == &classe_length || c == &classe_text || c == &classe_membership)
        return position == 1 && type == TYPE_AXES;
    if (!is_polygon(type) && type != TYPE_AXES) return 0;
    if (c == &classe_symetriquedr || c == &classe_perpendiculaire || c == &classe_parallele)
        return position == 1;
    return c == &classe_parallelism || c == &classe_perpendism ? position + 1 : 0;
}

// The way back from mathinfo_to_which.
void which_to_mathinfo(object* obj, std::uint32_t which) {
    if (obj->construction == &classe_ptint) obj->math_info.word = which;
    for (int i = 0; i < 2 && i < int(obj->parents.size()); ++i) {
        int part = which >> 16 * i & 0xFF;
        int field = part_field(obj->construction, i, type_of(obj->parents[std::size_t(i)]));
        if (field == 1) obj->math_info.index(part);
        if (field == 2) obj->math_info.index2(part);
    }
}

// Records that say nothing mean the program's first preferences; calculators have their own.
formula_choices choices_of_new() {
    const bool record =
        reading.en_lecture && reading.file_OS != OS_TI92 && reading.file_OS != OS_TI83;
    return std::exchange(build.made_with, {})
        .value_or(record ? formula_choices() : usual_choices());
}

// At the end of the list, not yet counted nor computed.
object* new_from_constituents(construct_class* construction, short method, short final_number) {
    object* obj = newobject();
    obj->type = construction->type;
    obj->construction = construction;
    obj->method = method;
    obj->final_number = final_number;
    if (construction == &classe_spring && !reading.en_lecture)
        obj->param = std::exchange(build.info_suppl_spring, {}).value_or(point_param());
    if (construction == &classe_calculate) {
        obj->formule_str = std::exchange(calc.formule_str, {});
        obj->exe_form = std::exchange(calc.exe_form, {});
    }
    std::uint32_t which = take_parents(obj);
    if (has_choices(obj)) obj->made_with = choices_of_new();
    if (construction == &classe_rotation)
        obj->made_with.length_unit = formula_choices().length_unit;
    set_default_settings(obj);
    if (!obj->exe_form.empty()) obj->settings.unite = calc.unite_formule;
    if (construction == &classe_locus &&
        std::any_of(obj->parents.begin(), obj->parents.end(),
                    [](object* parent) { return type_of(parent) == TYPE_LOCUS; }))
        obj->math_info.nb_pts(20);
    which_to_mathinfo(obj, which);
    if (!reading.en_lecture && !macros.execute_macro)
        point_sur_polygone(obj);
    else if (construction == &classe_length && method == LENGTH_BETWEEN && obj->parents.size() == 3)
        set_parent(obj, 2, build.info->constituents[2].obj);
    give_values(obj);
    give_text(obj);
    return obj;
}

// What a new object costs a file: lists and texts may be far larger than the object itself.
std::int64_t size_of(const object* obj) {
    const auto cells = std::int64_t(obj->parents.size() + obj->values.size());
    const std::int64_t objects = 1 + cells / 16 + (obj->text() ? 4 : 0);
    if (obj->construction == &classe_calculate_2 && !obj->parents.empty())  // compiles a copy of it
        if (const TErec* expression = obj->parents.back()->text())
            return objects * SIZE_OF_OBJECT + 5 * std::int64_t(expression->text.size());
    if (type_of(obj) != TYPE_LOCUS) return objects * SIZE_OF_OBJECT;
    // The way from its driving point was sought in the whole figure, and each drawing copies it.
    return objects * SIZE_OF_OBJECT + build.info->count / 2 + 24 * cells;
}

// Where a new spring takes the place of one that was there.
void replace_spring(object* former, object* spring) {
    update_constits_pos(spring, build.info->first, former);  // buttons may show it
    dispos_object(former);
    --build.info->count;
    init_indice();
}

}  // namespace

bool has_choices(const object* obj) {
    const construct_class* c = obj->construction;
    return c == &classe_calculate || c == &classe_calculate_2 ||
           (c == &classe_rotation && obj->parents.size() > 2 &&
            type_of(obj->parents[2]) == TYPE_NUMBER);
}

object* construct_object(const construction_options& how) {
    const auto [method, compute, always_new, final_number, created] = how;
    auto& figure = *build.info;
    if (created) *created = false;
    if (method < 0) return figure.constituents.empty() ? nullptr : figure.constituents[0].obj;
    construct_class* construction = build.default_const;
    if (!construction || std::size_t(method) >= construction->methods.size()) return nullptr;
    if (file_asks_too_much()) return nullptr;

    object* obj = new_from_constituents(construction, method, final_number);
    charge_file(size_of(obj), work_of(obj));
    if (object* existing = always_new ? nullptr : existing_for(obj)) {
        if (construction != &classe_spring) {
            dispos_object(obj);
            if (!existing->settings.visible && !reading.en_lecture)
                change_object_settings(dyn_array_object{{existing}}, ATTR_HIDE_SHOW, 0);
            return existing;
        }
        replace_spring(existing, obj);
    }

    ++figure.count;
    figure.loci += type_of(obj) == TYPE_LOCUS;
    set_index(obj, figure.count);
    obj->flags = 0;
    if (obj->type == &axe_type && !figure.axes) figure.axes = obj;
    finish_kind(obj);
    modified_for_now(&figure);
    obj->settings.visible = 1;
    obj->flags |= FLAG_ON_THE_FLY;
    if (created) *created = true;
    if (compute) const_obj(obj);
    return obj;
}

object* same_construction(short method) {
    object* obj = new_from_constituents(build.default_const, method, 1);
    object* existing = existing_for(obj);
    dispos_object(obj);
    return existing;
}

construction_frame suspend_construction(construct_class* construction,
                                        dyn_array_object constituents) {
    return {.construction = std::exchange(build.default_const, construction),
            .constituents = std::exchange(build.info->constituents, std::move(constituents)),
            .val_default = build.val_default,
            .nb_needed_val = build.nb_needed_val};
}

void resume_construction(construction_frame suspended) {
    build.default_const = suspended.construction;
    build.info->constituents = std::move(suspended.constituents);
    build.val_default = suspended.val_default;
    build.nb_needed_val = suspended.nb_needed_val;
}

bool takes_parents(const construct_method& method, const std::vector<int>& kinds) {
    const codes& types = method.types;
    if (!types.empty() && types[0] == PARENT_ANY_NUMBER)
        return !kinds.empty() &&
               std::ranges::all_of(kinds, [&](int kind) { return may_accept(types, 1, kind); });
    std::vector<std::size_t> free = places_of(types);
    for (int kind : kinds) {
        const auto place =
            std::ranges::find_if(free, [&](std::size_t at) { return may_accept(types, at, kind); });
        if (place == free.end()) return false;
        free.erase(place);
    }
    return free.empty();
}

std::uint32_t mathinfo_to_which(const object* obj, math_info info,
                                const construct_class* construction, const object* parent,
                                int position) {
    if (obj) {
        std::uint32_t which = 0;
        for (int i = 0; i < 2 && i < int(obj->parents.size()); ++i)
            which |= mathinfo_to_which(nullptr, obj->math_info, obj->construction,
                                       obj->parents[std::size_t(i)], i);
        return which;
    }
    if (construction == &classe_ptint) return info.word;
    int field = position < 2 ? part_field(construction, position, type_of(parent)) : 0;
    return field ? std::uint32_t(field == 1 ? info.index() : info.index2()) << 16 * position : 0;
}

bool keeps_part_of(const construct_class* construction, int position, int parent_type) {
    return part_field(construction, position, parent_type) != 0;
}

void deselect_class_constits(construct_class* construction) {
    for (auto& method : construction->methods)
        for (unsigned short& code : method->types) code &= PARENT_TYPE;
}

void draw_object_screen_offscreen(object* obj) {
    if (!obj) return;
    layers.offscreenhaschanged = true;
    DrawTMObjet(layers.staticdisplaydevice, obj);
    DrawTMObjet(layers.movingdisplaydevice, obj);
}

std::unique_ptr<tirva_win_info> init_Tobjet() {
    auto figure = std::make_unique<tirva_win_info>();
    build.info = figure.get();
    return figure;
}

bool construct_axe_invisible() {
    auto& figure = *build.info;
    // Builds the first object of a class, hidden and as old as the figure.
    auto hidden = [](construct_class& construction) {
        build.default_const = &construction;
        bool created;
        object* made = construct_object({.created = &created});
        if (made) {
            made->settings.visible = 0;
            made->flags &= ~FLAG_ON_THE_FLY;
        }
        return made;
    };
    figure.constituents.clear();
    const auto of_tool = std::exchange(defaults.current_settings, nullptr);  // not meant for these
    build.val_default[0] = {};
    object* origin = hidden(classe_point);
    object* axes = nullptr;
    if (origin) {
        figure.constituents.push_back({origin});
        build.val_default[1] = {screen.PixelPerCm, 0};
        build.val_default[2] = {0, -screen.PixelPerCm};
        axes = hidden(classe_axe);
    }
    defaults.current_settings = of_tool;
    build.default_const = nullptr;
    figure.constituents.clear();
    if (!axes) nettoie_val_tobjet();
    _undo_dirty(&figure);
    return axes;
}

}  // namespace tirva
