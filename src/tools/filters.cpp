#include "tools/filters.h"

#include "base/lists.h"
#include "conics/loci.h"
#include "editing/pointer_state.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/hit_state.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "kinds/axes.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "toolbox/palettes.h"
#include "tools/calculator.h"
#include "tools/matching.h"

#include <algorithm>

namespace tirva {
namespace {

using cursor_slot = TMCursor* MouseState::*;

void set_cursors(cursor_slot over, cursor_slot pressed, cursor_slot nothing) {
    mouse.cursor_select = mouse.*over;
    mouse.cursor_selectMD = mouse.*pressed;
    mouse.cursor_unselect = mouse.*nothing;
}

// What a construction shows over objects, pressed on them and over nothing, and its test.
struct construction_rule {
    const construct_class* construction;
    cursor_slot over, pressed, nothing;
    int (*test)(object*, TMPOINT) = select_object_classe;
};
constexpr cursor_slot FINGER = &MouseState::cursor_finger, PRESS = &MouseState::cursor_finger_press,
                      IBEAM = &MouseState::cursor_ibeam, PT_ON = &MouseState::cursor_pt_on,
                      CROSS = &MouseState::cursor_cross, PENCIL = &MouseState::cursor_pencil;
// A new point may lie where the name of another one stands.
int select_beside_names(object* obj, TMPOINT where) {
    return select_object_classe(obj, where) &&
           (!is_type(obj, TYPE_POINT) || hit.which_part < PART_LABEL);
}

// clang-format off
const construction_rule construction_rules[] = {
    {&classe_point,       FINGER, PRESS, PENCIL, select_beside_names},
    {&classe_text,        IBEAM,  IBEAM, IBEAM,  select_object_text},
    {&classe_label,       IBEAM,  IBEAM, CROSS},
    {&classe_nombre,      IBEAM,  IBEAM, IBEAM},
    {&classe_ptsur,       PT_ON,  PT_ON, PENCIL, select_object_ptsur},
    {&classe_redef,       FINGER, PRESS, CROSS,  select_object_redef},
    {&classe_compas3,     FINGER, PRESS, PENCIL, select_object_report},
    {&classe_calculate,   FINGER, PRESS, PENCIL, select_object_calculate},
    {&classe_calculate_2, FINGER, PRESS, PENCIL, select_object_calculate_2},
    {&classe_length,      FINGER, PRESS, CROSS},
    {&classe_aire,        FINGER, PRESS, CROSS},
    {&classe_pente,       FINGER, PRESS, CROSS},
    {&classe_angleMes,    FINGER, PRESS, CROSS},
    {nullptr,             FINGER, PRESS, PENCIL},  // every other one
};
// clang-format on

constexpr unsigned short geometric_types[] = {
    TYPE_POINT,  TYPE_SEGMENT, TYPE_VECTOR, TYPE_LINE,  TYPE_RAY,   TYPE_TRIANGLE, TYPE_POLYGON,
    TYPE_CIRCLE, TYPE_ARC,     TYPE_ANGLE,  TYPE_LOCUS, TYPE_CONIC, TYPE_AXES,     TYPE_GRID};

template <typename Types>
void add_types(const Types& types) {
    for (unsigned short type : types) ajoute_filtre(filters.filtre_obj, type);
}
void add_types(std::initializer_list<unsigned short> types) {
    add_types<>(types);
}

object* first_constituent() {
    return build.info && !build.info->constituents.empty() ? build.info->constituents[0].obj
                                                           : nullptr;
}

// What some constructions take beside the parents of their methods.
void add_extra_types(const construct_class* construction) {
    if (construction == &classe_point) {
        add_types({TYPE_POINT});  // a click on a point means that point, not another one on top
    } else if (construction == &classe_text && build.info &&
               is_type(build.info->active_text, TYPE_TEXT)) {
        add_types({TYPE_NUMBER, TYPE_EQUATION});
        for (unsigned short code : classe_label.methods[0]->types)
            if (!(code & PARENT_ONE_OF)) ajoute_filtre(filters.filtre_obj, code & PARENT_TYPE);
    } else if (construction == &classe_nombre) {
        add_types({TYPE_NUMBER, TYPE_EQUATION, TYPE_TEXT});
    } else if (construction == &classe_tabulate) {
        if (build.info && build.info->edited_table)
            add_types({TYPE_TABLE});
        else
            filters.filtre_obj.clear();  // the first click places the table, whatever lies there
    } else if (construction == &classe_spring && choice.spring_tool == 2) {
        filters.filtre_obj.clear();
        add_types({TYPE_SPRING});
        mouse.cursor_unselect = mouse.arrow;
    } else if (construction == &classe_button && is_type(first_constituent(), TYPE_BUTTON)) {
        add_types(geometric_types);
        add_types({TYPE_TEXT, TYPE_TABLE, TYPE_EQUATION, TYPE_PROPERTY, TYPE_NUMBER, TYPE_FORMULA});
    } else if (construction == &classe_calculate_2 && is_type(first_constituent(), TYPE_FORMULA)) {
        if (const TErec* text = first_constituent()->text())
            cherche_variables_formule_courante(text->text);
    }
}

bool makes_points_on_the_fly(const construct_class* construction) {
    for (const construct_class* c : {&classe_length, &classe_equation, &classe_label,
                                     &classe_compas3, &classe_redef, &classe_button})
        if (construction == c) return false;
    if (construction == &classe_polyreg && build.info && build.info->constituents.size() >= 2)
        return false;
    return defaults.manage_ptsur && (construction == &classe_point || accepts_points());
}

void prepare_construction(construct_class* construction) {
    defaults.current_settings =
        &search_default_object_settings(construction->type->number, construction);
    // The only axes of a figure are taken without being picked.
    if (construction == &classe_equation && build.info && number_of_type(TYPE_AXES) == 1)
        for (const auto& method : construction->methods)
            for (unsigned short& code : method->types)
                if (code == TYPE_AXES) code |= PARENT_FILLED;
    ajoute_class_to_filtre(filters.filtre_obj, *construction);
    const construction_rule* rule = construction_rules;
    while (rule->construction && rule->construction != construction) ++rule;
    set_cursors(rule->over, rule->pressed, rule->nothing);
    filters.selection = rule->test;
    add_extra_types(construction);
    if (construction == &classe_calculate && !calc.calculate_is_active) show_calculate(nullptr);
    if (makes_points_on_the_fly(construction)) {
        ajoute_class_to_filtre(filters.filtre_pt_sur, classe_ptsur);
        ajoute_class_to_filtre(filters.filtre_pt_inter, classe_intersection);
    }
    // The next click says where or how many, whatever lies there.
    if (choice.text_en_cours ||
        (construction == &classe_polyreg && build.info && build.info->constituents.size() >= 2))
        for (filtre* filter :
             {&filters.filtre_obj, &filters.filtre_pt_sur, &filters.filtre_pt_inter})
            filter->clear();
}

void prepare_tool() {
    defaults.current_settings = &defaults.current_settings_tool;
    const int kind = tool.current_tool, mask = tool.current_graph_tool;
    if (kind == TOOL_FIX) {
        add_types({TYPE_POINT});
    } else if (kind == TOOL_ATTRIBUTE && mask & (ATTR_FILL | ATTR_TEXT_COLOR)) {
        if (mask & ATTR_FILL) add_types({TYPE_ARC, TYPE_CIRCLE, TYPE_TRIANGLE, TYPE_POLYGON});
        add_types({TYPE_TEXT, TYPE_PROPERTY, TYPE_TABLE, TYPE_BUTTON});
        ajoute_class_to_filtre(filters.filtre_obj, classe_label);
    } else if (kind == TOOL_COLOR_NUMBER) {
        add_types({TYPE_NUMBER});
    } else {
        add_types(geometric_types);
    }
    if (kind != TOOL_TRACE && kind != TOOL_FIX && kind != TOOL_COLOR_NUMBER) {
        add_types(
            {TYPE_TEXT, TYPE_EQUATION, TYPE_PROPERTY, TYPE_NUMBER, TYPE_FORMULA, TYPE_BUTTON});
        if (kind != TOOL_MACRO) add_types({TYPE_TABLE});
    }
    switch (kind) {
        case TOOL_POINTER:
        case TOOL_TRACE:
        case TOOL_ANIMATION:
        case TOOL_MACRO:
        case TOOL_MULTI_ANIMATION:
        case TOOL_COLOR_NUMBER:
            filters.selection = select_object_classe;
            break;
        default:
            filters.selection = mask == ATTR_HIDE_SHOW ? select_object_hide
                                : kind == TOOL_FIX     ? select_object_sticky
                                                       : select_object_graph;
    }
    set_cursors(FINGER, PRESS, CROSS);
    if (kind == TOOL_ATTRIBUTE && mask != ATTR_HIDE_SHOW)
        mouse.cursor_select = mouse.cursor_selectMD =
            mask & ATTR_FILL ? mouse.cursor_fillcolor : mouse.cursor_brush;
}

int hit_test(object* obj, TMPOINT where) {
    if (!obj->type->distance || !obj->type->distance(obj, where)) return 0;
    // The grips of a text's frame share their codes with the numbers shown inside. They serve only
    // in the box in which the text is edited.
    if (hit.which_part > PART_TEXT && is_type(obj, TYPE_TEXT) && !has_grips(obj)) {
        const TMRECT frame = define_text_contentrect(obj);
        if (where.x <= frame.left || where.x >= frame.right || where.y <= frame.top ||
            where.y >= frame.bottom)
            hit.which_part = PART_TEXT;
    }
    return 1;
}

bool is_shown(const object* obj) {
    return obj->settings.visible && obj->final_number && !(obj->flags & FLAG_INFINITY) &&
           (!(obj->flags & FLAG_UNDEFINED) || are_folded_axes(obj));
}

// The hit test of tools that switch something on, with Option back: off, with Option and Shift on
// again only.
int select_switchable(object* obj, TMPOINT where, bool on) {
    if (obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY) || obj->display_flags & DISPLAY_IN_TEXT ||
        is_built_in(obj) || !obj->final_number)
        return 0;
    if (sys->modifierKeyDown(MOD_OPTION) && on == sys->modifierKeyDown(MOD_SHIFT)) return 0;
    if (!hit_test(obj, where)) return 0;
    if (of_text_type(obj)) hit.which_part = std::min<unsigned short>(hit.which_part, PART_TEXT);
    return 1;
}

// Whether an attribute would change something about what was hit; sets the pointer's shape.
bool attribute_applies(object* obj, int mask, const global_object_settings& now) {
    auto accept = [](TMCursor* cursor) {
        mouse.cursor_select = mouse.cursor_selectMD = cursor;
        return true;
    };
    const label_settings* label =
        obj->label_settings && hit.which_part > PART_LABEL ? &*obj->label_settings : nullptr;
    const bool text = label || of_text_type(obj);
    const dot style = label ? label->dot_style : obj->settings.dot_style;
    if (mask & ATTR_COLOR && (label ? label->Color : get_color_of(obj)) != now.settings.Color)
        return accept(mouse.cursor_brush);
    if (mask & ATTR_FILL && (label || canbefilled(obj))) return accept(mouse.cursor_fillcolor);
    if (mask & ATTR_TEXT_COLOR && text) return accept(mouse.cursor_brush);
    if (mask & ATTR_TEXT_SIZE && text) {
        accept(mouse.cursor_finger);
        mouse.cursor_selectMD = mouse.cursor_finger_press;
        return true;
    }
    if (mask & ATTR_THICKNESS &&
        (label ? label->thickness : obj->settings.thickness) != now.settings.thickness)
        return accept(mouse.cursor_brush);
    if (mask & ATTR_DOTTED && !is_type(obj, TYPE_POINT) &&
        (style.lg != now.settings.dot_style.lg || style.cycle != now.settings.dot_style.cycle))
        return accept(mouse.cursor_brush);
    return false;
}

// Whether an object's shape or mark differs from the palette's.
bool appearance_differs(const object* obj, int mask, const global_object_settings& now) {
    const object_settings& settings = obj->settings;
    switch (obj->type->number) {
        case TYPE_POINT:
        case TYPE_LOCUS:
        case TYPE_GRID:
            return mask & ATTR_POINT_SHAPE && settings.graph_type != now.point_shape;
        case TYPE_SEGMENT:
            return mask & ATTR_SEGMENT_MARK && settings.graph_type != now.segment_mark;
        case TYPE_LINE:
        case TYPE_RAY:
            return mask & (ATTR_SEGMENT_MARK | ATTR_LINE_END) &&
                   settings.smartline_type != now.line_end;
        case TYPE_AXES:
            return mask & ATTR_AXES_KIND && obj->math_info.typeunite() != now.math_info.typeunite();
        case TYPE_ANGLE:
            return mask & ATTR_ANGLE_MARK && ((settings.graph_type ^ now.angle_mark) & 15);
        default:
            return false;
    }
}

// The circle that a point was put on, or null.
object* own_circle(const object* point) {
    object* circle = nullptr;
    auto take = [&](object* obj) {
        if (is_type(obj, TYPE_CIRCLE)) circle = obj;
    };
    if (point->parents.empty()) return circle;
    if (point->construction == &classe_ptsur ||
        (point->construction == &classe_compas3 && point->method == TRANSFER_ON_CIRCLE))
        take(point->parents[0]);
    else if (point->construction == &classe_ptint)
        for (object* curve : point->parents[0]->parents)
            take(curve);  // the later one when both are
    return circle;
}

bool is_tied_to(const object* point, const object* circle) {
    if (circle->parents.size() == 2 && circle->parents[1] == point) return true;
    if (point->parents.empty()) return false;
    if (point->construction == &classe_ptint) {
        const auto& curves = point->parents[0]->parents;
        return contains(curves, circle);
    }
    return own_circle(point) == circle;
}

}  // namespace

