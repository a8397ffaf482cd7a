// What moves, and what the view is doing.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/object.h"
#include "platform/event.h"
#include "platform/fwd.h"

#include <cstdint>
#include <vector>

namespace tirva {

// How one object moves by itself. Its spring points against the movement.
struct animation {
    object* obj = nullptr;
    object* spring = nullptr;  // of the figure; null for one pulled by hand
    TMPOINT start, end;        // of the spring, figure coordinates
    bool runs = false;         // its steps are prepared
    int step = 0, direction = 1, nb_steps = 50;
    int deltat = 33;                              // between two steps, ms
    bool bounce = false;                          // the path has ends: back and forth
    std::uint32_t last_tick = 0;                  // when the last step was due, ms
    double cosine = 1, sine = 0, scale_step = 0;  // of one step about the centre
    RPoint translation{};                         // of one step
    bool centre_pinned = false;                   // the centre is an object that can't move
    bool has_no_centre = false;                   // a free point has nothing to turn about
    RPoint centre{};
};

// Where and how an object was taken hold of.
struct grip {
    unsigned short part = 0;  // PART_
    bool behind = false;      // a line: on the far side of its point; axes: on the near side
    double graduation = 1;    // of the unit mark that is held
    bool at_centre = false;   // the pointer was at the centre of a scaling just now
    enum { NOTHING, MOVES, GROWS, CELLS } text = NOTHING;  // what happens to a text
    TMPOINT offset;                                        // from the text's corner to the pointer
    int column = -1;         // table column whose width changes, from 0
    int columns_before = 0;  // width of those before it
};

// Which crossing each point of an intersection set was, and where the curves were: see set->values.
struct crossings_before {
    object* set = nullptr;
    std::vector<inter_point> points;
    std::vector<valeur> values;
};

// A coordinate whose digits come one after the other: its point goes where it would have gone had
// they come at once.
struct typed_coordinate {
    std::uint32_t identity = 0;
    bool goes_on = false;  // else the next digits make a new value
    RPoint from, to;       // where the point stood before, and stands since
};

struct DragState {
    bool track_ressort_en_cours = false;          // a spring is being pulled
    object* obj_move = nullptr;                   // the one grabbed
    bool nouvelle_valeur_parceque_bouge = false;  // something moved since the last table row

    std::vector<object*> selection_deplace;  // what moves one by one when a selection is dragged
    bool liste_object_selected = false;      // a selection is being asked what it will move
    bool barycenter_selection_defined = false;
    bool move_a_label = false, move_a_smartline_end = false;  // instead of an object
    object* placed_text = nullptr;  // stays where its mover put it: not computed again
    typed_coordinate typed;

    // The movement. Places are figure coordinates.
    tir_EventRecord ev_beginning;
    bool move_beginning = false;    // the first step is still to come
    bool manage_keydown = false;    // a key began it
    RPoint mouse, delta;            // the pointer, and how far it came since the last step
    RPoint dir_initiale;            // from the centre to the pointer at the start
    RPoint correction{1, 0};        // cosine and sine that bring a constrained turn to its grid
    bool deja_contraint = false;    // and are applied now
    std::int64_t work_of_loci = 0;  // to compute what moves once; see locus_work
    std::vector<crossings_before> crossings_at_start;
    bool mark_on_a_curve = false;  // an angle mark moves that may go along one
    TMCursor* cursor_during_drag = nullptr;
    tirva::grip grip;

    // Animations.
    animation animate_charact;                // the one in hand; a drag keeps its centre here
    std::vector<animation> objmove;           // all that run or wait together, by object
    RPoint dir_translate;                     // the spring's pull
    TMPOINT debut_ressort;                    // where the spring being pulled begins
    bool restore_spring = false;              // the spring tool comes back at the end
    std::uint32_t table_row_shown_until = 0;  // a new row is left to be seen: no step before, ms
};
inline DragState drag;

// The selection rectangle while it is drawn; figure coordinates.
struct rubber_band {
    bool stretched = false;    // the pointer has left the place of the press
    bool base_points = false;  // no: a long press selected the points that can be dragged
    std::uint32_t tick = 0;    // of the press, then of the last drawing, ms
    TMPOINT from, to;
    TMRECT area;
};

struct ViewState {
    bool rect_de_selection = false;  // a selection rectangle is shown
    TMPOINT rect_de_selectionHG, rect_de_selectionBD;
    bool select_rect_en_cours = false;  // it is being drawn
    rubber_band band;
    bool translate_en_cours = false;  // the view is being moved
    bool move_figure = false;         // no, the free points are
    TMPOINT ancp;                     // from where
};
inline ViewState view;

}  // namespace tirva
