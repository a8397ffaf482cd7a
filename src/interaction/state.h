// What moves, and what the view is doing.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <cstdint>

namespace tirva {

struct DragState {
    bool drag_en_cours = false;           // a drag or animation runs
    bool track_ressort_en_cours = false;  // a spring is being pulled
    object* liste_deplace = nullptr;      // first object that moves, null when none does
    object* obj_move = nullptr;           // the one grabbed
    bool nouvelle_valeur_parceque_bouge = false;  // something moved since the last table row
};
inline DragState drag;

struct ViewState {
    std::uint32_t indice_dernier_objet_construit = 0;  // objects there were when undo was last recorded
    bool undo_affichee = true;                         // the menu offers Undo, not Redo
    bool UndoMode = false;                             // there is an undo copy
    bool rect_de_selection = false;                    // a selection rectangle is shown
    TMPOINT rect_de_selectionHG, rect_de_selectionBD;
    bool select_rect_en_cours = false;  // it is being drawn
    bool translate_en_cours = false;    // the view is being moved
    TMPOINT ancp;                       // from where
    TMRECT FullDrawingPage{-2000, -2000, 2000, 2000};
};
inline ViewState view;

}  // namespace tirva