void ajoute_filtre(filtre& list, unsigned short type, unsigned short method,
                   const std::string* message) {
    list.push_back({type, message, method});
}

void ajoute_class_to_filtre(filtre& list, const construct_class& construction) {
    for (std::size_t m = 0; m < construction.methods.size(); ++m) {
        const construct_method& method = *construction.methods[m];
        for (std::size_t i = 0; i < method.types.size(); ++i) {
            unsigned short code = method.types[i];
            if (code == PARENT_ANY_NUMBER ||
                code & (PARENT_ONE_OF | PARENT_FILLED | PARENT_RULED_OUT))
                continue;
            auto found = std::find_if(list.begin(), list.end(),
                                      [&](const filtre_type& entry) { return entry.type == code; });
            if (found != list.end())
                found->method = m;
            else
                ajoute_filtre(list, code, m, method.help_text(i));
        }
    }
}

void filtre_select(construct_class* construction) {
    delete_empty_text_objects();
    filters.mask_object = true;
    if (choice.stack_de_construction.empty()) matching.only_closest_intersection_pt = false;
    filters.filtre_obj.clear();
    filters.filtre_pt_sur.clear();
    filters.filtre_pt_inter.clear();
    if (construction)
        prepare_construction(construction);
    else
        prepare_tool();
    change_current_settings(*defaults.current_settings);
}

