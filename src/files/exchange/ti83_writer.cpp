// Figures for the TI-83 Plus. The calculator builds everything from points, so that one object may
// need several records: guide points, sides, angles.
#include "base/interface_text.h"
#include "base/lists.h"
#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "editing/intersection_sets.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/unit_factors.h"
#include "files/exchange/exchange.h"
#include "files/exchange/ti83_file.h"
#include "files/exchange/which_numbers.h"
#include "files/exchange/writing.h"
#include "files/reading_back.h"
#include "kinds/line_crossings.h"
#include "kinds/lines.h"
#include "platform/alerts.h"

#include <algorithm>
#include <numbers>

namespace tirva {

namespace {

using std::numbers::pi;

constexpr int REFUSED = -1, NO_RECORD = -2;  // in place of a record's number
constexpr double GUIDE_DISTANCE = 3.2;       // units
constexpr int BYTE_2 = TI_PARENT, BYTE_3 = TI_PARENT + 1, BYTE_4 = TI_PARENT + 2;

RPoint place_of(const object* obj) {
    return at(value_of(obj));
}

bool is_whole(double value) {
    return !(std::abs(std::floor(value) - value) > 1e-13);
}

bool is_in_compass(const object* obj) {
    return obj->macro_application && obj->macro_application->macro.get() == &classe_compas;
}

bool all_points(const std::vector<object*>& parents) {
    return std::ranges::all_of(parents, [](const object* p) { return is_type(p, TYPE_POINT); });
}

// As the tables have it: "a+b" for "a + b", and for "a+a" with its one operand twice.
std::string formula_of(const object* calculation) {
    std::string formula = calculation->formule_str;
    std::erase(formula, ' ');
    if (formula.size() != 3) return formula;
    if (formula[2] != 'a' + int(calculation->parents.size()) - 1) return {};
    return formula.replace(2, 1, "b");
}

std::string TI83_ftoa(double value) {
    if (!(std::abs(value) < 204.8) && value != -204.8) return value < 0 ? "-###" : "###";
    return number_text(value, is_whole(value) ? "%.f" : "%.1f");
}

class figure_writer {
public:
    explicit figure_writer(const ti83_format& written) : format(written), v2(written.number == 2) {
        const RPoint x = axes ? at(value_of(axes, 1)) : RPoint{1, 0},
                     y = axes ? at(value_of(axes, 2)) : RPoint{0, -1};
        if (axes && x.x > EPSILON) U = x.x;
        upright = x.x > 0 && y.y < 0 && std::abs(x.y) + std::abs(y.x) < 1e-6;
        write_axes();
    }

    // Appends the records of an object. False, and none of them stays, when it is refused.
    bool TI83_object_to_string(const object* obj) {
        if (full) return false;
        const std::size_t before = records.size();
        lacks_parent = false;
        const int number = translate(obj);
        if (number >= 0 && is_type(obj, TYPE_POINT) && has_name(obj)) write_label(obj, number);
        const bool accepted = number != REFUSED && !lacks_parent;
        full = accepted && records.size() > TI83_MOST_RECORDS;
        if (!accepted || full) {
            records.resize(before);
            return false;
        }
        if (number < 0) return true;
        numbers.emplace(obj, number);
        return true;
    }

    ti83_figure figure() const { return {&format, {records.begin(), records.end()}}; }

    bool full = false;  // an object found no room, and all later ones are refused

private:
    struct placed_record : ti83_object {
        RPoint a, b;  // a point; two points of a line; centre and point of a circle
    };

    // ---- records

    int add(int category, int subtype, int flags, std::initializer_list<int> parents = {}) {
        placed_record& r = records.emplace_back();
        r[TI_CATEGORY] = category;
        r[TI_SUBTYPE] = subtype;
        r[TI_FLAGS] = flags;
        std::fill_n(&r[TI_PARENT], 3, TI_NONE);
        std::ranges::copy(parents, &r[TI_PARENT]);
        return int(records.size()) - 1;
    }

    // By the row of the format that reads as this class on these parents.
    int add(const construct_class* c, const std::vector<int>& parents, int flags,
            std::string_view formula = {}) {
        const auto fits = [&](const ti83_row& row) {
            if (row.construction != c || row.formula != formula ||
                (row.parents.size() + 1) / 3 != parents.size() ||
                std::ranges::count(row.parents, ' ') + 1 < std::ssize(parents))
                return false;
            for (std::size_t i = 0; i < parents.size(); i++)
                if (!(records[parents[i]][TI_CATEGORY] & categories_of(row.parents[3 * i + 1])))
                    return false;
            return true;
        };
        const auto row = std::ranges::find_if(format.rows, fits);
        lacks_parent |= row == format.rows.end();
        if (lacks_parent) return add(0, 0, 0);
        const int number = add(row->category, row->subtype, flags);
        for (std::size_t i = 0; i < parents.size(); i++)
            records[number][row->parents[3 * i] - '0'] = parents[i];
        return number;
    }

    placed_record& last() { return records.back(); }

