#include "editing/undo.h"

#include "base/strings.h"
#include "editing/constructor.h"
#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/text_entry.h"
#include "editing/traces.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "rendering/devices.h"
#include "rendering/images.h"

#include <algorithm>
#include <new>
#include <utility>

namespace tirva {
namespace {

// Null when there is no memory for it.
std::unique_ptr<tirva_win_info> copy_of_figure(std::unique_ptr<tirva_win_info> target) {
    try {
        auto copy = duplicate_struct(std::move(target), 0);
        // Even what was just saved differs from its file when it comes back.
        copy->modified = copy->modified_before = std::max(build.info->modified, ONLY_MOVED);
        return copy;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

// The objects that tools, drags and menus refer to are about to become the undo copy's.
void forget_objects() {
    forget_in_hand([](const object*) { return true; });
    choice.stack_de_construction.clear();
}

// Undo, or else Redo.
void offer(bool undo_affichee) {
    build.info->undo_affichee = undo_affichee;
    setUndoRedoMenuItem();
    app->enableMenu(CMD_UNDO, build.info->undo_copy != nullptr);
}

}  // namespace

void begin_undo() {
    if (!build.info) return;
    build.info->before_construction = copy_of_figure(nullptr);
    build.info->modified_before = build.info->modified;
}

one_undo_step::one_undo_step() {
    undo.one_step = true;
}
one_undo_step::~one_undo_step() {
    undo.one_step = false;
}

void record_begun(figure_change change) {
    if (!build.info->before_construction) return;
    const one_undo_step whole;
    MaJ_UNDO(change);
}

void tentative_step::record() {
    if (std::exchange(recorded, true)) return;
    was_modified = build.info->modified;
    offered_undo = build.info->undo_affichee;
    former_copy = std::move(build.info->undo_copy);
    MaJ_UNDO();
    own_step = undo.recorded_steps;
}

bool tentative_step::take_back() {
    if (undo.recorded_steps != own_step) return false;
    build.info->undo_copy = std::move(former_copy);
    offer(offered_undo);
    _undo_dirty(build.info, was_modified);
    return true;
}

void record_change_of_looks() {
    if (std::exchange(tool.debut_changement_settings, false)) MaJ_UNDO();
    _do_dirty(build.info);
}

void record_zoom(bool amid) {
    if (amid) {
        record_begun(ONLY_MOVED);
    } else if (undo.zoomed_last != build.info || !build.info->undo_copy) {
        MaJ_UNDO(ONLY_MOVED);
        undo.zoomed_last = build.info;
    }
    _do_dirty(build.info, ONLY_MOVED);
}

void MaJ_UNDO(figure_change change) {
    undo.zoomed_last = nullptr;
    ++undo.recorded_steps;
    tirva_win_info* figure = build.info;
    if (!figure) return;
    if (undo.one_step) {
        if (figure->before_construction) figure->undo_copy = std::move(figure->before_construction);
    } else {
        dispos_duplicata();
        figure->undo_copy = copy_of_figure(std::move(figure->undo_copy));
        if (!figure->undo_copy) ShowMessage(no_undo_str);
    }
    _do_dirty(figure, change);
    offer(true);
}

void Undo1() {
    tirva_win_info* figure = build.info;
    if (!figure || !figure->undo_copy) return;
    undo.zoomed_last = nullptr;
    dispose_liste_deplace();
    init_flag(FLAG_TRANSIENT);
    if (build.default_const) deselect_class_constits(build.default_const);
    forget_objects();
    drag.nouvelle_valeur_parceque_bouge = false;
    FreeTracedObjectOffscreen(figure);

    _do_dirty(figure, ONLY_MOVED);
    exchange_with_undo_copy(*figure);
    // No tool is in hand: Backspace means the selection, not a row or a letter. A text may have
    // been copied before its first letter.
    const object* active = figure->active_text;
    if (!is_type(active, TYPE_NUMBER) || !active->text() || active->text()->text.empty())
        change_active_text(nullptr);
    delete_empty_text_objects();
    offer(!figure->undo_affichee);
    FreeAllBitmapBuffers();
    if (auto* front = windows.FrontHwnd) {
        front->InvalidateRect(nullptr);
        update_figure_description(front);
    }
}

void forget_steps() {
    build.info->undo_copy.reset();
    offer(true);
}

bool offers_redo() {
    return build.info && !build.info->undo_affichee;
}

void setUndoRedoMenuItem() {
    app->modifyMenu(CMD_UNDO, offers_redo() ? Redostr : Undostr);
}

}  // namespace tirva
