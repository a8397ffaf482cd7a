#include "tools/included_numbers.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "kinds/const_shapes.h"
#include "kinds/geometry.h"
#include "measures/text_places.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/state.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace tirva {
namespace {

// What the texts of a kind start with. Width 0: the frame the user chose.
struct text_start {
    unsigned short type;
    int width = 0, height = 0;
    unsigned char flags = 0, align = 0;
    int style_origin = STYLE_DEFAULT, style_platform = FRAME_STAYS;
};
// clang-format off
constexpr text_start text_starts[] = {
    {TYPE_TEXT,     0,    0,  TE_EXPRESSION, 0, STYLE_RUNS,    FRAME_STAYS},
    {TYPE_NUMBER,   100,  0,  TE_KEEP_FRAME, 0, STYLE_VALUE,   FRAME_FITS},
    {TYPE_PROPERTY, 1000, 20, 0,             0, STYLE_VALUE,   FRAME_FITS},
    {TYPE_EQUATION, 50,   20, TE_KEEP_FRAME, 0, STYLE_VALUE,   FRAME_FITS},
    {TYPE_TABLE,    0,    0,  0,             0, STYLE_DEFAULT, FRAME_STAYS},
    {TYPE_FORMULA,  0,    0,  TE_KEEP_FRAME, 0, STYLE_VALUE,   FRAME_FITS},
    {TYPE_BUTTON,   0,    0,  TE_EXPRESSION, 2, STYLE_RUNS,    FRAME_STAYS},
    {0,             40,   0,  0,             0, STYLE_RUNS,    FRAME_STAYS},  // a name label
};
// clang-format on

int line_height(const car_info& style) {
    return style.size * 6 / 5;
}

// Where the distance from a point to an object ends.
RPoint foot_of(RPoint point, const picked& other) {
    const unsigned short part = other.part & ~PART_AS_LINE;
    const bool near_centre =
        is_type(other.obj, TYPE_CIRCLE) && norm1(point - at(value_of(other.obj))) < 5;
    return near_centre ? at(value_of(other.obj, 1))
                       : nearest_place(other.obj,
                                       part == PART_AXIS_X || part == PART_UNIT_X ? 1 : 2, point);
}

// The frame of the next text keeps its size.
void put_text_at(RPoint place) {
    choice.text_right += to_pixel(place.x) - choice.text_left;
    choice.text_bottom += to_pixel(place.y) - choice.text_top;
    choice.text_left = to_pixel(place.x);
    choice.text_top = to_pixel(place.y);
}

// Below the texts that begin there already.
void put_measure_at(RPoint place) {
    constexpr int line = 15, width = 50;  // pixels
    const auto in_the_way = [&](const object* obj) {
        const TErec* te = of_text_type(obj) ? obj->text() : nullptr;
        return te && obj->settings.visible && !(obj->display_flags & DISPLAY_IN_TEXT) &&
               place.x < te->pos.h + te->size.width && place.x + width > te->pos.h &&
               std::abs(te->pos.v - place.y) < line;
    };
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        if (!in_the_way(obj)) continue;
        place.y = obj->text()->pos.v + line;
        obj = build.info->first;
    }
    put_text_at(place);
}

// The mark goes into the text with the style around it.
void insert_mark(object* text, int place, const std::string& mark) {
    TErec& te = *text->text();
    regenrtfFromFileInfoStringTextIfNec(te);
    place = std::clamp(place, 0, int(te.source.text.size()));
    te.source.text.insert(std::size_t(place), mark);
    for (text_run& run : te.source.runs)
        if (run.start > 0 && run.start >= place) run.start += int(mark.size());
    te.sel_start = te.sel_end = place + int(mark.size());
    refreshHtext(text);
}

// The first mark of the number, or the one at a place, from 1. What no text shows any more stands
// by itself again.
void take_out(object* number, int place, object* text) {
    suppObjectFromText(text, place ? nullptr : number, place);
    if (!first_associated_text_to_number(number)) number->display_flags &= ~DISPLAY_IN_TEXT;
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

void enleve_object_to_button(object* obj, object* button) {
    std::erase(button->button_objects, obj);
}

// The frames overlap.
bool intersect_text(const object* a, const object* b) {
    const TErec *p = a->text(), *q = b->text();
    return p && q && p->pos.h < q->pos.h + q->size.width && q->pos.h < p->pos.h + p->size.width &&
           p->pos.v < q->pos.v + q->size.height && q->pos.v < p->pos.v + p->size.height;
}

}  // namespace

