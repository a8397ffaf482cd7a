// The one way from a record of another format to a live object. Readers only decode.
#pragma once
#include "figure/codes.h"
#include "files/record.h"

#include <functional>
#include <memory>

namespace tirva {

struct macro_object;

struct foreign_record : record {
    std::array<valeur, 5> values{};  // those that parents don't settle; value 0 places a text
    object* common_point = nullptr;  // crossing: the point that it is not
    bool settles_number = false;     // crossing: it may take another number than one in use
    std::vector<object*> shown;      // text: the numbers that its marks stand for
    // The name, or the words of a text kind; two for a property. Without a width or a style they
    // keep those of their kind.
    std::vector<TErec> texts;
    std::string formula;
    std::function<void(object_settings&)> look;  // changes the usual look of the kind

    foreign_record(construct_class* made = nullptr, std::vector<object*> from = {}) {
        construction = made;
        parents = std::move(from);
    }
    void place_text(int h, int v);
};

// Makes the record one of this result of the last macro application. False when there is none.
[[nodiscard]] bool claim(foreign_record& r, int final_number);

// False unless a method of the class accepts all the parents.
[[nodiscard]] bool check_parents(foreign_record& r);

// Checks, builds and computes. Null when the record is bad: nothing of it stays.
[[nodiscard]] object* build_record(foreign_record& r);

// Puts a name on an object, unless it is empty.
void give_name(object* obj, TErec name);

// The text that shows measures, hanging on what they measure. "$1$" stands for the first of them.
foreign_record text_of_measures(std::vector<object*> measures, TErec words);

// ---- the previous edition and the TI-92 family, which spell the same record in two ways

// Sorts what the file lists into parents, numbers shown and common point, finds the method and
// reads the which number. samples: the count of values that the file states.
[[nodiscard]] bool take_old_parents(foreign_record& r, const std::vector<object*>& listed,
                                    std::uint32_t which, int samples);

// Completes what a macro's step says by its which number.
void translate_old_step(const construct_method& method, macro_object& step, std::uint32_t which);

// ---- macros of binary files

std::shared_ptr<construct_method> new_macro_method();
void add_initial_object(construct_method& method, int type, int along, const object_settings& look);
// False when the step has no such method, or is built on what doesn't stand before it.
[[nodiscard]] bool fits_as_next_step(const construct_method& method, const macro_object& step);
// Null when our own files could not hold a macro of this name.
std::shared_ptr<construct_class> new_named_macro(std::string name, std::string result_name);

}  // namespace tirva
