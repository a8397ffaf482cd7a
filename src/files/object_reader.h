// Object records back into live objects, built by the same constructor and matcher as the tools
// use. The pieces serve the readers of macros, of earlier editions and of calculator files too.
#pragma once
#include "base/meanwhile.h"
#include "editing/constructor.h"
#include "figure/object.h"
#include "figure/reading.h"
#include "files/text_cursor.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tirva {

struct macro_object;

// Reads one record, whatever its edition. False when it is damaged: nothing of it stays. The object
// is null when the record built none.
[[nodiscard]] bool string_to_object(text_cursor& in, object*& made);

// While one lives a record is being read. However it ends, the construction goes on as it was.
class record_scope {
    const other_construction building{nullptr};
    const meanwhile<bool> reads{reading.en_lecture, true};
};

// Computes an object. A value that its record states stays as it is when the new one hardly
// differs: figures that are only opened and saved don't drift.
void compute_keeping_values(object* obj);

// The method that builds a class from these parents, -1 when none does.
int determine_method(construct_class* construction, const std::vector<object*>& parents);

// How many values an object has where its class leaves it open. Files are not asked.
unsigned short count_values(const construct_class* construction, int method, std::size_t parents,
                            int first_parent_type, math_info info);
// False for the first vertex of a regular polygon with too few sides or too many.
bool sides_are_possible(const construct_class* construction, int method, math_info info);

// The object a file means by a number: the one that carries it, or a hidden one counted from its
// neighbours. Null when none.
object* indice2object_read(std::uint32_t index);
// Before objects from this one on are deleted.
void forget_numbers(const object* since);
// For files whose records carry no numbers: the object at this place, from 1.
object* listed_object(std::uint32_t place);

// Texts in quotes. Included objects become "$1$", "$2$", ... in the order met.
std::string string_to_text(text_cursor& in);
// False, nothing read, when no quote stands here.
bool string_to_name(text_cursor& in, TErec& name);

// Position and size of a text, centimetres in the file.
bool read_text_pos(text_cursor& in, TErec& text);

// Lengths: centimetres in files, pixels in memory. "0.33_" means a third, "0.66_" two thirds.
double cm2pix(text_cursor& in);
int cm2pixI(text_cursor& in);

void read_obj_mathinfo(text_cursor& in, const construct_class* construction, math_info& info);
void read_area_sign(text_cursor& in, const construct_class* construction, math_info& info);
// Relations of two objects name parts only of parents that have some: when the first has none, the
// part read is the second one's.
void settle_parts(const construct_class* construction, int first_parent_type, math_info& info);

// TYPE_ of the n-th parent, from 0, of a macro's step; 0 when it has none.
int parent_type_macro_object(const construct_method& method, const macro_object& step,
                             std::size_t n);

}  // namespace tirva