    int of(const object* obj) {
        const auto found = numbers.find(obj);
        lacks_parent |= found == numbers.end();
        return lacks_parent ? 0 : found->second;
    }

    std::vector<int> of(const std::vector<object*>& objects) {
        std::vector<int> found;
        for (const object* obj : objects) found.push_back(of(obj));
        return found;
    }

    int TI83_profile(const object* obj) const {
        if (!obj) return format.made;
        const object_settings& s = obj->settings;
        const bool dotted =
            (is_type(obj, TYPE_POINT) && s.graph_type == 0) || s.dot_style.lg != s.dot_style.cycle;
        return format.made | (s.visible && obj->final_number ? format.visible : 0) |
               (dotted ? format.dotted : 0);
    }

    void TI83_herit_movable() {
        const auto moves = [&](int n) {
            return n == TI_NONE || records[n][TI_FLAGS] & format.movable;
        };
        if (std::all_of(&last()[TI_PARENT], &last()[TI_FLAGS], moves))
            last()[TI_FLAGS] |= format.movable;
    }

    // Bytes 2 and 3 repeat the two points of the line or circle in byte 4.
    void repeat_points() {
        if (v2 && !lacks_parent) std::copy_n(&records[last()[BYTE_4]][BYTE_2], 2, &last()[BYTE_2]);
    }

    void put_text(int first, std::string_view codes) { std::ranges::copy(codes, &last()[first]); }

    // ---- coordinates

    double exact(double v, int axis) const { return origin[axis] + v * 10 * format.per_pixel / U; }

    int TI83_computesPosToLong(double v, int axis) const {
        return v2 ? to_pixel(exact(v, axis)) : std::clamp(to_int(exact(v, axis)), -2048, 2032);
    }

    // second: of the record's two points. coarse: format 1 has it in whole pixels, too.
    void TI83_setVal(RPoint place, bool second = false, bool coarse = true) {
        (second ? last().b : last().a) = place;
        for (int axis : {0, 1}) {
            const int i = 2 * second + axis,
                      raw = TI83_computesPosToLong(axis ? place.y : place.x, axis);
            last().field(format.place + i * format.place_size, format.place_size, raw);
            if (!v2 && coarse) last().field(TI_COLUMN + i, 1, (raw + 8) >> 4);
        }
    }

    TMPOINT pixel_of(RPoint place) const {
        const int half = v2 ? 0 : 8, shift = v2 ? 8 : 4;
        return {(to_pixel(exact(place.x, 0)) + half) >> shift,
                (to_pixel(exact(place.y, 1)) + half) >> shift};
    }

    static bool inTextScreenRectangle(TMPOINT pixel) {
        return std::min(pixel.x, pixel.y) >= -128 && std::max(pixel.x, pixel.y) <= 127;
    }

    void put_position(TMPOINT pixel, int indent = 0) {
        last().field(TI_COLUMN, 1, pixel.x + indent);
        last().field(TI_ROW, 1, pixel.y);
    }

    // ---- what other records stand on

    int TI83_setFreePoint(RPoint place, int flags) {
        const int number = add(&classe_point, {}, flags | format.free);
        TI83_setVal(place);
        return number;
    }

    int TI83_setFakePoint(int code, RPoint place, std::initializer_list<int> parents = {}) {
        const int number = add(TI_POINT, v2 ? 1 : 2, 1, parents);
        if (v2) TI83_setVal(place);
        if (v2) last()[TI_CODE] = code;
        return number;
    }

    // The origin falls on a whole pixel in format 2, and all else moves with it.
    void write_axes() {
        const RPoint centre = axes ? place_of(axes->prev) : RPoint();
        if (v2)
            for (int axis : {0, 1})
                origin[axis] -= TI83_computesPosToLong(axis ? centre.y : centre.x, axis) & 255;
        TI83_setFreePoint(centre, TI83_profile(axes ? axes->prev : nullptr));
        const double reach = v2 ? GUIDE_DISTANCE * U : 512;
        const RPoint ends[] = {centre + RPoint{reach, 0}, centre - RPoint{0, reach}};
        if (v2)
            for (RPoint end : ends) TI83_setFakePoint(0, end);
        for (int axis : {0, 1}) {
            add(TI_LINE, v2 ? 1 + axis : 1, TI83_profile(axes) | format.free, {0, axis + v2});
            last().a = centre;
            last().b = ends[axis];
            if (!v2) {
                TI83_setVal(centre);
                TI83_setVal(ends[axis], true);
                continue;
            }
            last()[TI_CODE] = axis ? 4 : 1;
            // Its ends on the screen.
            last()[7 - axis] = last()[9 - axis] = records[0][axis ? 7 : 10];
            last()[8 + axis] = axis ? 63 : 95;
        }
    }

