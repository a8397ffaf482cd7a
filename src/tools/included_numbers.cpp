#include "tools/included_numbers.h"

#include "base/palette.h"
#include "base/strings.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "tools/state.h"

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

}  // namespace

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

}  // namespace tirva
