#include "tools/designation.h"

#include "base/palette.h"
#include "base/strings.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/device.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "platform/codes.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/active_text.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/tables.h"
#include "tools/filters.h"
#include "tools/hints.h"
#include "tools/previews.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr std::uint32_t REST_TIME = 333;  // before what a text shows is highlighted, ms

// What the user is told about the place under the pointer.
struct feedback {
    std::string hint{};
    TMCOLOR colour = NOIR;
    TMCursor* shape = nullptr;  // null: as it is
    object* pointed = nullptr;  // inside a text, once the pointer has slowed down
};

// What a scan found beside the candidates.
struct findings {
    bool two_points = false;
    bool crossing = false;  // the candidates for a crossing meet near the pointer
};

unsigned short bare(unsigned short part) {
    return part & ~PART_AS_LINE;
}
TMCursor* chosen_shape(TMCursor* pressed, TMCursor* released) {
    return mouse.mouse_is_down ? pressed : released;
}
TMCOLOR colour_of_new_points() {
    return defaults.def_sett[SETT_POINT].settings.Color;
}

// Candidates.

bool is_plain_point(const object* obj, unsigned short part) {
    return is_type(obj, TYPE_POINT) && !has_image(obj) && part <= 255;
}

bool holds_plain_point(const dyn_array_object& list) {
    return std::ranges::any_of(list, [](const picked& p) { return is_plain_point(p.obj, p.part); });
}

// So small a segment or polygon that it can hardly be hit.
bool is_tiny(const object* obj) {
    const int type = obj->type->number;
    const std::size_t count = obj->parents.size();
    if (!has_sides(type) || count == 0) return false;
    for (std::size_t i = 0; i < count; ++i)
        if (norm1(at(value_of(obj, i)) - at(value_of(obj, (i + 1) % count))) > 20) return false;
    return true;
}

// Whether an object joins the candidates. Points come before all else; texts give way to what is
// drawn later, numbers to everything but texts and tables.
bool prioritaire(const object* obj, unsigned short part, dyn_array_object& list) {
    const bool has_point = holds_plain_point(list);
    if (is_plain_point(obj, part)) {
        if (!has_point) list.clear();
        return true;
    }
    if (is_tiny(obj)) return true;
    auto holds = [&](auto... types) {
        return std::any_of(list.begin(), list.end(),
                           [=](const picked& p) { return (is_type(p.obj, types) || ...); });
    };
    if (!is_type(obj, TYPE_NUMBER)) {
        if (has_point) return false;
        if (holds(TYPE_TEXT)) list.clear();
        return true;
    }
    for (const picked& p : list) {
        if (is_plain_point(p.obj, p.part) || is_type(p.obj, TYPE_GRID)) return false;
        if (!is_type(p.obj, TYPE_TEXT) && !is_type(p.obj, TYPE_TABLE)) return true;
    }
    list.clear();
    return true;
}

// The object itself, or the one shown in it at this place when that is what the tool takes.
void add_designated(object* obj, unsigned short part, bool included, findings& found) {
    auto& lequel = pointer.lequel;
    if (!prioritaire(obj, part, lequel)) return;
    if (is_type(obj, TYPE_POINT) && !lequel.empty()) found.two_points = true;
    if (included) {
        obj = included_object_selected(obj, bare(part));
        part = PART_WHOLE;
        if (!bon_type(filters.filtre_obj, obj) || filters.select_included_object) return;
    }
    lequel.push_back({obj, part});
}

// Asks every object once whether it is under the pointer, if the tool has a use for it.
findings scan(TMPOINT where) {
    findings found;
    const bool makes_points = build.default_const == &classe_point || accepts_points();
    for (object* obj = build.info->first; obj; obj = obj->next) {
        const bool whole = !(obj->flags & FLAG_CHOSEN) && bon_type(filters.filtre_obj, obj);
        const unsigned short as_line = filters.as_bipoint_or_direction ? PART_AS_LINE : 0;
        const bool included = filters.select_included_object;
        // A text may show the name of a curve, but is none.
        const bool curve = makes_points && !is_type(obj, TYPE_TEXT);
        const bool carries = curve && bon_type_pt_sur(obj);
        const bool crosses = curve && bon_type(filters.filtre_pt_inter, obj);
        if (!(whole || carries || crosses) || !filters.selection(obj, where)) continue;
        const unsigned short part = hit.which_part;
        if (whole) add_designated(obj, part | as_line, included, found);
        if (carries && has_place_for_points(obj) && prioritaire(obj, part, pointer.lequel_pt_sur))
            pointer.lequel_pt_sur.push_back({obj, part});
        if (crosses && prioritaire(obj, part, pointer.lequel_pt_inter))
            pointer.lequel_pt_inter.push_back({obj, part});
    }
    const auto& curves = pointer.lequel_pt_inter;
    found.crossing =
        curves.size() > 1 && std::any_of(curves.begin(), curves.end(), [&](const picked& p) {
            return inter_possible_pour_calcul_curseur(p.obj, curves, where,
                                                      build.default_const == &classe_intersection);
        });
    return found;
}

