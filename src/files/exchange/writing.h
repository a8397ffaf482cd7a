// What the writers of other formats share: which objects are written, and what the previous edition
// and the TI-92 family say of each. None of it changes the figure.
#pragma once
#include "figure/object.h"

#include <functional>
#include <unordered_map>

namespace tirva {

struct macro_def;
struct macro_object;

struct kept_objects {
    std::vector<const object*> objects;  // each after all that it needs
    std::vector<const object*> refused;  // what is built on them is left out, too
};
// Offers the objects of the current figure in that order. whole_macros: the format applies macros
// again, so that an application is kept whole or not at all.
kept_objects objects_to_write(const std::function<bool(const object*)>& takes, bool whole_macros);

// Asks when something is lost. looks: tells of images and driven colours, too.
[[nodiscard]] bool user_accepts_losses(const kept_objects& kept, bool looks);

// The axes that a new figure begins with, on its first object; null when this one begins otherwise.
const object* built_in_axes();

// A text in one byte for each character; exponents are spelled out.
std::string encoded(std::string_view text, unsigned char (*code_of)(char32_t));
// In the code page of Windows; 0 for a character that it lacks.
unsigned char windows_code(char32_t c);

// ---- the previous edition and the TI-92 family

inline constexpr char OLD_MARK = 7;  // stands in a text for the next number shown

struct text_desc {
    std::vector<const object*> objects;  // the parents, then the numbers shown
    std::vector<std::string> pieces;     // the words around those numbers
};
text_desc to_text_tirvaZev(const object* text);

std::vector<const object*> parents_tirvaZev(const object* obj);
std::vector<std::uint32_t> parents_tirvaZev(const macro_object& step);
int NbValeur_tirvaZev(const object* obj);
int NbValeur_tirvaZev(const macro_object& step);

// The text of a number, or the formula of a calculation, as files have them.
std::string number_or_formula(const object* obj);
TMPOINT text_place(const object* obj);
bool has_name(const object* obj);
bool is_attached(const object* obj);
// Of the initial objects of a macro, then of its results, which this class makes. Where it stands
// for the usual look, it has the decimals and the unit of that.
object_settings look_at(const macro_def& macro, std::size_t place,
                        const construct_class* made = nullptr);
// The side that a macro was applied to; 0 for an object without sides.
int side_given(const infomacro& application, std::size_t place);

// The numbers of objects in a file. Intersection sets have none.
using record_numbers = std::unordered_map<const object*, std::uint32_t>;
void number_objects(const std::vector<const object*>& objects, std::uint32_t first,
                    record_numbers& numbers);

// The user's macros that made some of the objects, each with a name that is its own in the file.
struct used_macro {
    const construct_class* macro;
    std::string name;  // encoded
};
std::vector<used_macro> used_macros(const std::vector<const object*>& objects,
                                    std::string (*encode)(std::string_view),
                                    std::vector<std::string> taken);

}  // namespace tirva
