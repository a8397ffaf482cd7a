#include "interaction/number_entry.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/drag_state.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/unit_factors.h"
#include "measures/equations.h"
#include "measures/state.h"
#include "measures/units.h"
#include "platform/codes.h"
#include "texts/tables.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>

namespace tirva {
namespace {

constexpr int MOST_DIGITS = 10;

bool is_separator(std::uint32_t c) {
    return c == static_cast<unsigned char>(lang.pt_decimal);
}
bool is_coordinate(const object* obj) {
    return obj->construction == &classe_equation && obj->method == OF_A_POINT;
}

void set_decimals(object* obj, int count) {
    obj->settings.nbre_decimales = (obj->settings.nbre_decimales & 0x80) | count;
}

// Free numbers, and coordinates of points that can be moved.
bool is_typed(const object* obj) {
    const object* point = is_coordinate(obj) && !obj->parents.empty() ? obj->parents[0] : nullptr;
    return obj->construction == &classe_nombre ||
           (point && !point->settings.sticky && method_of(point).drag);
}

double value_of_digits(std::string number) {
    std::replace(number.begin(), number.end(), lang.pt_decimal, '.');
    double read = 0;
    read_number(number, read);
    return read;
}

// A number as it is typed: sign, digits and decimal separator, without unit and thousands. One
// shown with an exponent has all the digits of its whole part.
struct typed_number {
    std::string text;
    int caret = 0;        // byte
    int shown_caret = 0;  // that of the object's text

    explicit typed_number(const object* obj) {
        const TErec& te = *obj->text();
        const bool at_end = te.sel_start == 0 && obj->caret == 0;  // never placed
        if (const std::size_t e = te.text.find('E'); e != 0 && e < te.text.find(' ')) {
            text = number_text(value_of(obj).info.rayon / convert_ratio(obj), "%.0f");
            caret = int(text.size());
            shown_caret = int(std::min(te.text.find(' '), te.text.size()));
            return;
        }
        for (int i = 0; i < int(te.text.size()); ++i) {
            const unsigned char c = te.text[i];
            if (c == ' ' || c == static_cast<unsigned char>(lang.sep_milliers)) continue;
            if (!is_digit(c) && !is_separator(c) && c != '-') break;
            text += char(c);
            if (at_end || i < te.sel_start) caret = int(text.size()), shown_caret = i + 1;
        }
    }
    int point() const { return int(std::min(text.find(lang.pt_decimal), text.size())); }
    int whole_digits() const { return point() - (text[0] == '-'); }
    int decimals() const { return std::max(0, int(text.size()) - point() - 1); }
    // Digits between the caret and the separator, from 1; 0 and less to its right.
    int place() const { return caret <= point() ? point() - caret : point() - caret + 1; }
    double value() const { return value_of_digits(text); }

