#include "editing/text_entry.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "base/vectors.h"
#include "editing/deletion.h"
#include "editing/description.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/session_steps.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "measures/entry_rules.h"
#include "platform/figure_view.h"
#include "platform/message_target.h"
#include "platform/messages.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/drawing.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <utility>

namespace tirva {

namespace {

// What was typed is in the object already. True when anything was.
bool close_box() {
    MessageTarget* box = std::exchange(windows.texteditwindow, nullptr);
    return box && box->sendMessage(WM_TEXT_SHOW, 0, 0);
}

void open_box(object* obj) {
    MessageTarget* box = windows.FrontHwnd ? windows.FrontHwnd->editingBox() : nullptr;
    if (!box || !text_can_be_changed(obj) || kind_of_box(obj) == BOX_NONE) return;
    windows.texteditwindow = box;
    box->sendMessage(WM_TEXT_SHOW, 1, reinterpret_cast<std::intptr_t>(obj));
    box->sendMessage(EM_SETBKGNDCOLOR, 0, TMCOLOR2COLORREF(ground_of_text(obj)));
    windows.FrontHwnd->InvalidateRect(nullptr);  // the box shows the words now
}

// An object that shows nothing gives its text up, others are laid out again. Tables and buttons
// have their frame there, properties the answer that isn't shown.
void settle_text(object* obj, bool tool_may_change) {
    TErec* te = obj->text();
    if (!te) return;
    const int type = obj->type->number;
    const bool keeps_record = type == TYPE_TABLE || type == TYPE_BUTTON || type == TYPE_PROPERTY;
    if (const std::size_t digits = type == TYPE_NUMBER ? length_of_number(te->text) : 0;
        digits && te->text[digits - 1] == lang.pt_decimal)
        te->text.erase(digits - 1, 1);  // no decimals followed
    if (te->text.empty()) {
        if (!keeps_record) obj->texts.clear();
    } else if (type != TYPE_TABLE &&
               (tool_may_change ? type != TYPE_BUTTON : !(te->flags & TE_KEEP_FRAME))) {
        FormatNameRect(obj);
    }
}

void commit_active_text() {
    tirva_win_info* figure = build.info;
    const bool changed = close_box();
    if (object* was = figure->active_text) {
        if (was == figure->edited_table || has_frame_or_ground(was)) show_anew();
        const bool tool_may_change = !build.default_const || text_can_be_changed(was);
        figure->active_text = nullptr;
        settle_text(was, tool_may_change);
    }
    if (!changed) return;
    save_file_step_session(figure, STEP_TEXT);
    update_figure_description(windows.FrontHwnd);
}

bool is_in_figure(const object* obj) {
    for (const object* o = obj ? build.info->first : nullptr; o; o = o->next)
        if (o == obj) return true;
    return false;
}

bool drives_a_colour(const object* number) {
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (needs_any(obj, NEEDS_COLOURS, [&](object* o) { return o == number; })) return true;
    return false;
}

bool _has_only_whitespace(std::string_view text) {
    return text.find_first_not_of(" \t\n\v\f\r") == std::string_view::npos;
}

// Objects that show nothing, by the first rule that applies.
bool is_left_empty(const object* obj, const object_set& used) {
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
    object_set used;
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        for_each_need(obj, NEEDS_SHOWN | NEEDS_COLOURS, [&](object* o) { used.insert(o); });
    }
    object* last = nullptr;
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (is_left_empty(obj, used)) do_supprime(last = obj);
    if (!last) return false;
    // Deletion ends the editing of the active text, which goes on here. What showed nothing is no
    // loss to ask about.
    const figure_change modified = build.info->modified;
    object* active = std::exchange(build.info->active_text, nullptr);
    supp_select_object(last);  // and all that are marked
    _undo_dirty(build.info, modified);
    if (!is_in_figure(active)) {
        close_box();
        return true;
    }
    set_active_text(active);
    if (windows.texteditwindow) windows.texteditwindow->sendMessage(WM_USER, 0, 0);
    return true;
}

}  // namespace

void change_active_text(object* obj) {
    if (!build.info || (obj && reading.en_lecture)) return;
    if (!obj || obj != build.info->active_text) commit_active_text();
    if (!obj || windows.texteditwindow) return;
    set_active_text(obj);
    open_box(obj);
}

void resume_active_text(object* was) {
    if (is_in_figure(was)) change_active_text(was);
}

void release_number(object* number, const object* text) {
    // A table can lose a column.
    const auto holds_on = [](const object* child) { return !is_type(child, TYPE_TABLE); };
    if (!is_type(number, TYPE_NUMBER) || !(number->display_flags & DISPLAY_IN_TEXT) ||
        !number->text() || first_associated_text_to_number(number) ||
        !(std::ranges::any_of(number->children, holds_on) || drives_a_colour(number)))
        return;
    valeur& place = number->values[0];
    if (number->display_flags & DISPLAY_HAS_TEXT) {  // it never had a place of its own
        const TErec& te = *text->text();
        place.h = te.pos.h, place.v = te.pos.v + te.size.height + 2 * TEXT_MARGIN;
    }
    number->display_flags &= ~(DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT);
    number->text()->pos = {to_int(place.h), to_int(place.v)};
    refresh_text_size(number);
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
