#include "conics/locus_run.h"

#include "base/lists.h"
#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/loci.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "kinds/grids.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace tirva {

namespace {

constexpr int DEEPEST = 6;           // loci of points on loci and so on; each may multiply the work
constexpr int FEWEST_STRETCHES = 8;  // between samples, however little work is left
constexpr int LEAST_OF_A_READER = 16;  // computations for a place, and to copy and put back

// Where neighbouring lines meet. Near the middle line's point nothing is lost far from the corner.
unsigned envelope_of_lines(const valeur (&line)[3][2], RPoint out[4]) {
    const RPoint origin = at(line[1][0]);
    RPoint n[3];
    double c[3];
    for (int i : {0, 1, 2}) {
        const RPoint d = at(line[i][1]);
        n[i] = perpendicular(d) / norm(d);
        if (i > 0 && scal(n[i], n[0]) < 0) n[i] = -n[i];
        c[i] = scal(n[i], at(line[i][0]) - origin);
    }
    // On the middle line, through the origin, and on the difference of the two others.
    const RPoint turn = n[2] - n[0];
    const double across = det(n[1], turn);
    if (!(std::abs(across) > 1e-12)) return 0;
    out[0] = origin + (c[2] - c[0]) / across * perpendicular(n[1]);
    return 1;
}

// Equation of a circle: q (x^2 + y^2) - 2 c (x, y) + w = 0. Unlike the centre it changes smoothly
// while the centre passes through infinity.
struct circle_equation {
    double q = 0;
    RPoint c;
    double w = 0;
};

circle_equation equation_from(RPoint origin, double unit, const valeur (&circle)[2]) {
    const RPoint c = (at(circle[0]) - origin) / unit;
    const double r = circle[1].info.rayon / unit, w = (norm(c) - r) * (norm(c) + r),
                 size = std::hypot(1, norm(c), w);
    return {1 / size, c / size, w / size};
}

// Where the middle circle meets the line that it has in common with the change of its equation.
unsigned envelope_of_circles(const valeur (&circle)[3][2], RPoint out[4]) {
    if (is_direction(circle[0][0]) || is_direction(circle[1][0]) || is_direction(circle[2][0]))
        return 0;
    const RPoint way = at(circle[2][0]) - at(circle[0][0]);
    if (!(norm(way) > 1e-12)) return 0;  // concentric ones touch nothing
    constexpr double UNIT = 100;         // pixels, so that all coefficients count
    const RPoint origin = at(circle[1][1]);
    const circle_equation e = equation_from(origin, UNIT, circle[1]);
    circle_equation change;
    for (int i : {0, 2}) {
        const circle_equation next = equation_from(origin, UNIT, circle[i]);
        const bool same_sign = next.q * e.q + scal(next.c, e.c) + next.w * e.w > 0;
        const double sign = same_sign == (i == 2) ? 1 : -1;
        change = {change.q + sign * next.q, change.c + sign * next.c, change.w + sign * next.w};
    }
    const RPoint across = change.q * e.c - e.q * change.c;
    const double square = scal(across, across);
    if (!(square > 0)) return 0;
    const RPoint foot = (change.q * e.w - e.q * change.w) / 2 / square * across,
                 along = perpendicular(across) / std::sqrt(square);
    const double b = scal(e.q * foot - e.c, along),
                 c = e.q * scal(foot, foot) - 2 * scal(e.c, foot) + e.w, margin = b * b - e.q * c;
    if (!(margin >= -1e-13 * (b * b + std::abs(e.q * c)))) return 0;
    const double root = std::sqrt(std::max(0.0, margin)), sum = b > 0 ? -b - root : -b + root;
    RPoint first = foot + sum / e.q * along, second = sum == 0 ? first : foot + c / sum * along;
    // The first branch lies to the same side of the centre's way all along.
    if (scal(first - second, perpendicular(way)) < 0) std::swap(first, second);
    out[0] = origin + UNIT * first;
    out[1] = origin + UNIT * second;
    return 3;
}

unsigned envelope_of_conics(const conic_by_points (&conic)[3], bool passes_lines, RPoint out[4]) {
    auto neighbour = [&](const conic_by_points& next) {
        return (passes_lines ? conic[1].sense * next.sense : 1) * next.equation;
    };
    const conic_equation a = neighbour(conic[0]), b = neighbour(conic[2]);
    const RPoint origin = conic[1].equation.origin;
    const conic_equation change{origin,
                                b.A - a.A,
                                b.B - a.B,
                                b.C - a.C,
                                b.gradient(origin) - a.gradient(origin),
                                b.value(origin) - a.value(origin)};
    valeur found[4];
    numbered_crossings(conic[1], change, found);
    unsigned defined = 0;
    for (unsigned i = 0; i < 4; ++i) {
        out[i] = at(found[i]);
        if (!found[i].infini_inexist_indetermine) defined |= 1u << i;
    }
    return defined;
}

// An intersection set whose points change their numbers to stay with their crossings.
bool changes_numbers(const object& set) {
    return set.construction == &classe_intersection && !set.macro_application &&
           set.parents.size() > 1 && set.parents[1]->type->number == TYPE_CONIC;
}

}  // namespace