bool bon_type(const filtre& list, const object* obj) {
    filters.as_bipoint_or_direction = filters.select_included_object = false;
    const int type = obj->type->number;
    for (const filtre_type& entry : list) {
        if (entry.type == type) return true;
        if (takes_as_line(entry.type, type)) return filters.as_bipoint_or_direction = true;
    }
    if (type == TYPE_TEXT)
        for (const filtre_type& entry : list)
            for (const insert_object& shown : obj->included)
                if (entry.type == shown.object->type->number)
                    return filters.select_included_object = true;
    return false;
}

bool accepts_points() {
    return std::any_of(filters.filtre_obj.begin(), filters.filtre_obj.end(),
                       [](const filtre_type& entry) { return entry.type == TYPE_POINT; });
}

bool bon_type_pt_sur(object* obj) {
    return bon_type(filters.filtre_pt_sur, obj) &&
           (!is_type(obj, TYPE_LOCUS) || can_be_an_envelop(obj));
}

int select_object_classe(object* obj, TMPOINT where) {
    return is_shown(obj) ? hit_test(obj, where) : 0;
}

bool has_place_for_points(object* obj) {
    return !is_type(obj, TYPE_LOCUS) ||
           (can_be_an_envelop(obj) && !lieu_a_jour(obj).points.empty());
}

