#include "interaction/kept_typing.h"

#include "editing/constructor.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/object.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "interaction/keys.h"
#include "interaction/text_editor.h"
#include "platform/state.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/filters.h"

namespace tirva {

namespace {

// The next letter or digit goes on with it, though it has no box.
bool goes_on_without_box(const object* obj) {
    const bool begun = obj && obj->text() && !obj->text()->text.empty();
    return begun && (can_be_named(obj) || number_in_hand() == obj);
}

}  // namespace

kept_typing::kept_typing() {
    const TirvaTextEditor* box = open_editing_box();
    figure = build.info;
    if (box ? !box->is_open() : !figure || !goes_on_without_box(figure->active_text)) {
        text = textedit.undone.identity, in_hand = textedit.undone.tool;
        return;
    }
    text = figure->active_text->identity;
    construction = figure->active_text->construction;
    in_hand = tool.last_choice;
    words = *figure->active_text->text();
    if (!box) return;
    corner = TMPOINT{box->frame().left, box->frame().top};
    draft = box->content();
}

// In the place of one without a letter, which went when its box closed.
object* kept_typing::new_text() const {
    const figure_change modified = build.info->modified;
    textedit.text_left = words.pos.h, textedit.text_top = words.pos.v;
    textedit.text_right = words.pos.h + words.size.width;
    textedit.text_bottom = words.pos.v + words.size.height;
    build.nb_needed_val = 1;
    object* made = construct_object({.always_new = true});
    init_flag(FLAG_TRANSIENT);
    _undo_dirty(build.info, modified);
    return made;
}

kept_typing::~kept_typing() {
    if (!text || !figure || build.info != figure || windows.texteditwindow) return;
    const bool blank = construction && words.text.empty();
    object* obj = with_identity(text);
    if (obj)
        textedit.undone = {};
    else if (corner && !blank)
        textedit.undone = {text, in_hand};
    if (!blank && !(obj && obj->text())) return;
    if (tool.last_choice != in_hand) choix_menu(in_hand);  // else a construction may be under way
    obj = with_identity(text);                             // one without a letter may have gone
    if (!obj && build.default_const == construction) obj = new_text();
    if (!obj) return;
    if (!obj->text()) obj->texts = {words};
    if (corner && obj->display_flags & DISPLAY_IN_TEXT)
        obj->text()->pos = {corner->x + TEXT_MARGIN, corner->y};
    const bool same = obj->text()->text == words.text;
    change_active_text(obj);
    filtre_select(build.default_const);  // clicks on numbers put them into the text
    if (TirvaTextEditor* box = open_editing_box(); box && same) box->take_up(draft);
}

}  // namespace tirva