object* traced_by(const object* locus) {
    return locus->parents.empty() ? nullptr : locus->parents.back();
}

bool is_envelope(const object* locus) {
    const object* traced = traced_by(locus);
    return traced && traced->type->number != TYPE_POINT && locus->math_info.envelop() &&
           can_be_an_envelop(locus);
}

bool is_curve(const object* locus) {
    const object* traced = traced_by(locus);
    return traced && (traced->type->number == TYPE_POINT || is_envelope(locus));
}

locus_run::locus_run(object* locus, std::shared_ptr<const locus_samples> taken)
    : locus(locus), samples(std::move(taken)) {
    const auto& objects = locus->parents;
    if (objects.size() < 2 || (work.exhausted() && !samples) || contains(objects, nullptr)) return;
    const object* driving = objects[0];
    object* path = path_of(locus);
    if (!path || path->flags & (FLAG_UNDEFINED | FLAG_INFINITY) || build.lieu_en_cours >= DEEPEST ||
        driving->values.empty() || !method_of(driving).animate)
        return;
    steps = std::max(locus->math_info.nb_pts(), 2);
    switch (path->type->number) {
        case TYPE_TRIANGLE:
        case TYPE_POLYGON: {  // every vertex is a step
            const int vertices = std::max(int(path->parents.size()), 1);
            last = steps = std::max(2, steps / vertices) * vertices;
            closed = true;
            break;
        }
        case TYPE_CIRCLE:
        case TYPE_CONIC:
            closed = true;
            [[fallthrough]];
        case TYPE_LINE:
        case TYPE_RAY:
        case TYPE_AXES:
            last = steps;
            break;
        case TYPE_GRID:
            last = std::max(count_visited_nodes(path, steps) - 1, 1);
            break;
        default:
            last = steps - 1;
    }
    jumps = path->type->number == TYPE_GRID;
    if (samples && work.left() < LEAST_OF_A_READER * std::int64_t(objects.size())) return;
    ++build.lieu_en_cours;
    // The figure works on copies: whoever refers to the originals' texts finds them again. Their
    // children are not copied, there may be thousands.
    former.reserve(locus->parents.size());
    for (object* obj : locus->parents) {
        auto children = std::exchange(obj->children, {});
        former.push_back(*obj);
        std::swap(former.back(), *obj);
        obj->children = std::move(children);
        if (changes_numbers(*obj)) sets.push_back(obj);
    }
    work.count(4 * std::int64_t(former.size()));
    // Few samples there are in any case.
    constexpr int sample = 8;                 // to keep and draw
    constexpr int crossings = 50;             // of a conic
    constexpr std::int64_t computation = 32;  // so much takes as long as a simple object
    each_step = sample + std::int64_t(objects.size() + crossings * sets.size());
    if (build.lieu_en_cours == 1) work.need(8 * FEWEST_STRETCHES * each_step);
    for (const object* obj : objects) each_step += work_of(obj) / computation;
    // Whoever runs it gets the same curve.
    const std::int64_t whole = build.lieu_en_cours > 1 ? work.left() : locus_work::share();
    work.grant_inner(whole / (2 * std::int64_t(last)));
    if (!sets.empty() && (!samples || samples->sets.empty())) find_numbers();
    prepared = work.done();
}

locus_run::~locus_run() {
    if (former.empty()) return;
    for (std::size_t i = 0; i < former.size(); ++i) {
        object& obj = *locus->parents[i];
        former[i].children = std::move(obj.children);
        obj = std::move(former[i]);
    }
    --build.lieu_en_cours;
}

bool locus_run::move(double step) {
    object* driving = locus->parents[0];
    driving->flags &= ~(FLAG_UNDEFINED | FLAG_INFINITY);
    driving->values[0].infini_inexist_indetermine = 0;
    method_of(driving).animate(driving, steps, step);
    return !(driving->values[0].infini_inexist_indetermine & VAL_UNDEFINED) &&
           (!(driving->flags & FLAG_INFINITY) || defaults.manage_infinity);
}

void locus_run::compute() {
    work.count(each_step);
    for (std::size_t i = 1; i < locus->parents.size() && !work.exhausted(); ++i)
        const_obj(locus->parents[i]);
}

void locus_run::keep(int step) {
    for (const object* set : sets) {
        crossing_numbers& now = numbers[std::size_t(step)].emplace_back();
        now.values = set->values;
        for (const inter_point& entry : set->inter_points)
            if (entry.number != INTER_COMMON) now.numbers.push_back(entry.number);
    }
}