// Hints and pointer shapes.

const std::string& kind_or_name(const object* obj) {
    return obj->type_text.empty() ? obj->type->type_text : obj->type_text;
}

TMCOLOR object_color(const object* obj, unsigned short part) {
    const TErec* te = obj->text();
    return te && (of_text_type(obj) || bare(part) >= PART_TEXT) ? te->style.color
                                                                : get_color_of(obj);
}

// What a point made on the object would be.
std::string which_pt_on_string(const object* obj, unsigned short part) {
    if (is_type(obj, TYPE_AXES) && (part == PART_UNIT_X || part == PART_UNIT_Y))
        return ptsurdrstr[4];
    for (const auto& method : classe_ptsur.methods)
        for (std::size_t i = 0; i < method->types.size(); ++i)
            if ((method->types[i] & PARENT_TYPE) == obj->type->number && method->help_text(i))
                return adapt_to_obj_str(*method->help_text(i), obj);
    return ptsurstring;
}

void say_ambiguous(feedback& say) {
    pointer.ambiguite = true;
    say = {.hint = ambiguitestring, .shape = mouse.cursor_empty};
}

void say_new_point(feedback& say, const std::string& hint) {
    say = {.hint = hint, .colour = colour_of_new_points(), .shape = mouse.cursor_pt_on};
}

// The kind of an object shown in a text. When the pointer slows down over it, what it depends on is
// highlighted.
std::string hint_inside_text(object* text, unsigned short part, feedback& say) {
    const insert_object* included = search_insert_obj(part - PART_TEXT, nullptr, text->included);
    if (!included || !included->object) return text->type->type_text;
    if (is_mouse_speed_less_than(1.5)) say.pointed = included->object;
    return included->object->type->type_text;
}

// The pointer over the frame and the inside of the text being edited.
void shape_on_active_text(const object* text, unsigned short part, TMPOINT where, feedback& say) {
    say.hint.clear();
    if (part != PART_TEXT) {
        say.shape = mouse.arrow;
        if (part < PART_BOTTOM_RIGHT || part > PART_BOTTOM) return;
        if (windows.texteditwindow && !has_grips(text)) return;
        say.shape = nullptr;
        return setTextResizeCursor(part);
    }
    say.shape = mouse.cursor_ibeam;
    if (!is_type(text, TYPE_TABLE)) return;
    int row = 0, column = 0;
    mouse_table_position(where, *const_cast<object*>(text)->text(), row, column);
    say.shape = column < 0                ? mouse.cursor_ecarte
                : row == 0 && column == 0 ? mouse.cursor_drag
                                          : mouse.arrow;
}

void say_one_object(TMPOINT where, feedback& say) {
    const auto [obj, whole_part] = pointer.lequel.front();
    const unsigned short part = bare(whole_part);
    const bool is_text = of_text_type(obj);
    say.colour = object_color(obj, part);
    say.hint = adapt_to_obj_str(prepare_string(filters.filtre_obj, obj), obj);
    if (say.hint.empty()) {
        say.hint = obj->type_text.empty() && is_type(obj, TYPE_TEXT) && part > PART_TEXT
                       ? hint_inside_text(obj, part, say)
                       : kind_or_name(obj);
    }
    const object* active = build.info->active_text;
    if (active && (obj == active || obj == is_included_nb_selected()) && (part > 256 || is_text))
        return shape_on_active_text(obj, part, where, say);
    if (build.default_const == &classe_text && windows.texteditwindow &&
        !is_type(obj, TYPE_PROPERTY) && (!is_type(obj, TYPE_TEXT) || part > PART_TEXT))
        say.shape = chosen_shape(mouse.cursor_finger_press, mouse.cursor_finger);
    else if (is_text && part == PART_BOTTOM_RIGHT && !mouse.mouse_is_down)
        say.shape = mouse.cursor_grow_text;
    else
        say.shape = chosen_shape(mouse.cursor_selectMD, mouse.cursor_select);
    if (!is_text && part >= PART_LABEL &&
        (!build.default_const || build.default_const == &classe_label))
        say.hint = labelstring;
}

