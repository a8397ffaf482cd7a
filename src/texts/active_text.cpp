#include "texts/active_text.h"

#include "base/numbers.h"
#include "commands/choice.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/copies.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "files/state.h"
#include "interaction/drag.h"
#include "macros/codes.h"
#include "macros/session.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/state.h"

#include <algorithm>

namespace tirva {
namespace {

// What may be typed into the object's editing box.
enum text_box { BOX_PLAIN, BOX_RICH, BOX_NUMBER, BOX_FORMULA };
text_box kind_of_box(const object* obj) {
    const construct_class* c = obj->construction;
    if (c == &classe_nombre || (c == &classe_equation && obj->method == 0)) return BOX_NUMBER;
    if (c == &classe_formule) return BOX_FORMULA;
    return obj->type->number == TYPE_TEXT ? BOX_RICH : BOX_PLAIN;
}

// Writes the editing box back into its object and hides it.
void store_edited_text(object* obj) {
    MessageTarget& box = *textedit.texteditwindow;
    box.sendMessage(WM_TEXT_SHOW, 0, 0);
    _do_dirty(build.info);
    const text_box kind = kind_of_box(obj);
    if (kind == BOX_NUMBER || kind == BOX_FORMULA) dispose_liste_deplace();
    box.sendMessage(WM_TEXT_STORE, 0, 0);
    sort_object_of_tobject();
    int selection[2] = {};
    box.sendMessage(EM_EXGETSEL, 0, reinterpret_cast<std::intptr_t>(selection));
    if (TErec* te = obj->text()) te->sel_start = selection[0], te->sel_end = selection[1];
    FormatNameRect(obj);
}

// An object that shows nothing gives its text up, others are laid out again. Tables and buttons
// have their frame there, properties the answer that isn't shown.
void settle_text(object* obj, bool tool_may_change) {
    TErec* te = obj->text();
    if (!te) return;
    const int type = obj->type->number;
    const bool keeps_record = type == TYPE_TABLE || type == TYPE_BUTTON || type == TYPE_PROPERTY;
    if (te->text.empty()) {
        if (!keeps_record) obj->texts.clear();
    } else if (type != TYPE_TABLE &&
               (tool_may_change ? type != TYPE_BUTTON : !(te->flags & TE_KEEP_FRAME))) {
        FormatNameRect(obj);
    }
}

}  // namespace

void change_active_text(object* obj) {
    if (obj) {
        if (reading.en_lecture) return;
        if (choice.constructing)
            choice.return_to_pointer = true;
        else
            choix_menu(0);
        return;
    }
    tirva_win_info* figure = build.info;
    object* was = figure ? figure->active_text : nullptr;
    if (!was) return;
    if (was == figure->edited_table && windows.FrontHwnd)
        windows.FrontHwnd->InvalidateRect(nullptr);
    const bool edited = was->text() && textedit.texteditwindow;
    if (edited) store_edited_text(was);
    const bool tool_may_change = !build.default_const || text_can_be_changed(was);
    figure->active_text = nullptr;
    settle_text(was, tool_may_change);
    textedit.texteditwindow = nullptr;
    if (edited) save_file_step_session(figure, STEP_TEXT);
}

void set_active_text(object* obj) {
    build.info->active_text = obj;
}

void resume_active_text(const object* was) {
    for (object* o = was ? build.info->first : nullptr; o; o = o->next)
        if (o == was) set_active_text(o);
}

int FormatNameRect(object* obj) {
    const TErec* te = obj ? obj->text() : nullptr;
    if (!te || te->text.empty()) return 0;
    if (!layers.no_textout && !curves.lieu_en_cours) refreshAllNeededDatas(obj);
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

void update_position(TErec* te, int kind, const car_info* style, TMCOLOR color) {
    if (!te) {
        if (!defaults.current_settings) return;
        car_info& next = defaults.current_settings->style;
        if (kind == CHANGE_COLOR) next.color = color;
        if (kind == CHANGE_STYLE || kind == CHANGE_DEFAULT_STYLE) {
            TMCOLOR kept = next.color;
            next = *style;
            next.color = kept;
        }
        return;
    }
    auto change = [&](car_info& s) {
        switch (kind) {
            case CHANGE_STYLE:
                s = *style;
                break;
            case CHANGE_COLOR:
                s.color = color;
                break;
            case CHANGE_BIGGER:
                s.size = std::min(LARGEST_TEXT, std::max(s.size + 1, to_pixel(s.size * 1.25)));
                break;
            case CHANGE_SMALLER:
                s.size = std::min(s.size, std::max(SMALLEST_TEXT, to_pixel(s.size * 0.8)));
                break;
        }
    };
    regenrtfFromFileInfoStringTextIfNec(*te);
    const double former_size = std::max(te->style.size, 1);
    change(te->style);
    for (text_run& run : te->source.runs) change(run.style);
    // The frame that the user gave a text grows with the letters, so that lines end where they did.
    if (te->style_platform == FRAME_STAYS && te->flags & TE_EXPRESSION)
        te->size = {to_pixel(te->size.width * te->style.size / former_size),
                    to_pixel(te->size.height * te->style.size / former_size)};
    else if (kind != CHANGE_COLOR)
        te->style_platform = FRAME_FITS;
    te->view = nullptr;
}

}  // namespace tirva
