#include "texts/naming.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "platform/alerts.h"
#include "platform/commands.h"
#include "platform/graf_port.h"
#include "platform/state.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tirva {
namespace {

using class_list = std::initializer_list<const construct_class*>;
bool is_one_of(const object* obj, class_list classes) {
    return obj && contains(classes, obj->construction);
}

// Its coordinates, which are read behind its name or below it.
bool has_text_beside(const object* point) {
    const RPoint place = at(value_of(point));
    return std::ranges::any_of(point->children, [&](object* child) {
        const TErec* te = is_type(child, TYPE_TEXT) ? child->text() : nullptr;
        return te && std::abs(te->pos.h - place.x) < 10 && std::abs(te->pos.v - place.y) < 10;
    });
}

bool is_framed(const object* obj) {
    if (of_text_type(obj)) {
        const TMCOLOR ground = build.info ? build.info->background_color : BLANC;
        return obj->settings.opaque || get_fillcolor_of(obj) != ground ||
               get_color_of(obj) != ground;
    }
    const auto& label = obj->label_settings;
    return label && (label->opaque || label->Color != BLANC || label->FillColor != BLANC);
}

// Whether the active text shows it.
bool is_included_object(const object* obj) {
    const object* active = active_text();
    return obj && is_type(active, TYPE_TEXT) && search_insert_obj(0, obj, active->included);
}

// What the texts of a kind start with. Width 0: the frame the user chose.
struct text_start {
    unsigned short type;
    int width = 0, height = 0;
    unsigned char flags = 0, align = 0;
    int style_origin = STYLE_DEFAULT, style_platform = FRAME_STAYS;
};

constexpr text_start text_starts[] = {
    {TYPE_TEXT, 0, 0, TE_PROSE, 0, STYLE_RUNS, FRAME_STAYS},
    {TYPE_NUMBER, 100, 0, TE_KEEP_FRAME, 0, STYLE_VALUE, FRAME_FITS},
    {TYPE_PROPERTY, 1000, 20, 0, 0, STYLE_VALUE, FRAME_FITS},
    {TYPE_EQUATION, 50, 20, TE_KEEP_FRAME, 0, STYLE_VALUE, FRAME_FITS},
    {TYPE_TABLE, 0, 0, 0, 0, STYLE_DEFAULT, FRAME_STAYS},
    {TYPE_FORMULA, 0, 0, TE_KEEP_FRAME, 0, STYLE_VALUE, FRAME_FITS},
    {TYPE_BUTTON, 0, 0, TE_PROSE, 2, STYLE_RUNS, FRAME_STAYS},
    {0, 40, 0, 0, 0, STYLE_RUNS, FRAME_STAYS},  // a name label
};

int line_height(const car_info& style) {
    return style.size * 6 / 5;
}

// The two answers of a property.
void initial_state(object* obj) {
    const struct {
        const construct_class* construction;
        const std::string &yes, &no;
    } answers[] = {{&classe_alignement, align_true_str, align_false_str},
                   {&classe_parallelism, paral_true_str, paral_false_str},
                   {&classe_perpendism, perp_true_str, perp_false_str},
                   {&classe_equidistant, equi_true_str, equi_false_str},
                   {&classe_membership, member_true_str, member_false_str}};
    for (const auto& answer : answers)
        if (obj->construction == answer.construction) {
            obj->texts[0].text = answer.yes;
            obj->texts[1].text = answer.no;
        }
    for (unsigned char i : {1, 0}) {
        obj->text_shown = i;
        FormatNameRect(obj);
    }
}

}  // namespace

bool is_a_measure(const object* obj) {
    return is_one_of(
        obj, {&classe_length, &classe_aire, &classe_equation, &classe_pente, &classe_angleMes,
              &classe_calculate, &classe_calculate_2, &classe_nombre});
}

bool is_user_editable(const object* obj) {
    return (can_be_named(obj) && obj->text()) ||
           (is_one_of(obj, {&classe_equation}) && obj->method == OF_A_POINT) ||
           is_one_of(obj, {&classe_nombre, &classe_text, &classe_formule, &classe_tabulate,
                           &classe_alignement, &classe_parallelism, &classe_perpendism,
                           &classe_equidistant, &classe_membership});
}

bool object_can_use_richtext(const object* obj) {
    return obj && !is_type(obj, TYPE_NUMBER) && !is_type(obj, TYPE_TABLE) &&
           !is_type(obj, TYPE_FORMULA);
}

bool text_can_be_changed(const object* obj) {
    if (!obj || obj != active_text()) return false;
    const class_list editing = {&classe_label, &classe_text, &classe_tabulate, &classe_formule,
                                &classe_nombre};
    return contains(editing, build.default_const);
}

object* first_associated_text_to_number(const object* obj) {
    return build.info ? next_associated_text_to_number(nullptr, obj) : nullptr;
}

object* next_associated_text_to_number(const object* text, const object* obj) {
    for (object* next = text ? text->next : build.info->first; next; next = next->next)
        if (is_type(next, TYPE_TEXT) && search_insert_obj(0, obj, next->included)) return next;
    return nullptr;
}

