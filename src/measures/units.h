// Units of numbers. A number keeps its value in internal units, pixels, square pixels or radians,
// and shows it in the unit of its settings.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

inline constexpr const char* infinitestr = "∞";
// The unit of angles for each kind of polar coordinates, and the kind for each unit.
inline constexpr unsigned char polar_units[] = {3, 1, 2, 0};

double distance_in(const object* number);  // as pixels; without unit it counts centimetres
// Decimals that are shown. Files may ask for more than a value has.
inline constexpr int MOST_DECIMALS = 15;
int decimals(const object* number);

// Shows a number in another unit. In one of another family it keeps the digits shown, and its value
// changes. The caller lays the text out.
void convert_number(object* number, unsigned char unit);

// Gives a number its value, in internal units, and writes it into its text.
void copy_val_str_calcul(double value, object* number, bool infinite);

// A value with its decimals, as the user writes numbers; with an exponent from 1E10 on.
std::string value_text(double value, int decimals);

// Writes a number into an object's text: thousands apart, then the unit. `text` has the user's
// decimal separator. The next keys go on behind its digits.
void format_number(object* obj, std::string text);
std::string with_thousands(const std::string& text);

}  // namespace tirva