int select_object_ptsur(object* obj, TMPOINT where) {
    const int part = select_object_classe(obj, where);
    return part && has_place_for_points(obj) ? part : 0;
}

int select_object_text(object* obj, TMPOINT where) {
    object* edited = build.info ? build.info->active_text : nullptr;
    if (is_type(obj, TYPE_NUMBER) && edited && edited->text() &&
        edited->text()->flags & TE_KEEP_FRAME) {
        if (!search_insert_obj(0, obj, edited->included) && !contains(edited->parents, obj))
            return 0;
    } else if (!obj->text()) {
        return 0;
    }
    return select_object_classe(obj, where);
}

int select_object_calculate(object* obj, TMPOINT where) {
    if (!select_object_classe(obj, where)) return 0;
    obj = included_object_selected(obj, hit.which_part);
    if (!is_type(obj, TYPE_NUMBER)) return 0;
    return !calc.change_calcul ||
           (obj != calc.change_calcul && !contains(obj->parents, calc.change_calcul));
}

int select_object_calculate_2(object* obj, TMPOINT where) {
    if (!select_object_classe(obj, where)) return 0;
    obj = included_object_selected(obj, hit.which_part);
    if (!first_constituent()) return is_type(obj, TYPE_FORMULA);
    return (is_type(obj, TYPE_NUMBER) && !choice.text_en_cours) ||
           (is_type(obj, TYPE_AXES) && calc.variables_formule_courante['x' - 'a']);
}

