#include "texts/naming.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/utf8.h"
#include "base/vectors.h"
#include "commands/codes.h"
#include "commands/description.h"
#include "commands/state.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "files/state.h"
#include "interaction/drag.h"
#include "kinds/geometry.h"
#include "platform/graf_port.h"
#include "platform/state.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/included_numbers.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>

namespace tirva {
namespace {

constexpr std::size_t LONGEST_NAME = 500;  // bytes

using class_list = std::initializer_list<const construct_class*>;
bool is_one_of(const object* obj, class_list classes) {
    return obj && contains(classes, obj->construction);
}
object* active_text() {
    return build.info ? build.info->active_text : nullptr;
}

bool _has_only_whitespace(std::string_view text) {
    return text.find_first_not_of(" \t\n\v\f\r") == std::string_view::npos;
}

// Objects that show nothing, by the first rule that applies.
bool is_left_empty(const object* obj, const std::unordered_set<const object*>& used) {
    const TErec* te = obj->text();
    if (is_type(obj, TYPE_NUMBER) && (!te || (te->size.width == 0 && te->size.height == 0)))
        return true;
    const bool text = is_type(obj, TYPE_TEXT);
    if (text || is_type(obj, TYPE_FORMULA) || obj->construction == &classe_nombre) {
        const bool kept = text ? te && !obj->included.empty() : !obj->parents.empty();
        const bool blank = !te || te->text.empty() ||
                           (is_type(obj, TYPE_FORMULA) && _has_only_whitespace(te->text));
        if (!kept && blank && obj != active_text()) return true;
    }
    // A number whose text is gone; others may still be computed or coloured from it.
    return build.default_const != &classe_text && !reading.en_lecture &&
           is_type(obj, TYPE_NUMBER) && obj->display_flags & DISPLAY_IN_TEXT && !has_child(obj) &&
           !used.contains(obj);
}

bool delete_empty_texts() {
    std::unordered_set<const object*> used;
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        if (is_type(obj, TYPE_TEXT))
            for (const insert_object& included : obj->included) used.insert(included.object);
        for (const auto& driven : {obj->param_color, obj->param_fillcolor})
            if (driven) used.insert({driven->red, driven->green, driven->blue});
    }
    object* last = nullptr;
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (is_left_empty(obj, used)) do_supprime(last = obj);
    if (!last) return false;
    // Deletion ends the editing of the active text, which goes on here.
    const object* active = std::exchange(build.info->active_text, nullptr);
    supp_select_object(last);  // and all that are marked
    resume_active_text(active);
    return true;
}

RPoint label_centre(const TErec& te) {
    return {double(te.pos.h + te.size.width / 2), double(te.pos.v + te.size.height / 2)};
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

}  // namespace

bool of_text_type(const object* obj) {
    if (!obj) return false;
    const int type = obj->type->number;
    return (type >= TYPE_TEXT && type <= TYPE_TABLE) || type == TYPE_FORMULA || type == TYPE_BUTTON;
}

bool can_be_named(const object* obj) {
    if (!obj || classe_label.methods.empty()) return false;
    const auto& types = classe_label.methods[0]->types;
    return std::any_of(types.begin(), types.end(),
                       [&](int code) { return (code & PARENT_TYPE) == obj->type->number; });
}

bool is_a_measure(const object* obj) {
    return is_one_of(obj, {&classe_length, &classe_aire, &classe_equation, &classe_pente,
                           &classe_angleMes, &classe_calculate, &classe_nombre});
}

bool is_user_editable(const object* obj) {
    return (can_be_named(obj) && obj->text()) ||
           (is_one_of(obj, {&classe_equation}) && obj->method == 0) ||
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

void delete_empty_text_objects() {
    if (!build.info || textedit.deleting_empty) return;  // each deletion asks for it again
    textedit.deleting_empty = true;
    while (delete_empty_texts()) continue;
    textedit.deleting_empty = false;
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
        case TYPE_AXES:
        case TYPE_CONIC:
        case TYPE_GRID:
        case TYPE_LOCUS:  // their values are no places: where they were built or picked
            const TMPOINT press = figure_point(mouse.last_mouse_down_pos);
            place = {double(press.x), double(press.y)};
    }
    return {to_pixel(place.x), to_pixel(place.y)};
}

void attach_name_to_object(object* obj, bool first) {
    TErec* te = obj->text();
    const bool computed = !obj->values.empty() || is_type(obj, TYPE_LOCUS);  // those have samples
    if (!te || !computed || obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) return;
    valeur& anchor = obj->label_anchor;
    const RPoint centre = label_centre(*te);
    if (is_type(obj, TYPE_POINT)) {
        anchor = obj->values[0];
    } else {
        if (!obj->type->point_on) return;
        put(anchor, centre);
        anchor.infini_inexist_indetermine = 0;
        obj->type->point_on(obj, &anchor, obj->label_param,
                            first || !obj->label_param.kept ? PT_FROM_POSITION : PT_FROM_PARAMETER);
    }
    if (anchor.infini_inexist_indetermine & (VAL_UNDEFINED | VAL_DIRECTION) ||
        !drawable(anchor.h, anchor.v))
        return;
    // Counted in whole pixels, so that a label that was placed before stays where it stood.
    const TMPOINT pixel = {to_pixel(anchor.h), to_pixel(anchor.v)};
    TMPOINT& offset = obj->label_offset;
    if (first) {
        const RPoint away = centre - RPoint{double(pixel.x), double(pixel.y)};
        const double distance = norm(away),
                     reach = std::hypot(te->size.width / 2, te->size.height / 2) + 30;
        // One that was brought near once may be a little farther out. In a file it hangs on the
        // place nearest to it, not on the one it had, and stays where it was.
        const bool far = distance > reach + 2 && !reading.en_lecture;
        const double part = far ? reach / distance : 1;
        offset = {to_pixel(part * away.x), to_pixel(part * away.y)};
    }
    if (obj == active_text() && textedit.texteditwindow) return;
    te->pos = {pixel.x + offset.x - te->size.width / 2, pixel.y + offset.y - te->size.height / 2};
}

bool name_object_a_la_volee(char32_t c) {
    object* obj = active_text();
    if (!obj) return false;
    const bool first = !obj->text() || obj->text()->text.empty();
    if (my_iscntrl(c) && (first || c != 8)) return false;
    if (!obj->text()) {
        add_text_to_obj(obj);
        TMPOINT place = getDefaultTextPosition(obj);
        obj->text()->pos = {place.x, place.y};
    }
    TErec& te = *obj->text();
    std::string name = te.text;
    if (c == 8)
        name.resize(_mbsdec(name, name.size()));
    else
        append_character(name, c);
    if (name.size() > LONGEST_NAME) return false;
    te.text = std::move(name);
    te.style_platform = FRAME_FITS;
    FormatNameRect(obj);
    attach_name_to_object(obj, first);
    _do_dirty(build.info);
    if (windows.FrontHwnd) {
        update_offscreen();
        transfert_screens();
        update_figure_description(windows.FrontHwnd);
    }
    return true;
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

}  // namespace tirva
