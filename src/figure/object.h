// One object of a figure.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/image.h"
#include "figure/settings.h"
#include "figure/text_record.h"
#include "figure/valeur.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct param_color { object *red = nullptr, *green = nullptr, *blue = nullptr; };  // numbers that drive a colour
struct picked { object* obj = nullptr; unsigned short part = 0; };  // PART_
using dyn_array_object = std::vector<picked>;
struct infomacro {                                   // one application of a macro, shared by the objects it made
    std::shared_ptr<construct_class> macro;
    short method = 0;                                // place in the macro's methods
    std::vector<object*> initial_objects;            // in the order of the method's types
    std::vector<unsigned char> parts;                // low byte of each one's part code
    std::vector<object*> steps;                      // what each step made or found; null once that was deleted
};
struct inter_point { object* point = nullptr; valeur value; std::uint32_t number = 0; };  // entry of an intersection set

struct known_area { std::vector<RPoint> outline; double area = 0; };

struct object {
    bool in_use = false;                             // the cell holds an object
    unsigned char ants_phase = 0;                    // of its highlight
    short final_number = 0;                          // 0 hidden step of a macro, n its nth result; 1 any other object
    std::uint32_t index = 0;                         // place in the figure's list, from 1
    std::uint32_t identity = 0;                      // never another object's; the undo copy's has the same
    std::uint32_t flags = 0;                         // FLAG_
    std::uint32_t display_flags = 0;                 // DISPLAY_
    object_type* type = nullptr;
    construct_class* construction = nullptr;
    short method = 0;                                // place in the class's methods
    std::vector<object*> parents;                    // in the order of the method's types, a place may be null
    std::vector<object*> children;                   // built from this one; kept by whoever sets or drops a parent; lookups search here
    std::vector<valeur> values;
    tirva::math_info math_info;
    point_param param;                               // point on an object, spring on a curve
    std::shared_ptr<infomacro> macro_application;

    object_settings settings;
    std::optional<tirva::param_color> param_color, param_fillcolor;
    std::shared_ptr<bitmap_info> image;              // shared with the undo copy
    std::string type_text;                           // what to call it where its kind's name won't do
    bool type_text_fixed = false;                    // a macro's name for its result, which stays

    std::vector<TErec> texts;                        // none or one; a property has two, true and false
    unsigned char text_shown = 0;                    // which of them counts
    TErec* text() { return text_shown < texts.size() ? &texts[text_shown] : nullptr; }
    const TErec* text() const { return const_cast<object*>(this)->text(); }
    std::optional<tirva::label_settings> label_settings;
    valeur label_anchor;                             // the point the name label hangs on
    point_param label_param;                         // of that point on the object
    TMPOINT label_offset;                            // from it to the label's centre

    std::vector<insert_object> included;             // text: the objects shown in it
    std::vector<object*> button_objects;             // button: what it shows and hides
    std::string formule_str;                         // calculation: its text and its compiled form
    std::vector<unsigned char> exe_form;
    formula_choices made_with;                       // also for a rotation, which may take a number without unit
    std::vector<inter_point> inter_points;           // intersection set: its points, common ones first
    std::shared_ptr<const locus_samples> samples;    // locus: taken when needed, gone when it is computed
    std::shared_ptr<const locus_samples> finer_samples;  // the same for an enlarged view
    std::shared_ptr<const known_area> area;          // polygon: when it was last asked for
    std::array<int, 4> grid_range = {};              // grid: the nodes drawn last
    object *next = nullptr, *prev = nullptr;         // creation order
};
// clang-format on

}  // namespace tirva
