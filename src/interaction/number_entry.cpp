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
#include "figure/types.h"
#include "figure/unit_factors.h"
#include "kinds/line_crossings.h"
#include "measures/entry_rules.h"
#include "measures/equations.h"
#include "measures/state.h"
#include "measures/units.h"
#include "platform/codes.h"
#include "texts/tables.h"

#include <algorithm>
#include <cctype>
#include <cmath>

namespace tirva {
namespace {

constexpr int MOST_DIGITS = 10;

// Whichever the keyboard has.
bool is_separator(std::uint32_t key) {
    return key == '.' || key == ',';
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
    number = without_thousands(std::move(number));
    std::replace(number.begin(), number.end(), lang.pt_decimal, '.');
    double read = 0;
    read_number(number, read);
    return read;
}

bool has_exponent(const std::string& digits) {
    return digits.find('E') != std::string::npos;
}
std::size_t point_in(const std::string& digits) {
    return std::min(digits.find(lang.pt_decimal), digits.size());
}
int whole_digits(const std::string& digits) {
    return int(std::count_if(digits.begin(), digits.begin() + point_in(digits), is_digit));
}
int decimals_in(const std::string& digits) {
    return std::max(0, int(digits.size() - point_in(digits)) - 1);
}

// What its box would hold. Where the keys go on is known only from the first one on, which makes
// the number the active text; until then they go on at the end. Of several, none is active.
Draft shown_digits(const object* obj) {
    const TErec& te = *obj->text();
    const std::size_t length = length_of_number(te.text);
    Draft digits(te.text.substr(0, length ? length : te.text.starts_with('-')), te.style);
    if (obj == build.info->active_text || (build.info->selection->size() > 1 && te.sel_end > 0))
        digits.select(te.sel_start, te.sel_end);
    return digits;
}

// A number shown with an exponent is typed on behind all the digits of its whole part.
Draft typed_digits(const object* obj) {
    Draft digits = shown_digits(obj);
    if (!has_exponent(digits.text())) return digits;
    const double value = value_of(obj).info.rayon / convert_ratio(obj);
    return regrouped(Draft(number_text(value, "%.0f"), digits.style().style));
}

// Zeros in front go, so the places count from the end.
void write(object* obj, const Draft& digits) {
    obj->display_flags &= ~DISPLAY_KEEPS_VALUE;
    set_decimals(obj, decimals_in(digits.text()));
    format_number(obj, without_thousands(digits.text()));
    TErec& te = *obj->text();
    const int moved = te.sel_end - digits.size();
    te.sel_start = std::max(0, digits.start() + moved);
    te.sel_end = std::max(0, digits.end() + moved);
    if (!is_coordinate(obj)) return;
    drag.placed_text = obj;  // a minus sign alone, too
    move_point_par_coord(obj, value_of_digits(digits.text()));
}

void step_digit(object* obj, const Draft& digits, int direction) {
    const Draft next = stepped(digits, direction);
    const double value = std::abs(value_of_digits(next.text()));
    if (decimals_in(next.text()) + (value == 0 ? 0 : std::log10(value)) < MOST_DIGITS)
        write(obj, next);
}

void change_decimals(object* obj, const Draft& digits, int change) {
    const bool free = obj->construction == &classe_nombre;
    const int count = (free ? decimals_in(digits.text()) : decimals(obj)) + change;
    if (count < 0 || count > MOST_DECIMALS ||
        (change > 0 && whole_digits(digits.text()) >= MOST_DIGITS))
        return;
    set_decimals(obj, count);
    if (!free) return;  // written anew when it is computed
    // In another unit it has more digits than it shows, until one is taken away: files keep these.
    const bool rounded = obj->display_flags & DISPLAY_KEEPS_VALUE;
    const double value = rounded ? value_of(obj).info.rayon / convert_ratio(obj)
                                 : value_of_digits(digits.text());
    if (change < 0) obj->display_flags &= ~DISPLAY_KEEPS_VALUE;
    format_number(obj, value_text(value, count));
    TErec& te = *obj->text();
    if (change < 0) te.sel_start = te.sel_end = std::min(digits.caret(), te.sel_end);
}

void type_key(object* obj, Draft digits, std::uint32_t key) {
    const bool selected = digits.start() < digits.end();
    if (key == KEY_BACKSPACE) {
        if (!selected) digits.select(digits.before(digits.caret()), digits.caret());
        digits.replace("");
        return write(obj, regrouped(digits));
    }
    const std::string& text = digits.text();
    const bool in_decimals = digits.start() > int(point_in(text));
    const bool full =
        in_decimals ? decimals_in(text) >= MOST_DECIMALS : whole_digits(text) >= MOST_DIGITS;
    if (is_digit(key) && !selected && full) return;
    if (key == '-' && text == "0") digits.select(0, 1);
    digits.replace(std::string(1, is_separator(key) ? lang.pt_decimal : char(key)));
    if (begins_a_number(digits.text())) write(obj, regrouped(digits));
}

// Numbers and coordinates.
void manage_key_entry_NB(object* obj, std::uint32_t key) {
    if (!obj->text()) return;
    Draft digits = typed_digits(obj);
    const std::string& text = digits.text();
    const bool negates =
        key == '-' && is_typed(obj) && !text.starts_with('-') && (digits.end() == 0 || text == "0");
    if (key == '+' || (key == KEY_RIGHT && digits.start() == digits.size()))
        return change_decimals(obj, digits, 1);
    if (key == '-' && !negates) return change_decimals(obj, digits, -1);
    if (!is_typed(obj)) return;
    if (obj != build.info->active_text || key == KEY_UP || key == KEY_DOWN)
        drag.typed.goes_on = false;
    if (key == KEY_UP || key == KEY_DOWN) return step_digit(obj, digits, key == KEY_UP ? 1 : -1);
    if (key != KEY_LEFT && key != KEY_RIGHT) return type_key(obj, digits, key);
    const bool right = key == KEY_RIGHT, selected = digits.start() < digits.end();
    const int edge = right ? digits.end() : digits.start();
    TErec& te = *obj->text();
    te.sel_start = te.sel_end = selected ? edge : right ? digits.after(edge) : digits.before(edge);
}

// The nearest place on the point's curve where it meets the places that have a typed value. Where
// it doesn't, and for a free point, the nearest of these.
RPoint on_its_curve(const object* point, object& places, RPoint nearest, RPoint from) {
    object* curve = point->construction == &classe_ptsur ? point->parents[0] : nullptr;
    if (!curve || !curve->type->point_on) return nearest;
    const auto strays = [&](RPoint p) {  // when the point is put there
        valeur place{p.x, p.y};
        point_param param = point->param;  // of axes it keeps to one
        curve->type->point_on(curve, &place, param, PT_FROM_POSITION);
        return norm(at(place) - p);
    };
    inter_info found;
    cross(curve, &places, nullptr, INTER_ALL, &found);
    std::erase_if(found.val, [](const valeur& p) { return p.infini_inexist_indetermine != 0; });
    if (strays(nearest) < 1e-6) found.val.push_back({nearest.x, nearest.y});  // a side runs along
    // Of two as near as each other it takes the one on the side that it came from.
    std::ranges::sort(found.val, {}, [&](const valeur& p) {
        return norm(at(p) - from) + 1e-6 * norm(at(p) - drag.typed.from);
    });
    for (const valeur& p : found.val)
        if (strays(at(p)) < 1e-6 * (1 + norm(at(p)))) return at(p);
    // A locus may be too steep there for its samples.
    return is_type(curve, TYPE_LOCUS) && !found.val.empty() ? at(found.val[0]) : nearest;
}

// Where the point of a coordinate goes from a place to give it this value.
RPoint place_with_value(const object* coordinate, double value, RPoint from) {
    const object* axes = coordinate->parents[1];
    const bool second = coordinate->math_info.format() == 1;
    const RPoint origin = at(value_of(axes)), x = at(value_of(axes, 1)), y = at(value_of(axes, 2));
    RPoint arm = from - origin, nearest;
    object places;  // that have the value: a line, ray or circle
    places.values.resize(2);
    put(places.values[0], origin);
    if (coordinate->math_info.typeunite() == 0) {
        const RPoint unit = second ? y : x, along = second ? x : y, foot = origin + value * unit;
        places.type = &droite_type;
        put(places.values[0], foot);
        put(places.values[1], along);
        nearest = foot + det(unit, arm) / det(unit, along) * along;
    } else if (second) {  // the angle, anticlockwise on the screen
        const RPoint direction = turned(x, std::cos(value), -std::sin(value));
        places.type = &demidroite_type;
        put(places.values[1], direction);
        nearest = origin + norm(arm) / norm(direction) * direction;
    } else {
        if (is_null(arm)) arm = drag.typed.from - origin;
        if (is_null(arm)) arm = {1, -1};
        const double radius = value * norm(x);
        places.type = &cercle_type;
        places.values[1].info.rayon = std::abs(radius);
        nearest = origin + radius / norm(arm) * arm;
    }
    return on_its_curve(coordinate->parents[0], places, nearest, from);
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

Draft regrouped(const Draft& number) {
    const std::string digits = without_thousands(number.text());
    const std::string grouped = has_exponent(digits) ? digits : with_thousands(digits);
    if (grouped == number.text()) return number;
    const auto moved = [&](int place) {
        int left = int(without_thousands(number.text().substr(0, place)).size());
        for (place = 0; left > 0; ++place) left -= grouped[place] != lang.sep_milliers;
        return place;
    };
    Draft whole(grouped, number.style().style);
    whole.select(moved(number.anchor()), moved(number.caret()));
    return whole;
}

Draft stepped(const Draft& number, int direction) {
    std::string text = number.text();
    int start = number.start(), end = number.end();
    if (!whole_number(text)) text = "0", start = end = 1;
    TraitementNombre(text, start, end, direction < 0);
    Draft changed(text.substr(0, length_of_number(text)), number.style().style);
    changed.select(start, end);
    return regrouped(changed);
}

std::pair<int, int> selection_in(const object* number) {
    const Draft digits = shown_digits(number);
    if (has_exponent(digits.text())) return {digits.size(), digits.size()};
    return {digits.start(), digits.end()};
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
    valeur& place = point->values[0];
    const RPoint stood = at(place);
    typed_coordinate& typed = drag.typed;
    if (typed.identity != coordinate->identity || !(norm1(stood - typed.to) < 1e-6))
        typed = {coordinate->identity, false, stood, stood};
    const RPoint from = typed.goes_on ? typed.from : stood;
    if (coordinate->math_info.typeunite() && coordinate->math_info.format())
        value *= convert_ratio(coordinate);
    const RPoint wanted = place_with_value(coordinate, value, from);
    if (!std::isfinite(norm1(wanted))) return;  // the axes have collapsed
    put_place(place, wanted);
    point->flags &= ~(FLAG_INFINITY | FLAG_UNDEFINED);
    coordinate->values[0].info.rayon = value;
    const_obj(point);
    // Where its construction keeps the point from going there the coordinate says so.
    if (drag.placed_text == coordinate && !(norm1(at(place) - wanted) < 1e-6))
        drag.placed_text = nullptr;
    if (!typed.goes_on && norm1(at(place) - stood) > 1e-6) typed.from = stood;
    typed.to = at(place);
    typed.goes_on = true;
}

}  // namespace tirva