    // Each segment is written once. Where its direction counts and the one that is there runs the
    // other way, a second one is.
    int TI83_setUniqueSegment(const object* from, const object* to, int flags,
                              bool directed = false) {
        const int a = of(from), b = of(to);
        for (bool reversed : {false, true})
            for (placed_record& r : records)
                if (r[TI_CATEGORY] == TI_SEGMENT && r[BYTE_2] == (reversed ? b : a) &&
                    r[BYTE_3] == (reversed ? a : b) && !(reversed && directed)) {
                    if (!lacks_parent) r[TI_FLAGS] |= flags & format.visible;
                    return int(&r - records.data());
                }
        return add_segment(a, b, flags);
    }

    int add_segment(int a, int b, int flags) {
        const int number = add(&classe_segment, {a, b}, flags);
        TI83_herit_movable();
        put_points(records[a].a, records[b].a, !v2);
        if (v2) last()[TI_CODE] = 1;
        return number;
    }

    void put_points(RPoint a, RPoint b, bool in_file, bool coarse = true) {
        last().a = a;
        last().b = b;
        if (!in_file) return;
        TI83_setVal(a, false, coarse);
        TI83_setVal(b, true, coarse);
    }

    static std::pair<object*, object*> ends_of(const object* obj, int side) {
        const std::size_t n = obj->parents.size(), first = is_polygon(type_of(obj)) ? side % n : 0;
        return {obj->parents[first], obj->parents[(first + 1) % n]};
    }

    // part: the side, or the axis from 1. The calculator's axes are upright.
    int TI83_getIndiceOfStraightObject(const object* obj, int part, bool directed = false) {
        if (is_type(obj, TYPE_AXES)) {
            lacks_parent |= !upright;
            return format.x_axis + (part == 2);
        }
        if (!has_sides(type_of(obj))) return of(obj);
        const auto [from, to] = ends_of(obj, part);
        return TI83_setUniqueSegment(from, to, format.made, directed);
    }

    int TI83_setUniqueAngle(int vertex, int a, int b) {
        for (const placed_record& r : records)
            if (r[TI_CATEGORY] == TI_MEASURE && r[TI_SUBTYPE] == 4 && r[BYTE_2] == vertex &&
                r[BYTE_3] == a && r[BYTE_4] == b)
                return int(&r - records.data());
        return add(TI_MEASURE, 4, 0, {vertex, a, b});
    }

    // A line or circle on one point needs a second one. A hidden point on it that only serves to
    // make its images can be that one.
    const object* internal_point_of(const object* curve) const {
        const auto isInternalPointOn = [&](const object* point) {
            const RPoint away = place_of(point) - place_of(curve);
            return point->construction == &classe_ptsur && !point->settings.visible &&
                   norm(away) > U / 2 && norm(away) < 50 * U &&
                   (is_type(curve, TYPE_CIRCLE) || scal(away, at(value_of(curve, 1))) > 0) &&
                   std::ranges::all_of(point->children, is_a_transformation, &object::construction);
        };
        const construct_class* classes[] = {&classe_droite, &classe_demidroite, &classe_cercle};
        if (!v2 || curve->parents.size() != 1 || !contains(classes, curve->construction))
            return nullptr;
        const auto found = std::ranges::find_if(curve->children, isInternalPointOn);
        return found == curve->children.end() ? nullptr : *found;
    }

    int second_point_of(const object* curve) {
        if (curve->parents.size() > 1) return of(curve->parents[1]);
        RPoint away = is_type(curve, TYPE_CIRCLE) ? RPoint{value_of(curve, 1).info.rayon, 0}
                                                  : at(value_of(curve, 1));
        if (const double length = norm(away);
            !is_type(curve, TYPE_CIRCLE) && (length < U / 2 || length > 50 * U))
            away = GUIDE_DISTANCE * U / length * away;  // the file's coordinates would bend it
        const object* internal = internal_point_of(curve);
        return TI83_setFreePoint(internal ? place_of(internal) : place_of(curve) + away,
                                 TI83_profile(curve));
    }

    // ---- objects. Each answers the record that stands for it.

    int translate(const object* obj) {
        if (axes && obj == axes->prev) return 0;
        if (obj == axes || is_type(obj, TYPE_GRID, TYPE_INTERSECTION)) return NO_RECORD;
        // clang-format off
        switch (type_of(obj)) {
            case TYPE_POINT:                       return write_point(obj);
            case TYPE_SEGMENT: case TYPE_VECTOR:   return TI83_setUniqueSegment(obj->parents[0], obj->parents[1], TI83_profile(obj));
            case TYPE_TRIANGLE: case TYPE_POLYGON: return write_polygon(obj);
            case TYPE_LINE: case TYPE_RAY:         return write_line(obj);
            case TYPE_CIRCLE:                      return write_circle(obj);
            case TYPE_LOCUS:                       return write_locus(obj);
            case TYPE_TEXT:                        return write_text(obj);
            case TYPE_NUMBER:                      return write_number(obj);
            case TYPE_EQUATION:                    return write_equation(obj);
            case TYPE_SPRING:                      return write_spring(obj);
            default:                               return REFUSED;
        }
        // clang-format on
    }