int select_object_redef(object* obj, TMPOINT where) {
    if ((is_built_in(obj) && !choice.object_to_redefine) ||
        obj->construction == &classe_point_polyreg || is_type(obj, TYPE_INTERSECTION))
        return 0;
    return select_object_classe(obj, where);
}

int select_object_report(object* obj, TMPOINT where) {
    if (!select_object_classe(obj, where)) return 0;
    if (!is_type(obj, TYPE_POINT)) return 1;
    for (const picked& p : build.info->constituents)
        if (is_type(p.obj, TYPE_CIRCLE)) return is_tied_to(obj, p.obj);
    return sys->modifierKeyDown(MOD_OPTION) || exist_circle_go_through(obj);
}

int select_object_graph(object* obj, TMPOINT where) {
    constexpr int applied =
        ATTR_THICKNESS | ATTR_DOTTED | ATTR_COLOR | ATTR_FILL | ATTR_TEXT_COLOR | ATTR_TEXT_SIZE;
    if (!is_shown(obj) || !defaults.current_settings) return 0;
    const int mask = tool.current_graph_tool;
    if (mask & applied)
        return hit_test(obj, where) && attribute_applies(obj, mask, *defaults.current_settings);
    if (!appearance_differs(obj, mask, *defaults.current_settings) || !hit_test(obj, where))
        return 0;
    mouse.cursor_select = mouse.cursor_selectMD = mouse.cursor_brush;
    return 1;
}

int select_object_hide(object* obj, TMPOINT where) {
    return select_switchable(obj, where, obj->settings.visible);
}

int select_object_sticky(object* obj, TMPOINT where) {
    return obj->settings.visible ? select_switchable(obj, where, obj->settings.sticky) : 0;
}

object* exist_circle_go_through(object* point) {
    object* found = own_circle(point);
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (obj != found && is_type(obj, TYPE_CIRCLE) && obj->parents.size() > 1 &&
            obj->parents[1] == point) {
            if (found) return nullptr;
            found = obj;
        }
    return found;
}

}  // namespace tirva