object* text_contenu_ou_obj(object* obj) {
    object* text = is_type(obj, TYPE_NUMBER) ? first_associated_text_to_number(obj) : nullptr;
    return text ? text : obj;
}

object* OnlyNumber(object* obj) {
    if (!obj || is_type(obj, TYPE_NUMBER)) return obj;
    object* only = nullptr;
    for (const insert_object& included : obj->included)
        if (is_type(included.object, TYPE_NUMBER)) {
            if (only) return nullptr;
            only = included.object;
        }
    return only;
}

object* is_included_nb_selected(bool* several) {
    object* found = nullptr;
    if (several) *several = false;
    for (const picked& p : *build.info->selection)
        if (is_included_object(p.obj)) {
            if (found && several) *several = true;
            if (found) return nullptr;
            found = p.obj;
        }
    return found;
}

TMPOINT getDefaultTextPosition(const object* obj) {
    if (!obj) return {};
    auto cell = [&](std::size_t i) {
        return i < obj->values.size() ? at(obj->values[i]) : RPoint{};
    };
    // While an object is being built the place beside it is where the pointer is.
    const bool built = tool.current_tool == TOOL_POINTER;
    const RPoint beside = built ? cell(obj->values.size() > 1 ? 1 : 0) : at(build.val_default[1]);
    RPoint place = beside;
    switch (obj->type->number) {
        case TYPE_POINT:
            place = cell(0) + RPoint{5, has_text_beside(obj) ? -20. : -5.};
            break;
        case TYPE_SEGMENT:
        case TYPE_VECTOR:
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            place = (cell(0) + cell(1)) / 2;
            break;
        case TYPE_LINE:
        case TYPE_RAY:
            place = is_null(cell(1)) ? cell(0) : cell(0) + 50 / norm(cell(1)) * cell(1);
            break;
        case TYPE_ANGLE:
            place = cell(1);  // on its arc, whatever the last click was
            break;
        case TYPE_AXES:
        case TYPE_CONIC:
        case TYPE_GRID:
        case TYPE_LOCUS:  // their values are no places: where they were built or picked
            const TMPOINT press = figure_point(mouse.last_mouse_down_pos);
            place = {double(press.x), double(press.y)};
    }
    return {to_pixel(place.x), to_pixel(place.y)};
}

TMRECT define_text_contentrect(const object* obj) {
    const TErec& te = *obj->text();
    int edge = 0;
    if (is_framed(obj))
        edge = 3 + (of_text_type(obj) ? obj->settings.thickness : obj->label_settings->thickness);
    return {te.pos.h - edge, te.pos.v - edge, te.pos.h + te.size.width + edge,
            te.pos.v + te.size.height + edge};
}

TMRECT define_text_contentrectV2(object* obj) {
    refreshAllNeededDatas(obj);
    const TErec& te = *obj->text();
    if (!te.view || obj->settings.opaque) return define_text_contentrect(obj);
    const TMRECT letters = te.view->range(0, int(te.shown.text.size()));
    const int h = te.pos.h + TEXT_MARGIN, v = te.pos.v;
    return {h + letters.left, v + letters.top, h + letters.right + 1, v + letters.bottom + 1};
}

void add_text_to_obj(object* obj) {
    const text_start* start = text_starts;
    while (start->type && start->type != obj->type->number) ++start;
    const bool label = !start->type;
    const car_info& style =
        label ? defaults.def_sett[SETT_LABEL].style
              : search_default_object_settings(obj->type->number, obj->construction).style;
    TErec te = start->width ? tenew(textedit.text_left, textedit.text_top, start->width,
                                    start->height ? start->height : line_height(style))
                            : tenew(textedit.text_left, textedit.text_top,
                                    textedit.text_right - textedit.text_left,
                                    textedit.text_bottom - textedit.text_top);
    te.style = style;
    te.flags = start->flags;
    te.align = start->align;
    te.style_origin = start->style_origin;
    te.style_platform = start->style_platform;
    if (label || start->type == TYPE_EQUATION) te.pos = {};
    if (label) {
        te.style.color = get_color_of(obj);
        if (!obj->label_settings) obj->label_settings = newlabelsettings();
    }
    obj->text_shown = 0;
    obj->texts.assign(start->type == TYPE_PROPERTY ? 2 : 1, te);
    if (start->type == TYPE_PROPERTY) initial_state(obj);
}

label_settings newlabelsettings() {
    return {.Color = build.info ? build.info->background_color : BLANC,
            .FillColor = BLANC,
            .dot_style = defaults.predef_dotted_style[0]};
}

object* attache_text(object* measure) {
    if (!(measure->display_flags & DISPLAY_HAS_TEXT)) return measure;
    for (object* text = build.info->first; text; text = text->next)
        if (is_type(text, TYPE_TEXT) &&
            (search_insert_obj(0, measure, text->included) || contains(text->parents, measure)))
            return text;
    return measure;
}

}  // namespace tirva