    int write_point(const object* obj) {
        const construct_class* c = obj->construction;
        if (c == &classe_point || (c == &classe_ptsur && is_type(obj->parents[0], TYPE_GRID)))
            return TI83_setFreePoint(place_of(obj), TI83_profile(obj));
        if (c == &classe_ptsur) return write_point_on(obj);
        if (is_in_compass(obj) && (c == &classe_milieu || c == &classe_symetrique))
            return NO_RECORD;
        const int number = c == &classe_ptint       ? write_crossing(obj)
                           : c == &classe_milieu    ? write_midpoint(obj)
                           : is_a_transformation(c) ? write_image(obj)
                                                    : REFUSED;
        if (number == REFUSED) return REFUSED;
        last().a = place_of(obj);
        if (v2 || c == &classe_ptint) TI83_setVal(place_of(obj), false, false);
        return number;
    }

    int write_point_on(const object* obj) {
        const object* carrier = obj->parents[0];
        if (internal_point_of(carrier) == obj) return records[of(carrier)][BYTE_3];
        const int part = is_polygon(type_of(carrier)) ? std::max(pt_on_polygon_side(obj), 0)
                                                      : obj->math_info.index();
        const int on = TI83_getIndiceOfStraightObject(carrier, part);
        const int number = add(&classe_ptsur, {on}, TI83_profile(obj) | format.movable);
        repeat_points();
        const RPoint m = place_of(obj), a = records[on].a, b = records[on].b;
        TI83_setVal(m);
        if (!v2 && is_type(carrier, TYPE_AXES)) {
            const RPoint along = 10 / U * (m - a);
            const int pixels = part == 2 ? to_int(along.y) : to_pixel(along.x);
            last().field(part == 2 ? 9 : 8, 1, pixels < -128 ? 0 : pixels);
        } else {
            last().field(v2 ? 15 : 14, 2,
                         is_type(carrier, TYPE_CIRCLE) ? turn_to(m, a, b)
                         : v2                          ? ratio_to(m, a, b)
                                                       : ratio_to(m, b, a));
        }
        return number;
    }

    int turn_to(RPoint m, RPoint centre, RPoint start) const {
        return v2 ? to_pixel((angle(m - centre) - angle(start - centre)) / pi * 1800)
                  : to_pixel(positive_turn(angle(m - centre)) / pi * 180) % 360;
    }

    // In 256ths of the way.
    static int ratio_to(RPoint m, RPoint from, RPoint to) {
        const double d1 = norm(m - from), d2 = norm(m - to), length = norm(to - from);
        return length > 0 ? to_pixel((d2 <= length || d2 <= d1 ? 256 : -256) * d1 / length) : 0;
    }

    int write_crossing(const object* obj) {
        const object* set = obj->parents[0];
        object *c0 = set->parents[0], *c1 = set->parents[1];
        if (is_type(c0, TYPE_LOCUS) || is_type(c1, TYPE_LOCUS)) return REFUSED;
        const bool round = is_type(c1, TYPE_CIRCLE);
        const int i = obj->math_info.word >> 16 & 255, j = obj->math_info.word & 255;
        const auto curve = [&](const object* c, int part) {
            return TI83_getIndiceOfStraightObject(c, part + is_type(c, TYPE_AXES), round);
        };
        int first = curve(c0, j);
        // A circle through an end of a shared side would make this the other crossing.
        if (round && has_sides(type_of(c0)) && !has_pt_commun(set) &&
            norm(place_of(obj) - place_of(c1->parents.back())) < 1e-6)
            first = add_segment(records[first][BYTE_2], records[first][BYTE_3], format.made);
        const int second = curve(c1, i);
        const int number = add(TI_POINT, format.crossing, TI83_profile(obj), {first, second});
        if (!round) return number;

        // Beside a common point the number may mean the other crossing.
        valeur both[2];
        cross(c0, c1, both, INTER_ROW << 16 | j);
        const auto off = [&](const object* point, int k) {
            return norm(place_of(point) - at(both[k]));
        };
        const bool solution = obj->flags & FLAG_UNDEFINED || off(obj, 0) == off(obj, 1)
                                  ? i
                                  : off(obj, 1) < off(obj, 0);
        const object* common = has_pt_commun(set);
        if (common && has_sides(type_of(c0)) && (is_polygon(type_of(c0)) || first != of(c0)))
            if (const auto [from, to] = ends_of(c0, j); common != from && common != to)
                common = nullptr;
        if (common && off(common, !solution) < 1e-6) {
            last()[TI_SUBTYPE] += 3;
            last()[BYTE_4] = of(common);
        } else {
            const bool along =
                v2 ? !has_sides(type_of(c0))
                   : c0->construction == &classe_droite || is_type(c0, TYPE_RAY, TYPE_AXES);
            last()[TI_SUBTYPE] += solution == along ? 2 : 1;
        }
        return number;
    }

    static std::pair<object*, object*> two_points_of(const object* obj) {
        if (obj->parents.size() > 1) return {obj->parents[0], obj->parents[1]};
        return ends_of(obj->parents[0], obj->math_info.index());
    }

