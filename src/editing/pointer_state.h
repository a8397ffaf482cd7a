// What the pointer designates and what the tool in hand has chosen so far.
#pragma once
#include "figure/object.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace tirva {

enum : short { MAKES_NO_POINT, MAKES_CROSSING, MAKES_POINT_ON };

struct PointerState {
    TMPOINT position_mouse;             // where it was last, within the view; figure coordinates
    dyn_array_object lequel;            // objects under the pointer, the one meant first
    dyn_array_object lequel_pt_sur;     // objects that a point made here would lie on
    dyn_array_object lequel_pt_inter;   // objects that a point made here would be the crossing of
    bool ambiguite = false;             // several objects are meant
    bool with_showing = false;          // the press acts at once
    short create_point = 0;             // MAKES_: the point that a click makes
    short const_pt = 0;                 // the same for a choice
    bool change_cursor_string = false;  // look again though the pointer rests
    object* parents_of = nullptr;       // whose parents a menu lists
    short cpt_method_with_parents = 0;  // and how far
    bool patch_special_transparenc = false;      // a click's release selects: redraw images whole
    object* object_pointed_in_a_text = nullptr;  // what the pointer rests on inside a text
    std::uint32_t timer_of_object_pointed_in_a_text = 0;  // since when, ms

    std::uint32_t tps_select = 0;  // last selection, or last step of the highlight, ms
    bool dashes_rest = false;      // it takes long to draw, so its dashes don't march
    bool hilite_hurries = false;   // it took too long, so it only gets a moment

    std::string hint;  // shown beside the pointer; empty for none
    TMCOLOR hint_colour = 0;
    TMPOINT hint_place;  // left end of its base line
};
inline PointerState pointer;

// What a click here means; no object over nothing.
inline picked designated() {
    return pointer.lequel.empty() ? picked{} : pointer.lequel.front();
}

struct construction_frame {  // a suspended construction
    construct_class* construction = nullptr;
    dyn_array_object constituents{};
    std::array<valeur, 5> val_default;
    unsigned short nb_needed_val = 0;
    std::vector<bool> chosen{};  // which constituents were marked, on the stack
};
struct ChoiceState {
    bool text_en_cours = false;             // the next click places the result
    bool axe_en_cours = false;              // one axis is placed
    short meth_select = 0;                  // the method of what the next click places
    int l_rect_fil = 150, h_rect_fil = 20;  // width and height of the frame it is shown in
    bool restitue_bouton_enfonce = false;   // the button being filled was pressed
    valeur val_select_equa;  // where the object was clicked whose equation is written
    std::vector<construction_frame> stack_de_construction;
    bool push_redefinition = false;  // a redefinition is suspended
    bool on_vient_dempiler = false;  // the current one changed: look again
    object* object_to_redefine = nullptr;
    std::uint32_t count_before = 0;  // of objects, when it was chosen: later ones were made for it
    bool identification = false;     // it becomes another object
    bool with_construct_choice = false;  // the press acts at once
    short spring_tool = 0;               // 1 places springs, 2 deletes them
};
inline ChoiceState choice;

}  // namespace tirva
