// One object as a record of the text format: up to five lines and an empty one. Every function
// appends what it writes.
#pragma once
#include "figure/fwd.h"
#include "figure/text_record.h"
#include "figure/valeur.h"

#include <array>
#include <string>
#include <string_view>

namespace tirva {

struct macro_object;

void object_to_string(object* obj, std::string& out);

// Which alternative of its construction a macro's step is; parent_type answers the TYPE_ of its
// n-th parent.
void save_obj_mathinfo(const construct_method& method, const macro_object& step, std::string& out);

// Whether an area counts its way round; behind what a formula was made with.
void save_area_sign(const construct_class* construction, math_info info, std::string& out);

// Parts of each value that a class keeps in files: 1 across, 2 up, 4 the third number. All 0 when
// it keeps none.
using value_masks = std::array<unsigned char, 5>;
value_masks value_save(const construct_class* construction, int method, std::size_t parents);
value_masks value_save(const object* obj);
void write_value(const object* obj, std::size_t place, unsigned char mask, std::string& out);

// True for classes that keep the place of their text as a value.
bool position_save(const construct_class* construction);

void write_text_pos(const TErec& text, std::string& out);

// In quotes, inner quotes doubled. Marks of the objects shown, "$n$" in memory, become a quote and
// '#'.
void text_to_string(std::string_view text, const std::vector<insert_object>& included,
                    std::string& out);

// The text in plain letters: accents fall away, what has no look-alike becomes '?'.
std::string PoorTextForPC(std::string_view text);

// Lengths: pixels in memory, centimetres in files, each number after a blank.
void pix2cm(int pixels, std::string& out);
bool is_whole(double pixels);  // but for rounding
void sprintfWrac(double pixels, int sign, std::string& out);  // sign 1, -1, or 0 for a plain length
void sprintfWracshort(int pixels, int sign, std::string& out);  // two decimals

}  // namespace tirva