    int write_midpoint(const object* obj) {
        const auto [a, b] = two_points_of(obj);
        const int side =
            v2 && obj->parents.size() == 1 ? TI83_setUniqueSegment(a, b, format.made) : TI_NONE;
        const int number = add(&classe_milieu, {of(a), of(b)}, TI83_profile(obj));
        last()[BYTE_4] = side;
        return number;
    }

    int write_image(const object* obj) {
        const construct_class* c = obj->construction;
        const std::vector<object*>& p = obj->parents;
        const int source = of(p[0]);
        int flags = TI83_profile(obj);
        if (p[0]->construction == &classe_ptsur && records[source][TI_SUBTYPE] == 0)
            flags ^= format.visible;
        if (!is_type(p[0], TYPE_POINT)) return REFUSED;
        if (c == &classe_symetriquedr)
            return is_type(p[1], TYPE_LINE, TYPE_RAY, TYPE_SEGMENT, TYPE_AXES)
                       ? add(c,
                             {source, TI83_getIndiceOfStraightObject(p[1], obj->math_info.index())},
                             flags)
                       : REFUSED;
        if (c == &classe_translation)
            return v2 ? add(TI_POINT, 16, flags,
                            {TI83_getIndiceOfStraightObject(p[1], 0, true), source})
                      : add(c, {source, of(p[1]->parents[0]), of(p[1]->parents[1])}, flags);
        if (p.size() != 5) return add(c, of(p), flags);
        const std::vector<int> n = of(p);
        if (p[3] == p[2] || p[3] == p[4]) return REFUSED;
        if (v2)
            return add(TI_POINT, 17, flags, {n[1], n[0], TI83_setUniqueAngle(n[3], n[2], n[4])});
        return add(TI_POINT, 14, flags,
                   {n[0], n[1], add(TI_POLYGON, 3, flags & ~format.made, {n[2], n[3], n[4]})});
    }

    void write_label(const object* point, int number) {
        add(&classe_label, {number}, TI83_profile(point) | format.movable);
        const RPoint offset = 10 / U * (at(text_place(point)) - place_of(point));
        const bool undefined = point->flags & FLAG_UNDEFINED;
        last().field(9, 1, undefined ? 3 : to_int(offset.x) + v2);
        last().field(10, 1, undefined ? -4 : to_int(offset.y) + v2);
        const std::string name = to_TI83_text(point->text()->text).substr(0, v2 ? 5 : 6);
        last()[TI_WIDTH] = v2 ? TI83_getStringSize(name) : 4 * name.size();
        put_text(11, name);
    }

    int write_polygon(const object* obj) {
        const std::vector<int> n = of(obj->parents);
        if (n.size() != 3 && n.size() != 4) return REFUSED;
        const int flags = TI83_profile(obj);
        std::vector<int> sides;
        for (std::size_t i = 0; i < n.size(); i++) {
            const auto [from, to] = ends_of(obj, int(i));
            sides.push_back(TI83_setUniqueSegment(from, to, flags));
        }
        if (n.size() == 3)
            add(&classe_triangle, n, flags);
        else if (v2)
            add(TI_POLYGON, 1, flags, {n[0], n[1], TI83_getIndiceOfStraightObject(obj, 2, true)});
        else
            add(TI_POLYGON, 1, flags,
                {add(TI_POLYGON, 2, flags & ~format.made, {n[0], n[1], n[2]}), n[3]});
        if (!v2) last()[9] = TI_NONE;
        std::ranges::copy(sides, &last()[6]);
        if (v2 && n.size() == 4) std::copy_n(&n[2], 2, &last()[11]);
        TI83_herit_movable();
        return int(records.size()) - 1;
    }

    int write_line(const object* obj) {
        const construct_class* c = obj->construction;
        if (c == &classe_parallele || c == &classe_perpendiculaire) return write_line_along(obj);
        if (c == &classe_mediatrice) return write_perpendicular_bisector(obj);
        if (c == &classe_bissectrice) return write_bisector(obj);
        const int first = of(obj->parents[0]), second = second_point_of(obj);
        const int number = add(&classe_droite, {first, second}, TI83_profile(obj));
        put_points(records[first].a, records[second].a, true, false);
        TI83_herit_movable();
        return number;
    }

    // A parallel or a perpendicular.
    int write_line_along(const object* obj) {
        const bool across = obj->construction == &classe_perpendiculaire;
        const int point = of(obj->parents[0]);
        const int base = TI83_getIndiceOfStraightObject(obj->parents[1], part_in_use(obj), true);
        const RPoint a = records[point].a, along = records[base].b - records[base].a;
        const RPoint b = a + (!across ? along : v2 ? -perpendicular(along) : perpendicular(along));
        const int guide =
            v2 ? TI83_setFakePoint(across ? GUIDE_ACROSS : GUIDE_ALONG, b,
                                   {records[base][BYTE_2], records[base][BYTE_3], point})
               : 0;
        const int number = add(obj->construction, {point, base}, TI83_profile(obj));
        if (v2) last()[BYTE_3] = guide;
        put_points(a, b, !v2, false);
        return number;
    }

