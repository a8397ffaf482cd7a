#include "kinds/buttons.h"

#include "base/palette.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/layers.h"
#include "texts/drawing.h"
#include "texts/text_view.h"

#include <algorithm>

namespace tirva {

namespace {

// Light falls from the top left on a raised button, and doesn't reach that edge of a pressed one.
// Answers what is left for the face.
TMRECT draw_frame(DisplayDevice* device, TMRECT box, TMCOLOR colour, bool pressed) {
    const TMCOLOR shadow = colour == BLANC ? BLANC : GRIS;
    FrameRectTMColorDD(device, box, colour == BLANC ? BLANC : NOIR);
    box = {box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
    FrameRectTMColorDD(device, box, pressed ? shadow : BLANC);
    box.left++, box.top++;
    if (pressed) return {box.left, box.top, box.right + 1, box.bottom + 1};
    FrameRectTMColorDD(device, box, shadow);
    return box;
}

// The text stands in the middle of the box, wrapped to its width.
void draw_text(DisplayDevice* device, object* button, int shift) {
    TErec& text = *button->text();
    object_settings& look = button->settings;
    const auto pos = text.pos;
    const TMCOLOR colour = look.Color, fill = look.FillColor;
    look.Color = look.FillColor = BLANC;  // neither frame nor ground of its own
    refreshAllNeededDatas(button);
    const int room = text.view ? text.size.height - text.view->height() : 0;
    text.pos = {pos.h + shift, pos.v + shift + std::max(0, room / 2)};
    DrawTMTexte(device, button);
    text.pos = pos;
    look.Color = colour;
    look.FillColor = fill;
}

}  // namespace

void DrawTMButton(DisplayDevice* device, object* button) {
    const TErec* text = button->text();
    if (!text) return;
    const bool pressed = button->display_flags & DISPLAY_PRESSED;
    const TMCOLOR colour = get_color_of(button);
    const auto [h, v] = text->pos;
    const auto [width, height] = text->size;

    if (device->dc) device->dc->allowsAntialiasing(false);
    const TMRECT face =
        draw_frame(device, {h - 4, v - 4, h + width + 3, v + height + 3}, colour, pressed);
    FillRectTMColorDD(device, face, pressed || colour == BLANC ? BLANC : get_fillcolor_of(button),
                      true);
    if (has_image(button))
        DrawBitmapDD(device, h + width / 2 + pressed, v + height / 2 + pressed,
                     *button->image->image, 1, true);
    if (device->dc) device->dc->allowsAntialiasing(true);
    draw_text(device, button, pressed);
}

int dist_button(object* button, TMPOINT where) {
    return dist_text(button, where);
}

}  // namespace tirva
