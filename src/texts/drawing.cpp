#include "texts/drawing.h"

#include "base/palette.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/hit_state.h"
#include "figure/labels.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "platform/graf_port.h"
#include "platform/state.h"
#include "rendering/devices.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <cstdlib>

namespace tirva {
namespace {

constexpr int HANDLE = 8;  // reach of a frame handle, pixels

struct text_ground {  // frame and ground of a text
    TMCOLOR color, fill;
    bool opaque;
    unsigned char thickness;
    dot style;
};

text_ground ground_of(const object* obj) {
    if (of_text_type(obj))
        return {get_color_of(obj), get_fillcolor_of(obj),
                obj->settings.opaque || obj->param_fillcolor, obj->settings.thickness,
                obj->settings.dot_style};
    if (const auto& label = obj->label_settings)
        return {label->Color, label->FillColor, bool(label->opaque), label->thickness,
                label->dot_style};
    return {BLANC, BLANC, false, 0, defaults.predef_dotted_style[0]};
}

void draw_text(DisplayDevice* device, object* obj) {
    const tirva_win_info* figure = build.info;
    if (!figure || layers.no_textout || !obj->text() || obj->text()->text.empty()) return;
    const bool active = obj == figure->active_text;
    if (obj->display_flags & DISPLAY_IN_TEXT && obj->type->number == TYPE_NUMBER) return;
    if (active && windows.texteditwindow) return;
    refreshAllNeededDatas(obj);
    const TMRECT area = define_text_contentrect(obj);
    const auto fill = [&](TMCOLOR color) {
        FillRectxyTMColorDD(device, area.left - 1, area.top - 1, area.right, area.bottom, color,
                            true);
    };
    if (obj->flags & FLAG_ERASE) return fill(BLANC);
    if (!active) {
        const text_ground ground = ground_of(obj);
        if (ground.opaque) fill(ground.fill);
        if (ground.color != figure->background_color)
            dess_rect(device, area.left - 1, area.top - 1, area.right, area.bottom, ground.color,
                      ground.thickness, ground.style);
    }
    DrawRichText(device, obj);
}

// The handle of a frame that a place near it is on, or 0.
unsigned short handle_at(const TMRECT& frame, TMPOINT p) {
    if (p.x <= frame.left - HANDLE || p.x >= frame.right + HANDLE || p.y <= frame.top - HANDLE ||
        p.y >= frame.bottom + HANDLE)
        return 0;
    const bool left = p.x < frame.left;
    const bool right = p.x > frame.right;
    const bool middle = std::abs(p.x - (frame.left + frame.right) / 2) <= 4;
    if (p.y < frame.top)
        return left ? PART_TOP_LEFT : right ? PART_TOP_RIGHT : middle ? PART_TOP : 0;
    if (p.y > frame.bottom)
        return left ? PART_BOTTOM_LEFT : right ? PART_BOTTOM_RIGHT : middle ? PART_BOTTOM : 0;
    if (std::abs(p.y - (frame.top + frame.bottom) / 2) > 4) return 0;
    return left ? PART_LEFT : right ? PART_RIGHT : 0;
}

// Whether a place, counted from the text's corner, is on an object shown inside the text.
bool pt_in_include_obj_box(const object* text, const insert_object& included, TMPOINT where) {
    const TErec& te = *text->text();
    const int x = where.x - te.pos.h, y = where.y - te.pos.v;
    auto inside = [&](TMPOINT from, TMPOINT to) {
        const int right = to.x == BOX_EDGE ? te.size.width : to.x,
                  bottom = to.y == BOX_EDGE ? te.size.height : to.y;
        return from.x < right && from.y < bottom && x >= from.x && x <= right && y >= from.y &&
               y <= bottom;
    };
    const TMPOINT* box = included.inc_obj_box;
    return inside(box[0], box[1]) || inside(box[3], box[2]);
}

}  // namespace

void DrawTMTexte(DisplayDevice* device, object* obj) {
    draw_text(device, obj);
}

void DrawTMLabel(DisplayDevice* device, object* obj) {
    if (!of_text_type(obj)) draw_text(device, obj);
}

bool has_frame_or_ground(const object* obj) {
    const text_ground ground = ground_of(obj);
    return obj->text() && (ground.opaque || ground.color != build.info->background_color);
}

int dist_text(object* obj, TMPOINT where) {
    hit.which_part = 0;
    if (!obj->text() || (obj->display_flags & DISPLAY_IN_TEXT && obj->type->number != TYPE_TEXT))
        return 0;
    const TMRECT frame = define_text_contentrect(obj);
    hit.which_part = handle_at(frame, where);
    if (hit.which_part) return 1;
    if (where.x <= frame.left || where.x >= frame.right || where.y <= frame.top ||
        where.y >= frame.bottom)
        return 0;
    hit.which_part = PART_TEXT;
    for (const insert_object& included : obj->included)
        if (pt_in_include_obj_box(obj, included, where)) {
            hit.which_part = PART_TEXT + included.number;
            break;
        }
    return 1;
}

int dist_name(object* obj, TMPOINT where) {
    if (!obj->text() || of_text_type(obj) || !dist_text(obj, where)) return 0;
    // The frame of a short name reaches far beyond its letters: there it takes no clicks.
    constexpr int near = 5;  // pixels
    const TMRECT letters = define_text_contentrectV2(obj);
    if (where.x > letters.left - near && where.x < letters.right + near &&
        where.y > letters.top - near && where.y < letters.bottom + near)
        return 1;
    return hit.which_part = 0;
}

void DrawRichText(DisplayDevice* device, object* obj) {
    refreshAllNeededDatas(obj);
    auto* text = obj->text();
    if (!device->dc || !text || !text->view) return;
    auto [x, y] = device_point(device, text->pos.h + TEXT_MARGIN, text->pos.v);
    device->dc->drawText(*text->view, x, y, device->ratio);
    layers.offscreenhaschanged = true;
}

std::string build_object_name(object* obj) {
    std::string built;
    if (!obj->text()) return built;
    std::string_view rest = obj->text()->text;
    while (!rest.empty()) {
        int length = 0;
        if (auto* mark = is_insert_object(rest, obj->included, length)) {
            if (auto* name = mark->object ? mark->object->text() : nullptr) built += name->text;
        } else {
            length = my_mbclen(rest);
            built += rest.substr(0, length);
        }
        rest.remove_prefix(length);
    }
    return built;
}

}  // namespace tirva