    int write_perpendicular_bisector(const object* obj) {
        const auto [from, to] = two_points_of(obj);
        const int a = of(from), b = of(to);
        const RPoint middle = (place_of(from) + place_of(to)) / 2,
                     across = perpendicular(place_of(to) - place_of(from));
        if (v2) {
            const int side = obj->parents.size() == 1
                                 ? TI83_setUniqueSegment(from, to, format.made, true)
                                 : TI_NONE;
            const int first = TI83_setFakePoint(GUIDE_MIDDLE, middle, {a, b});
            const int second = TI83_setFakePoint(GUIDE_ACROSS, middle - across, {a, b, first});
            add(TI_LINE, 0, TI83_profile(obj), {first, second, side});
        } else {
            add(&classe_mediatrice, {a, b}, TI83_profile(obj));
        }
        put_points(middle, v2 ? middle - across : middle + across, !v2, false);
        return int(records.size()) - 1;
    }

    int write_bisector(const object* obj) {
        const std::vector<int> n = of(obj->parents);
        const RPoint vertex = place_of(obj->parents[1]), u = place_of(obj->parents[0]) - vertex,
                     w = place_of(obj->parents[2]) - vertex;
        if (v2) {
            const double direction = (angle(u) + angle(w)) / 2;
            const RPoint end =
                vertex + GUIDE_DISTANCE * U * RPoint{std::cos(direction), std::sin(direction)};
            add(TI_LINE, 0, TI83_profile(obj),
                {n[1], TI83_setFakePoint(GUIDE_BISECTOR, end, {n[1], n[0], n[2]})});
            put_points(vertex, end, false);
        } else {
            const RPoint even = norm(w) / norm(u) * u;  // as long as the other arm
            add(&classe_bissectrice, n, TI83_profile(obj));
            put_points(vertex,
                       vertex + (scal(u, w) >= 0 ? (even + w) / 2 : perpendicular((even - w) / 2)),
                       true, false);
        }
        return int(records.size()) - 1;
    }

    // The compass makes its second point by a midpoint and a symmetry; the calculator knows the
    // tool.
    int write_circle(const object* obj) {
        const int centre = of(obj->parents[0]);
        const object* through = obj->parents.back();
        const bool compass = is_in_compass(obj) && through->construction == &classe_symetrique;
        const int second =
            compass ? TI83_setFakePoint(
                          GUIDE_ALONG, place_of(through),
                          {of(through->parents[0]), of(through->parents[1]->parents[0]), centre})
                    : second_point_of(obj);
        const int number = add(&classe_cercle, {centre, second}, TI83_profile(obj));
        if (compass && v2)
            for (const object* given : obj->macro_application->initial_objects)
                if (is_type(given, TYPE_SEGMENT)) last()[BYTE_4] = of(given);
        put_points(records[centre].a, compass ? place_of(through) : records[second].a, false);
        TI83_herit_movable();
        return number;
    }

    int write_locus(const object* obj) {
        const object *driving = obj->parents.front(), *traced = obj->parents.back();
        if (driving->construction != &classe_ptsur || obj->parents.size() < 2) return REFUSED;
        const object* path = driving->parents[0];
        if (!is_type(traced, TYPE_POINT, TYPE_CIRCLE, TYPE_LINE, TYPE_SEGMENT, TYPE_VECTOR) ||
            !(is_type(path, TYPE_CIRCLE, TYPE_SEGMENT, TYPE_VECTOR) ||
              (v2 && is_type(path, TYPE_LINE, TYPE_RAY, TYPE_AXES))))
            return REFUSED;
        const int number = add(&classe_locus, {of(driving), of(traced)}, TI83_profile(obj));
        placed_record& r = last();
        if (!v2) {
            r[TI_SUBTYPE] = records[of(traced)][TI_CATEGORY];
            return number;
        }
        r[BYTE_4] = records[of(driving)][BYTE_4];
        r[TI_SUBTYPE] = records[of(driving)][TI_SUBTYPE];
        r[TI_CODE] = is_type(path, TYPE_CIRCLE) ? 0x24 : has_sides(type_of(path)) ? 0x11 : 0x30;
        if (r[TI_CODE] == 0x30) r[16] = 0xFF;
        return number;
    }

    // It is a mark on its point: always the same one on a circle, one of two on a side.
    int write_spring(const object* obj) {
        const object* point = obj->parents[0];
        const object* carrier = point->construction == &classe_ptsur ? point->parents[0] : nullptr;
        const bool round = is_type(carrier, TYPE_CIRCLE);
        if (!round && !has_sides(type_of(carrier))) return REFUSED;
        const RPoint end = place_of(obj);
        const bool forward =
            det(at(value_of(obj, 1)) - end, place_of(carrier->parents[0]) - end) > 0;
        const int mark = round ? (v2 ? 100 : 5) : (forward ? 1 : -1) * (v2 ? 16 : 8);
        records[of(point)].field(format.spring, v2 ? 1 : 2, mark);
        return NO_RECORD;
    }

