#include "editing/text_entry.h"

#include "base/utf8.h"
#include "base/vectors.h"
#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/description.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/session_steps.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "interaction/choice.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"

#include <unordered_set>
#include <utility>

namespace tirva {

namespace {

// What may be typed into the object's editing box.
enum text_box { BOX_PLAIN, BOX_RICH, BOX_NUMBER, BOX_FORMULA };

text_box kind_of_box(const object* obj) {
    const construct_class* c = obj->construction;
    if (c == &classe_nombre || (c == &classe_equation && obj->method == OF_A_POINT))
        return BOX_NUMBER;
    if (c == &classe_formule) return BOX_FORMULA;
    return obj->type->number == TYPE_TEXT ? BOX_RICH : BOX_PLAIN;
}

// Writes the editing box back into its object and hides it.
void store_edited_text(object* obj) {
    MessageTarget& box = *windows.texteditwindow;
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

constexpr std::size_t LONGEST_NAME = 500;  // bytes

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

}  // namespace

void change_active_text(object* obj) {
    if (obj) {
        if (reading.en_lecture) return;
        if (choice.constructing)
            choice.return_to_pointer = true;
        else
            choix_menu(BACK_TO_POINTER);
        return;
    }
    tirva_win_info* figure = build.info;
    object* was = figure ? figure->active_text : nullptr;
    if (!was) return;
    if (was == figure->edited_table && windows.FrontHwnd)
        windows.FrontHwnd->InvalidateRect(nullptr);
    const bool edited = was->text() && windows.texteditwindow;
    if (edited) store_edited_text(was);
    const bool tool_may_change = !build.default_const || text_can_be_changed(was);
    figure->active_text = nullptr;
    settle_text(was, tool_may_change);
    windows.texteditwindow = nullptr;
    if (edited) save_file_step_session(figure, STEP_TEXT);
}

void delete_empty_text_objects() {
    if (!build.info || textedit.deleting_empty) return;  // each deletion asks for it again
    textedit.deleting_empty = true;
    while (delete_empty_texts()) continue;
    textedit.deleting_empty = false;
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

}  // namespace tirva