// A click would make a point: the crossing of two curves, or one on an object. Where there are more
// of them the press asks.
void say_point_to_make(bool crossing, feedback& say) {
    const auto& carriers = pointer.lequel_pt_sur;
    if (crossing) {
        pointer.with_showing = pointer.lequel_pt_inter.size() > 2;
        (pointer.with_showing ? pointer.const_pt : pointer.create_point) = MAKES_CROSSING;
        say_new_point(say, pointer.with_showing ? interstring : ptinterstring);
    } else if (carriers.empty()) {
        say.shape = mouse.cursor_unselect;
    } else if (carriers.size() == 1) {
        pointer.create_point = MAKES_POINT_ON;
        say_new_point(say, which_pt_on_string(carriers[0].obj, carriers[0].part));
    } else if (pointer.lequel.empty()) {
        pointer.with_showing = true;
        pointer.const_pt = MAKES_POINT_ON;
        say_new_point(say, surstring);
    } else {
        say_ambiguous(say);
    }
}

void decide(const findings& found, TMPOINT where, feedback& say) {
    const auto& lequel = pointer.lequel;
    const bool too_many =
        pointer.lequel_pt_sur.size() > 1 && found.crossing && pointer.lequel_pt_inter.size() > 2;
    if (found.two_points) {
        say_ambiguous(say);
    } else if (lequel.size() == 1) {
        say_one_object(where, say);
    } else if (lequel.empty() || (!too_many && !holds_plain_point(lequel) &&
                                  (!pointer.lequel_pt_sur.empty() || found.crossing))) {
        if (!is_on_chosen_point(where))
            say_point_to_make(found.crossing, say);
        else if (lequel.empty())
            say.shape = mouse.cursor_unselect;
        else
            say_ambiguous(say);
    } else if (build.default_const == &classe_intersection && lequel.size() == 2 &&
               build.info->constituents.empty() &&
               inter_possible_pour_calcul_curseur(lequel[0].obj, lequel, where, true)) {
        pointer.create_point = MAKES_CROSSING;
        say_new_point(say, ptinterstring);
    } else {
        say_ambiguous(say);
    }
}

// Among several candidates the selected one is meant.
void prefer_selected(feedback& say) {
    if (!pointer.ambiguite || sys->modifierKeyDown(MOD_SHIFT) || !current_selection_list_active())
        return;
    for (const picked& candidate : pointer.lequel)
        for (const picked& selected : *build.info->selection) {
            const object* obj = included_object_selected(candidate.obj, bare(candidate.part));
            if (obj != included_object_selected(selected.obj, bare(selected.part))) continue;
            pointer.ambiguite = false;
            say = {.hint = kind_or_name(obj),
                   .colour = object_color(obj, selected.part),
                   .shape = chosen_shape(mouse.cursor_selectMD, mouse.cursor_select)};
            pointer.lequel.front() = selected;
            return;
        }
}

void designate(TMPOINT where, feedback& say) {
    pointer.lequel.clear();
    pointer.lequel_pt_sur.clear();
    pointer.lequel_pt_inter.clear();
    pointer.create_point = MAKES_NO_POINT;
    pointer.ambiguite = pointer.with_showing = false;
    if (!filters.selection) return;
    decide(scan(where), where, say);
    prefer_selected(say);
}

bool can_be_grabbed(object* obj, TMPOINT where) {
    if (obj->settings.sticky || build.drag_en_cours || build.liste_deplace) return false;
    if (build.default_const && !on_fly_switch_to_pointer()) return false;
    if (obj->parents.empty()) return true;
    if (windows.FrontHwnd) windows.FrontHwnd->localToGlobalDDM(where);
    tir_EventRecord press{.what = EV_PRESS, .modifiers = 0, .message = 0, .where = where};
    const bool moves = former_liste_deplace(press, obj, false, false);
    dispose_liste_deplace();
    return moves;
}

// Highlights, which are drawn anew whenever the moving layer is shown.