    // ---- texts and numbers

    int write_text(const object* obj) {
        if (obj->included.empty())
            return obj->parents.empty() && obj->text() ? write_words(obj) : REFUSED;
        const object* shown = obj->included[0].object;
        const auto is_coordinate = [](const insert_object& i) {
            return is_type(i.object, TYPE_NUMBER) && i.object->construction == &classe_equation;
        };
        if (obj->included.size() == 2 && std::ranges::all_of(obj->included, is_coordinate))
            return inTextScreenRectangle(pixel_of(place_of(obj)))
                       ? write_equation_of(shown->parents[0], obj, 0)
                       : REFUSED;
        return write_measures(obj);
    }

    // One below the other. Plain numbers have their own records.
    int write_measures(const object* text) {
        std::vector<const object*> measures;
        for (const insert_object& shown : text->included) {
            if (!is_type(shown.object, TYPE_NUMBER) ||
                shown.object->construction == &classe_equation)
                return REFUSED;
            if (shown.object->construction != &classe_nombre && !contains(measures, shown.object))
                measures.push_back(shown.object);
        }
        std::vector<int> written;
        for (const object* measure : measures) {
            written.push_back(write_measure(measure, text, int(written.size())));
            if (written.back() == REFUSED || lacks_parent) return REFUSED;
        }
        for (std::size_t i = 0; i < measures.size(); ++i) numbers.emplace(measures[i], written[i]);
        return written.empty() ? REFUSED : written.front();
    }

    int write_words(const object* obj) {
        const int first = int(records.size()), flags = TI83_profile(obj) | format.movable;
        const std::string text = to_TI83_text(obj->text()->text);
        TMPOINT pixel = pixel_of(place_of(obj));
        for (std::size_t at = 0; at < text.size(); pixel.y += v2 ? 7 : 6) {
            const std::size_t end = std::min(text.find_first_of("\r\n", at), text.size());
            write_line_of_words(std::string_view(text).substr(at, end - at), pixel, flags);
            at = end + 1 + (text.compare(end, 2, "\r\n") == 0);
        }
        return int(records.size()) > first ? first : REFUSED;
    }

    void write_line_of_words(std::string_view rest, TMPOINT pixel, int flags) {
        constexpr std::string_view blank_or_tab = " \x06";
        const auto isGoodText = [&] { return rest.find_first_not_of(blank_or_tab) != rest.npos; };
        while (isGoodText() && inTextScreenRectangle(pixel)) {
            const int number = add(&classe_text, {}, flags);
            const std::string_view piece = rest.substr(0, v2 ? 8 : 9);
            put_position(pixel);
            put_text(9, piece);
            last()[TI_WIDTH] =
                v2 ? TI83_getStringSize(piece) : 4 * std::min<std::size_t>(rest.size(), 21) + 4;
            pixel.x += last()[TI_WIDTH];
            rest.remove_prefix(piece.size());
            if (v2) continue;
            if (!rest.empty()) add(TI_TEXT, TI_CONTINUED, 0, {number});
            return put_text(4, rest.substr(0, 13));
        }
    }

    // A plain number has a record; a measure gets one with its text.
    int write_number(const object* obj) {
        const construct_class* c = obj->construction;
        const std::vector<object*>& p = obj->parents;
        const double value = value_shown(obj), largest = v2 ? 3276 : 204.8;
        const bool fits = value >= -largest && value < largest;
        if (c == &classe_nombre) return fits ? write_measure(obj, obj) : REFUSED;
        const auto has_row = [&](const ti83_row& row) {
            return row.formula == formula_of(obj) && !row.formula.empty();
        };
        const bool known =
            c == &classe_length ? std::abs(value) < (v2 ? 838860 : largest) &&
                                      (p.size() == 1 || (p.size() == 2 && all_points(p)))
            : c == &classe_angleMes ? p.size() == 3
            : c == &classe_equation ? upright
            : c == &classe_calculate
                ? (p.empty() ? fits : p.size() <= 2 && std::ranges::any_of(format.rows, has_row))
                : c == &classe_aire || c == &classe_pente;
        return known && obj->final_number ? NO_RECORD : REFUSED;
    }

    // In centimetres and degrees; a plain number as it reads.
    double value_shown(const object* number) const {
        const construct_class* c = number->construction;
        const double value = value_of(number).info.rayon;
        if (c == &classe_length || c == &classe_aire)
            return value / (c == &classe_aire ? U * U : U);
        if (c == &classe_angleMes || family_of(number->settings.unite) == UNIT_ANGLE)
            return value / pi * 180;
        return value / convert_ratio(number);
    }