    // False when the key changes nothing.
    bool type(std::uint32_t key) {
        if (key == KEY_BACKSPACE) {
            if (caret > 0) text.erase(--caret, 1);
            return true;
        }
        if (is_digit(key) &&
            (caret <= point() ? whole_digits() >= MOST_DIGITS : decimals() >= MOST_DECIMALS))
            return false;
        if (is_separator(key) && point() < int(text.size())) return false;
        if (text == "0" && !is_separator(key)) text.clear(), caret = 0;
        text.insert(caret++, 1, char(key));
        return true;
    }
};

void write(object* obj, double value, int count, int place) {
    std::string text = number_text(value, ("%." + std::to_string(count) + "f").c_str());
    std::replace(text.begin(), text.end(), '.', lang.pt_decimal);
    set_decimals(obj, count);
    format_number(obj, text, place);
}

// The digit after the caret, or the last one, goes up or down by one.
void step_digit(object* obj, const typed_number& number, int direction) {
    const int count = number.decimals(), place = std::max(number.place(), 1 - count);
    const double value = number.value() + direction * std::pow(10., place - 1);
    const double size = value == 0 ? 0 : std::log10(std::abs(value));
    if (count + size >= MOST_DIGITS) return;
    write(obj, value, count, number.place());
    if (is_coordinate(obj)) move_point_par_coord(obj, value);
}

void change_decimals(object* obj, const typed_number& number, int change) {
    const bool free = obj->construction == &classe_nombre;
    const int count = (free ? number.decimals() : decimals(obj)) + change;
    if (count < 0 || count > MOST_DECIMALS || (change > 0 && number.whole_digits() >= MOST_DIGITS))
        return;
    if (free)
        write(obj, number.value(), count, std::max(number.place(), -count));
    else  // written anew when it is computed
        set_decimals(obj, count);
}

// Numbers and coordinates.
void manage_key_entry_NB(object* obj, std::uint32_t key) {
    if (!obj->text()) return;
    typed_number number(obj);
    const bool negates = key == '-' && is_typed(obj) && number.text.substr(0, 1) != "-" &&
                         (number.caret == 0 || number.text == "0");
    const bool at_end = number.caret == int(number.text.size());
    if (key == '+' || (key == KEY_RIGHT && at_end)) return change_decimals(obj, number, 1);
    if (key == '-' && !negates) return change_decimals(obj, number, -1);
    if (!is_typed(obj)) return;
    if (key == KEY_UP || key == KEY_DOWN) return step_digit(obj, number, key == KEY_UP ? 1 : -1);
    if (key == KEY_LEFT || key == KEY_RIGHT) {
        const bool passes_separator = key == KEY_LEFT && number.caret == number.point() + 1;
        const int way = key == KEY_RIGHT ? 1 : passes_separator ? -2 : -1;
        number.caret = std::max(0, number.caret + way);
        return format_number(obj, number.text, number.place());
    }
    if (!number.type(key)) return;
    obj->display_flags &= ~DISPLAY_KEEPS_VALUE;
    set_decimals(obj, number.decimals());
    format_number(obj, number.text, number.place());
    if (is_coordinate(obj)) move_point_par_coord(obj, number.value());
}

}  // namespace

bool accept_char_entry(const object* obj, std::uint32_t key) {
    switch (obj->type->number) {
        case TYPE_NUMBER:
            return key == '-' || key == '+' ||
                   (is_typed(obj) && (is_digit(key) || is_separator(key) || key == KEY_BACKSPACE ||
                                      (key >= KEY_LEFT && key <= KEY_DOWN)));
        case TYPE_EQUATION:
            return key == '-' || key == '+' || key == KEY_TAB;
        case TYPE_AXES:
        case TYPE_GRID:
            return key == KEY_TAB || key <= 3;
        case TYPE_TABLE:
            return key == KEY_BACKSPACE || key == KEY_DELETE;
        default:
            return false;
    }
}

int caret_in(const object* number) {
    return typed_number(number).shown_caret;
}

void manage_key_entry(object* obj, std::uint32_t key) {
    const int change = key == '+' ? 1 : key == '-' ? -1 : 0;
    switch (obj->type->number) {
        case TYPE_NUMBER:
            return manage_key_entry_NB(obj, key);
        case TYPE_TABLE:
            return supprime_ligne_colonne(obj);
        case TYPE_EQUATION:
            if (key == KEY_TAB)
                obj->math_info.format(obj->math_info.format() ? 0 : forms_of(obj));
            else if (const int count = decimals(obj) + change; count <= MOST_DECIMALS)
                set_decimals(obj, count < 3 ? 2 : count);
            return;
        case TYPE_AXES:
        case TYPE_GRID:
            obj->math_info.typeunite(key == KEY_TAB ? (obj->math_info.typeunite() + 1) % 4
                                                    : int(key));
            return;
        default:
            return;
    }
}

void type_number(object* obj, const std::string& digits) {
    if (!is_typed(obj)) return;
    const std::size_t end = std::min(digits.find('E'), digits.size());
    const std::size_t point = std::min(digits.find(lang.pt_decimal), end - 1);
    const int count = std::min(int(end - point) - 1, MOST_DECIMALS);
    obj->display_flags &= ~DISPLAY_KEEPS_VALUE;
    set_decimals(obj, is_coordinate(obj) ? std::max(count, decimals(obj)) : count);
    format_number(obj, digits);
    if (is_coordinate(obj)) move_point_par_coord(obj, value_of_digits(digits));
}

void move_point_par_coord(object* coordinate, double value) {
    if (coordinate->parents.size() < 2) return;
    object *point = coordinate->parents[0], *axes = coordinate->parents[1];
    if (!point || !axes || point->settings.sticky) return;
    double& former = coordinate->values[0].info.rayon;
    const bool second = coordinate->math_info.format() == 1;
    valeur& place = point->values[0];
    const RPoint origin = at(value_of(axes)), unit = at(value_of(axes, 1)),
                 arm = at(place) - origin;
    if (coordinate->math_info.typeunite() == 0) {
        put(place, at(place) + (value - former) * at(value_of(axes, second ? 2 : 1)));
    } else if (second) {  // the angle, anticlockwise on the screen
        value *= convert_ratio(coordinate);
        put(place, origin + turned(arm, std::cos(value - former), -std::sin(value - former)));
    } else if (is_null(arm)) {
        put(place, origin + value * norm(unit) * std::numbers::sqrt2 / 2 * RPoint{1, -1});
    } else {
        put(place, origin + value * norm(unit) / norm(arm) * arm);
    }
    place.infini_inexist_indetermine = 0;
    point->flags &= ~(FLAG_INFINITY | FLAG_UNDEFINED);
    former = value;
    const RPoint wanted = at(place);
    const_obj(point);
    // Where its construction keeps the point from going there the coordinate says so.
    if (drag.placed_text == coordinate && !(norm1(at(place) - wanted) < 1e-6))
        drag.placed_text = nullptr;
}

}  // namespace tirva