void locus_run::restore(int step) {
    const auto& all = numbers.empty() ? samples->sets : numbers;
    for (std::size_t i = 0; i < sets.size(); ++i) {
        const crossing_numbers& then = all[std::min(std::size_t(step), all.size() - 1)][i];
        sets[i]->values = then.values;
        auto number = then.numbers.begin();
        for (inter_point& entry : sets[i]->inter_points)
            if (entry.number != INTER_COMMON && number != then.numbers.end())
                entry.number = *number++;
    }
}

// From where the figure is the points follow their crossings to both ends of the path. So a locus
// doesn't jump from one crossing to another, and stays as it is while the driving point moves.
void locus_run::find_numbers() {
    // It would take too long at every step of another locus, or leave no work for the samples.
    const double affordable = double(work.left()) / 2 / double(each_step);
    constexpr double slow = 0.25;  // steps at a time
    const double pace = last / slow < affordable ? slow : 1;
    if (build.lieu_en_cours > 1 || last / pace > affordable) {
        numbers.resize(1);
        keep(0);
        if (build.lieu_en_cours == 1)
            for (crossing_numbers& then : numbers[0]) then.values.clear();
        return;
    }
    const RPoint here = at(value_of(locus->parents[0]));
    int start = 0;
    double nearest = std::numeric_limits<double>::infinity();
    for (int step = 0; step <= int(last); ++step) {
        if (!move(step)) continue;
        const double distance = norm1(at(value_of(locus->parents[0])) - here);
        if (distance < nearest) nearest = distance, start = step;
    }
    auto walk = [&](double from, int to) {
        for (double way = to - from; std::abs(way) > 0; way = to - from) {
            from = std::abs(way) > pace ? from + std::copysign(pace, way) : to;
            if (move(from)) compute();
        }
        keep(to);
    };
    numbers.resize(std::size_t(last) + 1);
    walk(start + pace, start);
    for (int step = start; step < int(last); ++step) walk(step, step + 1);
    restore(start);
    for (int step = start; step > 0; --step) walk(step, step - 1);
}

int locus_run::after(int step, int computations) const {
    const int steps_left = int(last) - step;
    if (steps_left < 1 || work.exhausted()) return int(last) + 1;
    const std::int64_t each =
        computations * (work.done() - prepared) / std::max<std::int64_t>(computed, 1);
    const std::int64_t samples = std::max<std::int64_t>(work.left() / (each + 1), 1);
    const int stride = int((steps_left + samples - 1) / samples);
    return step + std::min(stride, std::max(int(last) / FEWEST_STRETCHES, 1));
}

bool locus_run::go(double step) {
    if (!*this || work.exhausted()) return false;
    if (!sets.empty()) restore(int(std::lround(step)));
    if (!move(step)) return false;
    compute();
    ++computed;
    return !work.exhausted() && !(traced_by(locus)->flags & (FLAG_UNDEFINED | FLAG_INFINITY));
}

unsigned locus_run::places(double step, RPoint out[4]) {
    const object* traced = traced_by(locus);
    if (traced->type->number == TYPE_POINT) {
        if (!go(step)) return 0;
        out[0] = at(value_of(traced));
        return std::isfinite(norm1(out[0]));
    }
    constexpr double nearby = 1e-4;
    const double neighbours[3] = {std::max(step - nearby, 0.0), step,
                                  std::min(step + nearby, last)};
    valeur cells[3][2];
    conic_by_points conics[3];
    const bool conic = traced->type->number == TYPE_CONIC;
    for (int i : {0, 1, 2}) {
        if (!go(neighbours[i])) return 0;
        if (conic)
            conics[i] = conic_of(traced);
        else
            cells[i][0] = value_of(traced, 0), cells[i][1] = value_of(traced, 1);
    }
    return conic                                 ? envelope_of_conics(conics, passes_lines, out)
           : traced->type->number == TYPE_CIRCLE ? envelope_of_circles(cells, out)
                                                 : envelope_of_lines(cells, out);
}

bool locus_run::place(unsigned branch, double step, RPoint& out) {
    if (!samples || (!former.empty() && work.left() > 0)) {
        RPoint all[4];
        const bool defined = places(step, all) >> branch & 1;
        out = all[branch];
        return defined;
    }
    const auto& points = samples->points;
    const auto next = std::ranges::partition_point(points, [&](const locus_point& p) {
        return p.branch != branch ? p.branch < branch : p.step < step;
    });
    if (next == points.end() || next->branch != branch) return false;
    out = at(*next);
    if (next->step == step) return true;
    if (next == points.begin() || !next[-1].linked) return false;
    const double part = (next->step - step) / (next->step - next[-1].step);
    out = out + part * (at(next[-1]) - out);
    return true;
}

}  // namespace tirva
