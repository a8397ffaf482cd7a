// How clicks become the constituents of lines, polygons, loci, transformations and springs.
#include "base/lists.h"
#include "base/numbers.h"
#include "base/screen.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/locus_path.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "platform/codes.h"
#include "platform/event.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "tools/ambiguity.h"
#include "tools/designation.h"
#include "tools/filters.h"
#include "tools/handlers.h"
#include "tools/images_of_objects.h"
#include "tools/matching.h"
#include "tools/placement.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr std::size_t MOST_VERTICES = 128;

dyn_array_object& constituents() {
    return build.info->constituents;
}
int type_of(const picked& p) {
    return p.obj ? p.obj->type->number : 0;
}

void choose(const picked& pick) {
    constituents().push_back(pick);
    pick.obj->flags |= FLAG_CHOSEN;
}

void fill_place(int method, std::size_t place) {
    build.default_const->methods[std::size_t(method)]->types[place] |= PARENT_FILLED;
}

void draw_into_static_layer(object* obj) {
    if (layers.staticdisplaydevice) DrawTMObjet(layers.staticdisplaydevice, obj);
}

void clear_constituents() {
    constituents().clear();
    deselect_class_constits(build.default_const);
    init_flag(FLAG_TRANSIENT);
}

std::vector<object*> points_made_on_the_way() {
    std::vector<object*> points;
    for (const picked& p : constituents())
        if (p.obj->flags & FLAG_ON_THE_FLY) points.push_back(p.obj);
    return points;
}

// Nothing can be built of the constituents.
void refuse_constituents(object** made, const std::vector<object*>& made_on_the_way) {
    *made = nullptr;
    clear_constituents();
    for (object* point : made_on_the_way) supp_select_object(point);
    if (!made_on_the_way.empty()) update_offscreen();
}

// The constituents in the order of the method's places.
void order_constituents(construct_method& method) {
    const temporary_marks marks(build.default_const);
    std::vector<std::pair<int, picked>> placed;
    for (const picked& p : constituents())
        placed.emplace_back(marque_deja_montre(method, p.obj->type->number), p);
    std::ranges::stable_sort(placed, {}, [](const auto& entry) { return entry.first; });
    for (std::size_t i = 0; i < placed.size(); ++i) constituents()[i] = placed[i].second;
}

}  // namespace

signed char select_ddr_dr_cir(short* method, object** made) {
    matching.point_dynamic_creation = constituents().empty() || sys->modifierKeyDown(MOD_OPTION);
    if (!manage_pt_creation_ambig(made)) return 0;
    *method = 0;
    const picked pick = designated();
    if (!pick.obj)  // the first point, and where the pointer is
        return !constituents().empty() && !pointer.ambiguite;
    fill_place(0, 0);
    fill_place(1, constituents().size());
    choose({pick.obj, PART_WHOLE});
    if (constituents().size() < 2) return 0;
    *method = 1;
    return 1;
}

// The two directions are points, or follow the pointer.
signed char select_axe(short* method, object** made) {
    const std::size_t count = constituents().size();
    matching.point_dynamic_creation = count != 1 || sys->modifierKeyDown(MOD_OPTION);
    if (!manage_pt_creation_ambig(made)) return 0;
    *method = 0;
    if (const picked pick = designated(); pick.obj) {
        fill_place(0, 0);
        fill_place(1, count);
        choose({pick.obj, PART_WHOLE});
        if (count < 2) return 0;
        *method = 1;
        return 1;
    }
    if (count != 1 || pointer.ambiguite) return 0;
    const valeur &first_axis = build.val_default[1], &second_axis = build.val_default[2];
    if (choice.axe_en_cours) {
        if (det_norm(first_axis, second_axis) <= EPSILON) return 0;
        choice.axe_en_cours = false;
        return 1;
    }
    if (!is_null(at(first_axis))) {
        fill_place(1, 1);
        fill_place(1, 2);
        choice.axe_en_cours = true;
    }
    return 0;
}

// Points until the first one is clicked again, or a double click.
signed char select_poly(short* method, object** made) {
    *method = 0;
    *made = nullptr;
    const std::size_t count = constituents().size();
    if (mouse.DoubleClic && count > 2) return 1;
    matching.point_dynamic_creation = build.default_const->on_the_fly;
    if (!manage_pt_creation_ambig(made)) return 0;
    const picked pick = designated();
    if (!pick.obj) return 0;
    if (count > 2 && pick.obj == constituents()[0].obj) return 1;
    if (pick.obj->flags & FLAG_CHOSEN) return 0;
    choose(pick);
    build.nb_needed_val = static_cast<unsigned short>(count + 2);  // the first vertex ends it too
    if (count + 1 > 2) constituents()[0].obj->flags &= ~FLAG_CHOSEN;
    return count + 1 == MOST_VERTICES;
}

