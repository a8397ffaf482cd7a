#include "texts/active_text.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <algorithm>

namespace tirva {
void set_active_text(object* obj) {
    build.info->active_text = obj;
}

text_box kind_of_box(const object* obj) {
    const construct_class* c = obj->construction;
    if (!obj->text()) return BOX_NONE;
    if (c == &classe_nombre || (c == &classe_equation && obj->method == OF_A_POINT))
        return BOX_NUMBER;
    if (c == &classe_formule) return BOX_FORMULA;
    return object_can_use_richtext(obj) && !is_type(obj, TYPE_EQUATION) ? BOX_RICH : BOX_NONE;
}

bool has_grips(const object* obj) {
    return windows.texteditwindow && obj == build.info->active_text &&
           (is_type(obj, TYPE_TEXT) || is_type(obj, TYPE_BUTTON)) && wrap_width(obj);
}

TMCOLOR ground_of_text(const object* obj) {
    if (of_text_type(obj) &&
        (obj->settings.opaque || obj->param_fillcolor || is_type(obj, TYPE_BUTTON, TYPE_TABLE)))
        return get_fillcolor_of(obj);
    const auto& label = obj->label_settings;
    return !of_text_type(obj) && label && label->opaque ? label->FillColor
                                                        : build.info->background_color;
}

void fill_text(object* obj, TMCOLOR fill) {
    if (!of_text_type(obj)) {
        obj->label_settings->FillColor = fill;
        obj->label_settings->opaque = fill != BLANC;
        return;
    }
    set_fillcolor_of(obj, fill);
    if (!is_type(obj, TYPE_BUTTON, TYPE_TABLE)) obj->settings.opaque = fill != BLANC;
}

int FormatNameRect(object* obj) {
    const TErec* te = obj ? obj->text() : nullptr;
    if (!te || te->text.empty()) return 0;
    if (!layers.no_textout && !build.lieu_en_cours) refreshAllNeededDatas(obj);
    return int(unsigned(te->size.height) << 16 | (te->size.width & 0xFFFF));
}

int format_equation(object* obj) {
    TErec& te = *obj->text();
    te.rtf.clear();
    te.style_platform = FRAME_FITS;
    return FormatNameRect(obj);
}

void Calc_Areas_For_Included_Text(object* text) {
    refreshAllNeededDatas(text);
}

void supp_object_from_text_zone(const object* obj, int number, object* text) {
    suppObjectFromText(text, obj, number);
    FormatNameRect(text);
}

void refresh_text_size(object* obj) {
    if (!obj->text()) return;
    obj->text()->view = nullptr;
    FormatNameRect(obj);
}

int scaled_size(int points, double factor) {
    const int scaled = to_int(points * factor);
    return factor > 1 ? std::min(LARGEST_TEXT, std::max(points + 1, scaled))
                      : std::min(points, std::max(SMALLEST_TEXT, scaled));
}

void restyle(TErec& te, const std::function<void(car_info&)>& change) {
    regenrtfFromFileInfoStringTextIfNec(te);
    const double former_size = std::max(te.style.size, 1);
    bool other_letters = false;  // and not only other colours
    auto apply = [&](car_info& style) {
        const car_info former = style;
        change(style);
        other_letters |= !EqualCarInfo(former, style);
    };
    apply(te.style);
    for (text_run& run : te.source.runs) apply(run.style);
    // The frame that the user gave a text grows with the letters, so that lines end where they did.
    if (te.style_platform == FRAME_STAYS && te.flags & TE_PROSE)
        te.size = {to_pixel(te.size.width * te.style.size / former_size),
                   to_pixel(te.size.height * te.style.size / former_size)};
    else if (other_letters)
        te.style_platform = FRAME_FITS;
    te.view = nullptr;
}

void update_position(TErec& te, style_change kind, TMCOLOR color) {
    restyle(te, [&](car_info& s) {
        switch (kind) {
            case CHANGE_COLOR:
                s.color = color;
                break;
            case CHANGE_BIGGER:
                s.size = scaled_size(s.size, 1.25);
                break;
            case CHANGE_SMALLER:
                s.size = scaled_size(s.size, 0.8);
                break;
        }
    });
}

}  // namespace tirva