    void add_measure(const object* number, int flags) {
        const construct_class* c = number->construction;
        const std::vector<object*>& p = number->parents;
        if (p.empty()) {
            add(&classe_nombre, {}, flags);
        } else if (c == &classe_calculate) {
            const std::string formula = formula_of(number);
            add(c, formula.size() == 3 ? of({p.front(), p.back()}) : of(p), flags, formula);
            if (!v2) last()[BYTE_3] = of(p.back());
        } else if (c == &classe_length && is_type(p[0], TYPE_SEGMENT, TYPE_VECTOR)) {
            add(c, of(p[0]->parents), flags);
            if (v2) last()[BYTE_4] = of(p[0]);
        } else {
            add(c, of(p), flags);
        }
        if (c == &classe_pente) repeat_points();
        if (c != &classe_angleMes || !v2) return;
        const auto on_circle = [](const object* point) {
            return point->construction == &classe_ptsur && is_type(point->parents[0], TYPE_CIRCLE);
        };
        const bool inscribed = on_circle(p[0]) && on_circle(p[1]);
        last()[TI_SUBTYPE] = inscribed ? 0x26 : 0x23;
        if (inscribed) last()[TI_CODE] = of(p[0]->parents[0]->parents[0]);
    }

    // holder: the text that shows the number, or the number itself.
    int write_measure(const object* number, const object* holder, int row = 0) {
        TMPOINT pixel = pixel_of(place_of(holder));
        pixel.y += row * (v2 ? 7 : 6);
        if (!inTextScreenRectangle(pixel)) return REFUSED;
        add_measure(number, TI83_profile(holder) | format.free);
        put_position(pixel, v2 ? 2 : 0);
        v2 ? put_value_2(number) : put_value_1(number);
        return int(records.size()) - 1;
    }

    void put_value_2(const object* number) {
        const double d = value_shown(number), size = std::abs(d);
        const int decimals = number->settings.nbre_decimales & 15;
        if (number->parents.empty()) last().field(9, 3, to_pixel(d * 2560));
        last()[12] = (d >= 0) + (size < 1000) + (size < 100) + (size < 10);
        if (is_whole(d)) return;
        if (decimals >= 1) last()[TI_SUBTYPE] |= 0x80;
        if (decimals >= 2 && !(number->construction == &classe_nombre && is_whole(10 * d)))
            last()[TI_SUBTYPE] |= 0x40;
    }

    void put_value_1(const object* number) {
        const construct_class* c = number->construction;
        const double d = value_shown(number), size = std::abs(d);
        const bool plain = number->parents.empty();
        if (plain)
            last()[TI_WIDTH] =
                4 * (1 + (d < 0) + (size >= 10) + (size >= 100)) + (is_whole(d) ? 0 : 6);
        if (!plain && !(number->settings.nbre_decimales & 15)) last()[TI_FLAGS] |= format.dotted;
        last().field(
            10, 2,
            to_pixel(!plain && (c == &classe_angleMes || c == &classe_calculate) ? d : d * 160));
        put_text(12, TI83_ftoa(d).substr(0, 6));
    }

    int write_equation(const object* obj) {
        if (!upright || !is_type(obj->parents[0], TYPE_LINE, TYPE_CIRCLE) ||
            (v2 && !inTextScreenRectangle(pixel_of(place_of(obj)))))
            return REFUSED;
        return write_equation_of(obj->parents[0], obj, obj->math_info.format() ? format.dotted : 0);
    }

    // Or the coordinates of a point.
    int write_equation_of(const object* subject, const object* holder, int form) {
        const int number =
            add(&classe_equation, {of(subject)}, TI83_profile(holder) | format.free | form);
        if (!is_type(subject, TYPE_POINT)) repeat_points();
        if (v2) {
            last()[TI_SUBTYPE] |= 0x80;  // one decimal
            put_position(pixel_of(place_of(holder)), 2);
        } else {
            TI83_setVal(place_of(holder));
            add(TI_TEXT, TI_CONTINUED, 0, {number});
        }
        return number;
    }

    const ti83_format& format;
    const bool v2;
    const object* const axes = built_in_axes();
    bool upright = true;
    double U = screen.PixelPerCm;  // what becomes a centimetre
    int origin[2] = {TI83_CENTRE[0] * format.per_pixel, TI83_CENTRE[1] * format.per_pixel};
    std::vector<placed_record> records;
    std::unordered_map<const object*, int> numbers;
    bool lacks_parent = false;  // the object in hand needs what has no record
};

std::string _save_figure_TI83(const ti83_format& format, std::string_view title) {
    figure_writer writer(format);
    const kept_objects kept = objects_to_write(
        [&](const object* obj) { return writer.TI83_object_to_string(obj); }, false);
    if (writer.full && format.number == 2
            ? CautionAlert(ALERT_OK_NO, truncatefigureti83str) != ANSWER_OK
            : !user_accepts_losses(kept, false))
        return {};
    bool changed = false;
    const std::string name = TI83_variable_name(title, changed);
    if (changed && format.number == 2) ShowMessage(replaceParam(filenameti83str, {name}));
    return accepted_export(TI83_file(writer.figure(), name), nullptr);
}

}  // namespace

std::string save_figure_TI83(std::string_view title) {
    return _save_figure_TI83(ti83_format_1, title);
}

std::string save_figure_TI83_v2(std::string_view title) {
    return _save_figure_TI83(ti83_format_2, title);
}

}  // namespace tirva