// Centre, first vertex, and the number of sides that the preview shows at the third click. All
// vertices but the first hang on a carrier, which is the second of them.
signed char select_polyreg(short* method, object** made) {
    *method = 0;
    *made = nullptr;
    if (constituents().size() < 2) {
        matching.point_dynamic_creation = build.default_const->on_the_fly;
        if (!manage_pt_creation_ambig(made)) return 0;
        if (const picked pick = designated(); pick.obj && !(pick.obj->flags & FLAG_CHOSEN))
            choose(pick);
        return 0;
    }
    if (is_on_chosen_point(pointer.position_mouse)) return 0;
    const int sides = to_int(build.val_default[2].h), turns = to_int(build.val_default[2].v);
    if (sides < 3 || sides > int(MOST_VERTICES)) return 0;
    const dyn_array_object defining = constituents();
    dyn_array_object vertices{defining[1]};
    {
        const other_construction building(&classe_point_polyreg);
        auto vertex = [&](dyn_array_object parents, short way, int values, int place) {
            constituents() = std::move(parents);
            build.nb_needed_val = static_cast<unsigned short>(values);
            object* point = construct_object({.method = way, .compute = false, .always_new = true});
            point->math_info.nbsides(way ? sides : 0);
            point->math_info.polreg_index(place);
            const_obj(point);
            draw_into_static_layer(point);
            vertices.push_back({point});
            return point;
        };
        object* carrier = vertex(defining, 1, sides + 2, turns);
        for (int i = 1; i < sides - 1; ++i) vertex({{carrier}}, 0, 0, i);
    }
    constituents() = std::move(vertices);
    build.nb_needed_val = static_cast<unsigned short>(sides + 1);
    return 1;
}

// The object, then the point that drives it; also the other way round.
signed char select_locus(short* method, object** made) {
    if (!default_select(method, made)) return 0;
    auto runs = [](const object* point) {
        return type_of({const_cast<object*>(point)}) == TYPE_POINT && method_of(point).animate;
    };
    object *first = constituents()[0].obj, *second = constituents()[1].obj;
    const auto points = points_made_on_the_way();
    if ((runs(second) && const_liste_obj_lieu(second, first)) ||
        (runs(first) && const_liste_obj_lieu(first, second)))
        return 1;
    refuse_constituents(made, points);
    return 0;
}

// Measurement transfer: a number laid off on an object or from a point.
signed char select_compas3(short* method, object** made) {
    constexpr short ON_CIRCLE = 1, FROM_POINT = 2;
    build.nb_needed_val = 2;
    if (is_placement(method, made)) return 1;
    build.nb_needed_val = 1;
    filters.mask_object = false;
    const bool complete = default_select(method, made);
    dyn_array_object& chosen = constituents();
    if (complete && *method == FROM_POINT) {
        const picked number = type_of(chosen[0]) == TYPE_NUMBER ? chosen[0] : chosen[1];
        const picked point = type_of(chosen[0]) == TYPE_NUMBER ? chosen[1] : chosen[0];
        if (object* circle = exist_circle_go_through(point.obj)) {
            chosen = {number, {circle}, point};
            *method = ON_CIRCLE;
            return 1;
        }
        return await_placement(FROM_POINT, 0, 0);
    }
    if (!complete && chosen.size() == 1 && type_of(chosen[0]) == TYPE_POINT) {
        if (object* circle = exist_circle_go_through(chosen[0].obj)) {
            chosen.push_back({circle});
            for (const auto& way : build.default_const->methods)
                for (unsigned short& code : way->types)
                    if (code == TYPE_CIRCLE) code |= PARENT_FILLED;
        }
    }
    return complete;
}

// The place on its object where a spring holds, then a point to hang on, or a free place.
signed char select_spring(short* method, object** made) {
    *made = nullptr;
    if (type_of(designated()) == TYPE_SPRING) {  // the tool deletes
        if (pointer.ambiguite) lev_ambig();
        if (object* spring = designated().obj) {
            MaJ_UNDO();
            supp_select_object(spring);
        }
        return 0;
    }
    if (constituents().empty()) build.info_suppl_spring.reset();
    if (default_select(method, made)) return 1;
    if (constituents().empty()) return 0;
    if (build.info_suppl_spring) return !designated().obj && !pointer.ambiguite;

    object* held = constituents()[0].obj;
    tir_EventRecord press{.what = EV_PRESS, .modifiers = 0, .message = 0, .where = {}};
    const bool moves = former_liste_deplace(press, held, false, false);
    dispose_liste_deplace();
    if (!moves) {
        refuse_constituents(made, points_made_on_the_way());
        return 0;
    }
    build.info_suppl_spring.emplace();
    valeur place;
    put(place, at(pointer.position_mouse));
    if (held->type->point_on)
        held->type->point_on(held, &place, *build.info_suppl_spring, PT_FROM_POSITION);
    return 0;
}

signed char select_transform(short* method, object** made) {
    filters.mask_object = false;
    if (!default_select(method, made)) return 0;
    order_constituents(*build.default_const->methods[std::size_t(*method)]);
    object* source = constituents()[0].obj;
    if (source->type->number == TYPE_POINT) return 1;
    const auto count = build.info->count;
    const dyn_array_object others(constituents().begin() + 1, constituents().end());
    object* image = image_of_object(source, {build.default_const, *method, others});
    // An image that was there already is news only to a construction waiting for it.
    const bool new_one = build.info->count > count || !choice.stack_de_construction.empty();
    *made = new_one ? image : nullptr;
    deselect_object();
    clear_constituents();
    if (image) update_offscreen();
    return 0;
}

}  // namespace tirva