void adjust_measure_position(construct_class* construction, short method) {
    const dyn_array_object& chosen = build.info->constituents;
    const bool angle = construction == &classe_angleMes, length = construction == &classe_length;
    if (construction == &classe_aire || construction == &classe_pente || (length && method == 0) ||
        (angle && method == 1))
        return put_measure_at(at(pointer.position_mouse));
    if (angle && chosen.size() > 2)
        return put_measure_at(midpoint_3pts(chosen[0].obj, chosen[1].obj, chosen[2].obj));
    if (!length || chosen.size() < 2) return;
    picked point = chosen[0], other = chosen[1];
    if (!is_type(point.obj, TYPE_POINT)) std::swap(point, other);
    const RPoint from = at(value_of(point.obj));
    put_measure_at((from + foot_of(from, other)) / 2);
}

RPoint midpoint_3pts(const object* a, const object* vertex, const object* c) {
    const RPoint p = at(value_of(a)), b = at(value_of(vertex)), q = at(value_of(c));
    double radius = 0, lengths[2];
    if (!compute_angle_placeN(p, b, q, radius, lengths)) return b + RPoint{20, 20};
    const RPoint first = radius / lengths[0] * (p - b), second = radius / lengths[1] * (q - b);
    const RPoint middle = (first + second) / 2;
    return b + (is_null(middle) ? -perpendicular(first) : 2 * radius / norm(middle) * middle);
}

void frame_at_pointer(int width, int height) {
    put_text_at(at(pointer.position_mouse));
    choice.text_right = choice.text_left + width;
    choice.text_bottom = choice.text_top + height;
}

void add_text_to_obj(object* obj) {
    const text_start* start = text_starts;
    while (start->type && start->type != obj->type->number) ++start;
    const bool label = !start->type;
    const car_info& style =
        label ? defaults.def_sett[SETT_LABEL].style
              : search_default_object_settings(obj->type->number, obj->construction).style;
    TErec te = start->width
                   ? tenew(choice.text_left, choice.text_top, start->width,
                           start->height ? start->height : line_height(style))
                   : tenew(choice.text_left, choice.text_top, choice.text_right - choice.text_left,
                           choice.text_bottom - choice.text_top);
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

void introduce_number_in_text_window(object* number) {
    if (!textedit.texteditwindow) return;
    if (is_type(number, TYPE_NUMBER)) number->display_flags |= DISPLAY_IN_TEXT;
    sys->postMessage(textedit.texteditwindow->weak(), WM_CHAR, 7,
                     reinterpret_cast<std::intptr_t>(number));
}

bool introduce_number_in_text(object* number, object* text, bool remove) {
    if (!text->text()) return false;
    if (remove) {
        take_out(number, 0, text);
        return true;
    }
    if (number == text || !intersect_text(number, text) || shows(number, text)) return false;
    TErec& te = *text->text();
    MessageTarget* box = textedit.texteditwindow;
    if (box) {
        int selection[2] = {te.sel_start, te.sel_end};
        box->sendMessage(EM_EXGETSEL, 0, reinterpret_cast<std::intptr_t>(selection));
        te.sel_start = selection[0], te.sel_end = selection[1];
    }
    remove_selected_number(text, false);
    insert_mark(text, te.sel_start, mark_object_str(new_insert_object(number, text->included)));
    number->display_flags |= DISPLAY_IN_TEXT;
    if (box) box->sendMessage(WM_CHAR, 7, 0);
    return true;
}

void remove_selected_number(object* text, bool backspace) {
    TErec& te = *text->text();
    const int start = te.sel_start, end = te.sel_end;
    int caret = start, place = 0;
    std::vector<std::pair<object*, int>> removed;
    for (const text_reference& mark : ListOfRangesAndObjects(text)) {
        ++place;
        const bool before_caret = backspace && start == end && mark.start + mark.length == start;
        if (!before_caret && (mark.start < start || mark.start >= end)) continue;
        removed.emplace_back(mark.included->object, place);
        if (before_caret) caret = mark.start;
    }
    for (const auto& [number, at] : std::views::reverse(removed)) take_out(number, at, text);
    te.sel_start = te.sel_end = caret;
}

bool ajoute_object_to_bouton(object* obj, object* button) {
    auto& objects = button->button_objects;
    const bool known = contains(objects, obj);
    if (known)
        enleve_object_to_button(obj, button);
    else
        objects.push_back(obj);
    return !known;
}

void restitue_etat_bouton_selectione() {
    const dyn_array_object& chosen = build.info->constituents;
    if (!choice.restitue_bouton_enfonce || chosen.empty() || !is_type(chosen[0].obj, TYPE_BUTTON))
        return;
    chosen[0].obj->display_flags |= DISPLAY_PRESSED;
    for (object* obj : chosen[0].obj->button_objects) obj->settings.visible = 0;
}

}  // namespace tirva