void highlight(bool advance) {
    hiliteSelectionRectangle();
    hiliteObjectsT(*build.info->selection, advance, true);
    object* shown = pointer.object_pointed_in_a_text;
    if (!shown || sys->getTickCount() - pointer.timer_of_object_pointed_in_a_text <= REST_TIME)
        return;
    const bool measured =
        (is_type(shown, TYPE_NUMBER) || is_type(shown, TYPE_EQUATION)) && !shown->parents.empty();
    for (object* obj : measured ? shown->parents : std::vector<object*>{shown})
        hiliteObject(obj, PART_WHOLE, advance, false);
}

bool has_highlight() {
    return view.rect_de_selection || !build.info->selection->empty() ||
           pointer.object_pointed_in_a_text;
}

void point_inside_text(object* obj) {
    if (obj == pointer.object_pointed_in_a_text) return;
    if (obj) pointer.timer_of_object_pointed_in_a_text = sys->getTickCount();
    pointer.object_pointed_in_a_text = obj;
    layers.offscreenhaschanged = true;
}

// True when it had to be moved.
bool put_pt_it_in_rect(TMPOINT& where, const TMRECT& area) {
    const TMPOINT from = where;
    where = {std::max(std::min(where.x, area.right), area.left),
             std::max(std::min(where.y, area.bottom), area.top)};
    return where.x != from.x || where.y != from.y;
}

}  // namespace

void curseur_select(TMPOINT where) {
    const DisplayDevice* device = layers.movingdisplaydevice;
    if (!device) return;
    const bool marches = hiliteAdvanceCounter() && build.info && has_highlight();
    const bool rests = where.x == pointer.position_mouse.x && where.y == pointer.position_mouse.y;
    if (rests && !marches && !pointer.change_cursor_string && !layers.offscreenhaschanged) return;

    pointer.change_cursor_string = false;  // a preview that moves by itself asks for the next pass
    feedback say;
    if (build.info && build.info->first) {
        TMPOINT place = where;
        const bool outside = put_pt_it_in_rect(place, device->portRect);
        // A line begun ends where the pointer left the view, not in a corner.
        if (!outside || mouse.mouse_is_down) pointer.position_mouse = place;
        if (build.default_const && build.default_const->preview) {
            build.default_const->preview(&pointer.position_mouse);
            // The one before has to go even where this one shows nothing.
            if (build.default_const->preview != fil_default) layers.offscreenhaschanged = true;
        }
        if (outside)
            say.shape = mouse.arrow;
        else if (sys->modifierKeyDown(MOD_COMMAND))
            say.shape = chosen_shape(mouse.cursor_grab_hand, mouse.cursor_hand);
        else
            designate(where, say);
    }
    if (!say.hint.empty() && say.shape && say.shape == mouse.cursor_finger &&
        !pointer.lequel.empty() && can_be_grabbed(pointer.lequel.front().obj, where))
        say.shape = mouse.cursor_ready_to_grab;
    if (say.shape) sys->my_setcursor(say.shape);
    create_cursor_string(say.hint, where, say.colour);
    point_inside_text(say.pointed);
    // What the pointer has left isn't highlighted again.
    if (marches || (build.info && layers.offscreenhaschanged)) highlight(marches);
    show_moving_layer();
}

bool is_on_chosen_point(TMPOINT where) {
    return build.default_const &&
           std::ranges::any_of(build.info->constituents, [&](const picked& p) {
               return is_type(p.obj, TYPE_POINT) && p.obj->flags & FLAG_CHOSEN &&
                      select_object_classe(p.obj, where) && bare(hit.which_part) < PART_LABEL;
           });
}

bool is_mouse_speed_less_than(double speed) {
    const double seconds = (mouse.mouse_toc - mouse.mouse_tic) / 1000.;
    const double distance = norm(at(mouse.last_mouse_pos) - at(mouse.fig_mouse_pos));
    return seconds > 0 && distance / seconds < screen.PixelPerCm * speed;
}

bool on_fly_switch_to_pointer() {
    const construct_class* c = build.default_const;
    const object* obj = designated().obj;
    if (!build.info || pointer.ambiguite || (c && pointer.with_showing) || is_animation_tool() ||
        c == &classe_redef || c == &classe_text || c == &classe_formule)
        return false;
    if (c == &classe_tabulate &&
        (obj ? obj->type->number == TYPE_NUMBER : !build.info->edited_table))
        return false;
    return build.info->constituents.empty() && choice.stack_de_construction.empty() &&
           (!obj || !text_can_be_changed(build.info->active_text));
}

}  // namespace tirva
