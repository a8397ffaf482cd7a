// What a file says of one object, and the steps from there to a live object. All readers take them,
// inside a record_scope.
#pragma once
#include "figure/object.h"
#include "figure/reading.h"
#include "files/settings_lines.h"

#include <string_view>
#include <vector>

namespace tirva {

struct record {
    object* obj = nullptr;
    bool claimed = false;  // a macro's result, which stands already
    std::uint32_t number = 0;
    construct_class* construction = nullptr;
    int method = -1;
    std::vector<object*> parents;
    std::vector<std::uint32_t> included;
    record_references references;
    math_info info;
    bool placed = false, attached = false, stuck = false;
    formula_choices made_with;
    read_settings settings;
    bool named = false;
};

// The built-in class that files call so, or null.
construct_class* class_of_word(std::string_view word);

// The result of the last macro application with this final number, or null. Those before it that no
// record claimed are deleted.
object* claim_result(int number);
// Deletes the results of the last macro application that no record claimed.
void dispos_finaux_non_sauve_macro_courante();

// Finds the method that builds on the parents. False when there is none, or a parent is missing.
[[nodiscard]] bool choose_method(record& r);

// Makes the object, with build.val_default for its values. Null on failure.
[[nodiscard]] object* construct(record& r);
// Gives r.obj its number, look, alternative and the place of its text.
void apply(const record& r);
void place_text_at_value(object* obj);
// Once it has its texts.
void compute_read_object(const record& r);

}  // namespace tirva
