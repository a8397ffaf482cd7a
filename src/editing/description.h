// The figure in words: which objects have a line in its description, and what the lines say.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tirva {

struct description_options {
    bool hidden_objects = false;
    bool intermediate_objects = false;  // the steps of macros
    std::string font{};                 // empty: the system's
    int size = 10;                      // points
};

// The number that a text shows alone, or the first of the coordinates of one point; else null.
object* has_unic_included_number(const object* text);
// The parents that the user knows of: the curves of a crossing, the two ends of a locus's chain,
// what the number of a text measures. A place may be null.
std::vector<object*> named_parents(const object* obj);

// "Point (Midpoint)": the kind of an object, and how it was built where that says more.
std::string type_construction_str(const object* obj, const description_options& options = {});

// A text of an object as one line: digits are raised as in the figure.
std::string readable(const object* obj, const std::string& text);
std::string between_names();  // no decimal comma

struct textual_object {
    std::string name;  // "M"; what a text shows
    std::string type;  // "Point (Midpoint): A, B"
};
textual_object prepare_textual_object(const object* obj, const description_options& options = {});

// Objects come and go between two looks at a line: it names its own by number.
struct description_line {
    std::uint32_t index = 0;
    TMCOLOR color = 0;
    bool operator==(const description_line&) const = default;
};
struct figure_description {
    std::vector<description_line> lines;
    int selected = -1;  // the line of the only selected object
    bool operator==(const figure_description&) const = default;
};
figure_description describe_figure(const description_options& options);  // the current one

// The description is made again before it is next seen; this costs next to nothing.
void update_figure_description(TMFigureView* window);

}  // namespace tirva
