#include "conics/loci.h"

#include "base/palette.h"
#include "base/strings.h"
#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/curve_strokes.h"
#include "conics/locus_run.h"
#include "conics/state.h"
#include "conics/zero_search.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/device.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"
#include "kinds/points.h"
#include "kinds/rows.h"
#include "rendering/drawing_time.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/pixels.h"
#include "texts/drawing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>

namespace tirva {

namespace {

constexpr int FEWEST = 5, MOST = 1000;  // samples

// How often the stretch between two samples is halved, at most.
struct halvings {
    int straight;  // where the curve seems to be
    int bend;
    int gap;  // or infinity
    int end;
};

// ---- Bound by files. Crossings are counted along the samples of the whole page, and macros and
// earlier files know a crossing by its number alone: with other samples it may be another one's.

constexpr halvings ON_THE_PAGE{.straight = 0, .bend = 8, .gap = 8, .end = 14};
constexpr double TOLERANCE = 0.3;             // between curve and chord, pixels on the screen
constexpr double LONGEST_LINK = 60;           // pixels
constexpr double LONGEST_HALF = 0.9;          // of a link; a longer one tells of a gap
constexpr double LEAP = 8;                    // so many times the other half
constexpr int SAMPLES_A_STEP = 20;            // on average
constexpr int MOST_COMPUTATIONS = 2'000'000;  // of single objects
constexpr int MOST_NESTED = 3;  // loci at every step of another one; each multiplies the work
constexpr int DENSE = 200;      // so many samples leave out no peak

// ---- Free to tune. The samples of what is in sight are drawn and hit, and tell which part of the
// curve a place belongs to.

constexpr halvings IN_SIGHT{.straight = 3, .bend = 14, .gap = 20, .end = 14};
// Two points of an envelope meet fast before they end.
constexpr halvings OF_ENVELOPE{.straight = 1, .bend = 14, .gap = 20, .end = 18};
// An envelope is found from what lies beside a sample. Nearer to a corner of the path that would be
// on both sides of it.
constexpr halvings AT_CORNER{.straight = 1, .bend = 11, .gap = 11, .end = 11};
constexpr int MORE_IN_SIGHT = 4;     // times as many samples
constexpr int SEEK_CORNERS = 12;     // halvings
constexpr double SHARP = 0.8;        // cosine of the least turn at a corner
constexpr double SHORT = 4;          // sides of a corner that nobody sees, pixels
constexpr double VISIBLE = 0.5;      // distance, pixels
constexpr double FAR = 100;          // pixels
constexpr double LEAST_BEND = 1e-3;  // of what seems straight
constexpr double UNEVEN = 0.414;     // part of a stretch where the first halving divides it

// How deep the loci are nested that a locus passes through.
int nested(const object* locus, int most) {
    int depth = 0;
    for (const object* obj : locus->parents)
        if (depth < most && obj && obj->type->number == TYPE_LOCUS)
            depth = std::max(depth, 1 + nested(obj, most - 1));
    return depth;
}

bool has_corners(const object* path) {
    return is_type(path, TYPE_TRIANGLE, TYPE_POLYGON);
}

// Takes the samples of a locus, and more between them where the curve bends.
class sampler {
public:
    sampler(object* locus, const TMRECT& window, double ratio)
        : locus(locus),
          describes_curve(traced_by(locus) && (traced_by(locus)->type->number == TYPE_POINT ||
                                               can_be_an_envelop(locus))),
          run(locus),
          window(window),
          tolerance(TOLERANCE / ratio),
          envelope(is_envelope(locus)),
          leaps_at_corners(envelope && has_corners(path_of(locus))),
          // A long path allows less, and so does a locus sampled at every step of another one.
          budget(build.lieu_en_cours > 1
                     ? 0
                     : std::min(SAMPLES_A_STEP * int(run.last),
                                MOST_COMPUTATIONS / int(locus->parents.size() + 1))) {}

    // Spends the budget from the beginning to the end. Crossings are counted along these samples,
    // and files hold their numbers: what is taken here stays the same.
    std::vector<locus_point> points() {
        if (!can_run()) return {};
        for (int step = 0; step <= int(run.last); step = run.after(step, computations())) {
            const sample next = take(step);
            if (step > 0 && !run.jumps) follow(next, 0);
            samples.push_back(next);
            samples.back().mark = true;
        }
        return by_branches();
    }

    // Spends it evenly on what is in sight.
    std::vector<locus_point> points_in_sight() {
        if (!can_run()) return {};
        in_sight = run.passes_lines = true;
        for (int step = 0; step <= int(run.last); step = run.after(step, computations())) {
            sample next = take(step);
            if (step > 0 && !run.jumps) samples.back().bend = ENDS;
            if (step > 0) go_on(samples.back(), next);
            samples.push_back(next);
            samples.back().mark = true;
        }
        budget *= MORE_IN_SIGHT;
        for (int depth = 0; halve(depth);) ++depth;
        part_distant();
        return by_branches();
    }

    bool complete = true;                              // the curve needs no more
    auto numbers() { return std::move(run.numbers); }  // of crossings, at the end

private:
    static constexpr double ENDS = std::numeric_limits<double>::infinity();
    struct sample {
        double step = 0;
        RPoint at[4];
        std::array<unsigned char, 4> branch{0, 1, 2, 3};  // that each place is of
        unsigned defined = 0, linked = 0;  // a bit for each place; linked to the next sample
        bool mark = false;
        double bend = 0;  // of the curve from here to the next sample: above 0 it needs one between
    };

    bool can_run() {
        return run && describes_curve &&
               build.lieu_en_cours + nested(locus, MOST_NESTED) <= MOST_NESTED;
    }
    // Each sample has one before it, halfway; an envelope looks to both sides of each.
    int computations() const { return traced_by(locus)->type->number == TYPE_POINT ? 2 : 6; }

    sample take(double step) {
        sample s;
        s.step = step;
        s.defined = run.places(step, s.at);
        return s;
    }

    // The points where a curve touches its envelope change their branches along the way: each goes
    // on as the nearest one. Where one passes through infinity the others stay with theirs.
    static void go_on(const sample& before, sample& next) {
        if (next.defined <= 1) return;
        double apart[4][4];
        for (unsigned i = 0; i < 4; ++i)
            for (unsigned k = 0; k < 4; ++k) {
                const bool was = before.defined >> i & 1, is = next.defined >> k & 1;
                const double d = was && is ? norm(next.at[k] - before.at[i]) : 0;
                apart[i][k] = was != is ? 1 : d / (d + FAR);
            }
        std::array<unsigned char, 4> order{0, 1, 2, 3}, nearest = order;
        double least = std::numeric_limits<double>::infinity();
        do {
            double sum = 0;
            for (unsigned i = 0; i < 4; ++i) sum += apart[i][order[i]];
            if (sum < least) least = sum, nearest = order;
        } while (std::ranges::next_permutation(order).found);
        const sample found = next;
        next.defined = next.linked = 0;
        for (unsigned i = 0; i < 4; ++i) {
            const unsigned k = nearest[i];
            next.at[i] = found.at[k];
            next.branch[i] = found.branch[k];
            next.defined |= (found.defined >> k & 1) << i;
            next.linked |= (found.linked >> k & 1) << i;
        }
    }

    int beyond(RPoint p) const {
        return (p.x < window.left) | (p.x > window.right) << 1 | (p.y < window.top) << 2 |
               (p.y > window.bottom) << 3;
    }

    // The curve runs from a over m to b as good as straight, or out of sight.
    bool is_simple(RPoint a, RPoint m, RPoint b) const {
        const RPoint chord = b - a;
        const double size = norm(chord), one = norm(m - a), other = norm(b - m);
        return (beyond(a) & beyond(m) & beyond(b)) || one + other < tolerance ||
               (size < LONGEST_LINK && std::max(one, other) < LONGEST_HALF * size &&
                std::abs(det(chord, m - a)) <= tolerance * size);
    }

    // A curve as short as this covers both halves alike, unless it jumps from a to m. Or it passes
    // through infinity there: then it comes back from the other side.
    bool leaps(RPoint a, RPoint m, RPoint b) const {
        const double one = norm(m - a), other = norm(b - m);
        return one > LEAP * other + tolerance ||
               (one > other && beyond(a) && beyond(m) && scal(m - a, b - m) < 0);
    }

    const halvings& most_halvings(double from, double to) const {
        if (!in_sight) return ON_THE_PAGE;
        if (!envelope) return IN_SIGHT;
        const bool at_corner =
            leaps_at_corners && (from == std::round(from) || to == std::round(to));
        return at_corner ? AT_CORNER : OF_ENVELOPE;
    }

    // Links what belongs together, and tells how much the curve from a over m to b bends.
    void link(sample& a, sample& m, const sample& b, int depth) {
        a.linked = a.defined & m.defined;
        m.linked = m.defined & b.defined;
        a.bend = 0;
        const halvings& most = most_halvings(a.step, b.step);
        for (unsigned i = 0; i < 4; ++i) {
            const unsigned bit = 1u << i;
            if (!((a.defined | m.defined | b.defined) & bit)) continue;
            if (!(a.defined & m.defined & b.defined & bit)) {
                if (depth < most.end) a.bend = ENDS;
                continue;
            }
            const RPoint p = a.at[i], q = m.at[i], r = b.at[i];
            if (is_simple(p, q, r)) {
                // At first sight it may only seem so. And a point put on the curve has a branch:
                // two samples with different ones are next to each other.
                const bool changes =
                    a.branch[i] != b.branch[i] && norm(r - p) > VISIBLE && !(beyond(p) & beyond(r));
                if (depth < (changes ? most.end : most.straight))
                    a.bend = std::max(a.bend, LEAST_BEND);
                continue;
            }
            const double size = norm(r - p), one = norm(q - p), other = norm(r - q);
            bool first = leaps(p, q, r), second = leaps(r, q, p);
            // Halves that don't become shorter have a gap, or infinity, between them.
            const bool torn = !first && !second && std::max(one, other) > LONGEST_HALF * size;
            if (depth < (torn ? most.gap : most.bend)) {
                const double bend = one + other - size + std::abs(det(r - p, q - p)) / (size + 1) +
                                    tolerance * (one + other) / LONGEST_LINK;
                a.bend =
                    std::max(a.bend, bend < 1e300 ? bend : 1e300);  // also where it is undefined
            } else if (torn) {
                complete = false;
                if (in_sight) (one > other ? first : second) = true;
            }
            if (first) a.linked &= ~bit;
            if (second) m.linked &= ~bit;
        }
        m.bend = a.bend;
    }

    // Samples what lies between the last sample and b.
    void follow(const sample& b, int depth) {
        sample m = take((samples.back().step + b.step) / 2);
        link(samples.back(), m, b, depth);
        const bool bends = m.bend > 0;
        if (bends && --budget > 0 && run.work.done() < run.work.left()) {
            follow(m, depth + 1);
            samples.push_back(m);
            follow(b, depth + 1);
        } else {
            complete &= !bends;
            samples.push_back(m);
        }
    }

    // Waves may have taken the same place at three samples. Then the curve has corners there.
    void find_corners(int depth) {
        for (std::size_t i = 1; i + 1 < samples.size() && depth < SEEK_CORNERS; ++i)
            for (unsigned branch = 0; branch < 4; ++branch) {
                if (!(samples[i - 1].linked & samples[i].linked & 1u << branch)) continue;
                const RPoint corner = samples[i].at[branch],
                             one = corner - samples[i - 1].at[branch],
                             other = samples[i + 1].at[branch] - corner;
                const double size = std::max(norm(one), norm(other));
                if (size < SHORT || beyond(corner) ||
                    scal(one, other) > SHARP * norm(one) * norm(other))
                    continue;
                for (std::size_t k : {i - 1, i}) samples[k].bend = std::max(samples[k].bend, size);
            }
    }
    // What is far apart and still bends, at the end, may have infinity between.
    void part_distant() {
        for (std::size_t i = 0; i + 1 < samples.size(); ++i)
            for (unsigned branch = 0; branch < 4; ++branch)
                if (samples[i].bend > FAR &&
                    norm(samples[i + 1].at[branch] - samples[i].at[branch]) > FAR)
                    samples[i].linked &= ~(1u << branch);
    }

    // Takes a sample between all neighbours that need one, or where the curve bends most. False
    // when nothing is left to do.
    bool halve(int depth) {
        find_corners(depth);
        std::vector<double> bends;
        for (const sample& s : samples)
            if (s.bend > 0) bends.push_back(s.bend);
        if (bends.empty()) return false;
        std::int64_t allowed = std::int64_t(bends.size());
        double least = 0;
        if (depth > 0) {
            const std::int64_t each = 2 * run.work.done() / std::int64_t(samples.size()) + 1;
            const std::int64_t most =
                std::min<std::int64_t>(budget, (run.work.left() - run.work.done()) / each);
            if (most <= 0) return false;
            if (most < allowed) {
                allowed = most;
                const auto last = bends.begin() + (allowed - 1);
                std::ranges::nth_element(bends, last, std::greater());
                least = *last;
            }
        }
        budget -= int(allowed);
        std::vector<sample> finer;
        finer.reserve(samples.size() + std::size_t(allowed));
        for (std::size_t i = 0; i < samples.size(); ++i) {
            if (i > 0) go_on(finer.back(), samples[i]);
            finer.push_back(samples[i]);
            if (!(samples[i].bend > 0) || samples[i].bend < least || allowed == 0) continue;
            --allowed;
            // Waves may be in step with the samples, but not with those that are uneven.
            const double part = depth ? 0.5 : UNEVEN;
            sample between = take(samples[i].step + part * (samples[i + 1].step - samples[i].step));
            go_on(finer.back(), between);
            go_on(between, samples[i + 1]);
            link(finer.back(), between, samples[i + 1], depth);
            finer.push_back(between);
        }
        samples = std::move(finer);
        return true;
    }

    std::vector<locus_point> by_branches() const {
        std::vector<locus_point> all;
        for (unsigned i = 0; i < 4; ++i)
            for (const sample& s : samples)
                if (s.defined >> i & 1)
                    all.push_back({s.at[i].x, s.at[i].y, s.step, bool(s.linked >> i & 1), s.mark,
                                   s.branch[i]});
        return all;
    }

    const object* locus;
    bool describes_curve;  // not a segment, say
    locus_run run;
    TMRECT window;
    double tolerance;
    bool envelope, leaps_at_corners;
    int budget;
    bool in_sight = false;
    std::vector<sample> samples;
};

bool covers(const TMRECT& outer, const TMRECT& inner) {
    return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
           outer.bottom >= inner.bottom;
}

// A point of a grid visits the nodes that were drawn last.
std::array<int, 4> visited_nodes(const object* locus) {
    const object* path = path_of(locus);
    return path ? path->grid_range : std::array<int, 4>{};
}

// Those taken at a step of another locus are too coarse for anything else.
bool is_current(const object* locus, const locus_samples* samples) {
    return samples && samples->math_info == locus->math_info.word &&
           samples->nodes == visited_nodes(locus) &&
           (build.lieu_en_cours || samples->share == locus_work::share());
}

std::shared_ptr<const locus_samples> take_samples(object* locus, const TMRECT& window, double ratio,
                                                  bool in_sight) {
    auto fresh = std::make_shared<locus_samples>();
    fresh->math_info = locus->math_info.word;
    fresh->share = build.lieu_en_cours ? 0 : locus_work::share();
    fresh->ratio = ratio;
    fresh->window = window;
    sampler taken(locus, window, ratio);
    fresh->points = in_sight ? taken.points_in_sight() : taken.points();
    fresh->complete = taken.complete;
    fresh->sets = taken.numbers();
    fresh->nodes = visited_nodes(locus);
    return fresh;
}

// Where a conic touches its envelope the points change their branches along the way; those of a
// circle leap where the path has a corner.
bool needs_care(const object* locus) {
    return is_envelope(locus) &&
           (is_type(traced_by(locus), TYPE_CONIC) ||
            (is_type(traced_by(locus), TYPE_CIRCLE) && has_corners(path_of(locus))));
}

// Samples fine enough for a part of the figure at a zoom.
const locus_samples& samples_for(object* locus, const TMRECT& area, double ratio) {
    auto& finer = locus->finer_samples;
    // A curve with too many bends for the whole page has samples of its own where it is seen.
    const bool whole = (!locus->samples || locus->samples->complete) && !may_have_peaks(locus) &&
                       !needs_care(locus);
    if (whole && ratio <= 1 && covers(build.FullDrawingPage, area) && lieu_a_jour(locus).complete) {
        finer.reset();
        return *locus->samples;
    }
    const bool fine = finer && covers(finer->window, area) && finer->ratio >= ratio;
    if (fine && is_current(locus, finer.get())) return *finer;
    // The view may move a little before more is needed.
    const int w = (area.right - area.left) / 8, h = (area.bottom - area.top) / 8;
    TMRECT wide{area.left - w, area.top - h, area.right + w, area.bottom + h};
    // A curve that runs fast through a narrow view is found in the whole page.
    if (needs_care(locus) && covers(build.FullDrawingPage, wide)) wide = build.FullDrawingPage;
    finer = take_samples(locus, fine ? finer->window : wide, ratio, true);
    return *finer;
}

// What was sampled last for a view, or will be for that of the file that is read.
const locus_samples& seen_samples(object* locus) {
    const auto& [left, top] = reading.saved_origin;
    const TMPOINT size = reading.saved_size;
    if (reading.en_lecture && !build.lieu_en_cours && size.x > 0 && size.y > 0)
        return samples_for(locus, {left, top, left + size.x, top + size.y}, 1);
    const locus_samples* finer = locus->finer_samples.get();
    return is_current(locus, finer) ? *finer : lieu_a_jour(locus);
}

struct spot {
    double distance = std::numeric_limits<double>::infinity(), step = 0;
    int branch = 0;
    RPoint at;
    bool between = false;  // two samples, these
    locus_point from{}, to{};
};
spot nearest_spot(const locus_samples& samples, RPoint p) {
    spot best;
    auto propose = [&](RPoint q, double step, int branch) {
        if (const double d = norm(q - p); d < best.distance) best = {d, step, branch, q};
    };
    for (const locus_point& q : samples.points) propose(at(q), q.step, q.branch);
    for_each_link(samples, [&](const locus_point& a, const locus_point& b) {
        if (a.branch != b.branch) return;
        const RPoint chord = at(b) - at(a);
        const double t = scal(p - at(a), chord) / scal(chord, chord);
        const double former = best.distance;
        if (t > 0 && t < 1) propose(at(a) + t * chord, a.step + t * (b.step - a.step), a.branch);
        if (best.distance < former) best.between = true, best.from = a, best.to = b;
    });
    return best;
}

// Dresses the traced object for the family: it is a copy that ends with the run.
void dress(object* traced, const object* locus, TMCOLOR colour) {
    traced->texts.clear();
    traced->image.reset();
    traced->param_color.reset();
    traced->param_fillcolor.reset();
    traced->settings = locus->settings;
    traced->settings.Color = colour;
    traced->settings.visible = 1;
    traced->settings.sticky = traced->settings.opaque = 0;
    traced->settings.graph_type = traced->settings.smartline_type = 0;
    traced->final_number = 1;
}

void draw_family(DisplayDevice* device, object* locus, TMCOLOR colour) {
    locus_run run(locus);
    if (!run) return;
    object* traced = traced_by(locus);
    dress(traced, locus, colour);
    for (int step = 0; step <= int(run.last) - run.closed && !drawing_time::is_up();
         step = run.after(step, 1))
        if (run.go(step)) traced->type->draw(device, traced);
}

bool hits_family(object* locus, TMPOINT where) {
    locus_run run(locus);
    if (!run) return false;
    object* traced = traced_by(locus);
    traced->texts.clear();
    for (int step = 0; step <= int(run.last); step = run.after(step, 1))
        if (run.go(step) && traced->type->distance(traced, where)) return true;
    return false;
}

}  // namespace

object* path_of(const object* locus) {
    const object* driving = locus->parents.empty() ? nullptr : locus->parents[0];
    return driving && !driving->parents.empty() ? driving->parents[0] : nullptr;
}

bool comes_from_infinity(const object* locus) {
    return is_type(path_of(locus), TYPE_LINE, TYPE_AXES);
}

bool may_have_peaks(const object* locus) {
    return locus->math_info.nb_pts() < DENSE && comes_from_infinity(locus);
}

const locus_samples& lieu_a_jour(object* locus) {
    if (!is_current(locus, locus->samples.get()))
        locus->samples = take_samples(locus, build.FullDrawingPage, 1, false);
    return *locus->samples;
}

RPoint nearest_on_locus(object* locus, RPoint p) {
    const spot nearest = nearest_spot(lieu_a_jour(locus), p);
    return std::isfinite(nearest.distance) ? nearest.at : RPoint{std::nan(""), 0};
}

void DrawTMLieu(DisplayDevice* device, object* locus) {
    const TMCOLOR colour = get_color_of(locus);
    const object_settings& look = locus->settings;
    if (!is_curve(locus)) return draw_family(device, locus, colour);
    object mark;  // a point that looks like the locus
    mark.settings = look;
    mark.settings.Color = colour;
    mark.values.resize(1);
    const bool linked = locus->math_info.lkpt();
    const bool envelope = is_envelope(locus);
    std::vector<RPoint> run;
    const auto& points = samples_for(locus, device->portRect, device->ratio).points;
    for (const locus_point& p : points) {
        run.push_back(at(p));
        if (linked && p.linked) continue;
        // A point that stands still for a while leaves a mark, too. Where an envelope does, what is
        // computed trembles by a part of a pixel, and more at the ends, which may be at infinity;
        // alone, beside a leap, it is no part of the curve.
        const locus_point* first = &p + 1 - run.size();
        const RPoint middle = run[run.size() / 2];
        const bool trembles = envelope && p.step - first->step > 1;
        const bool still = std::all_of(first, &p + 1, [&](const locus_point& q) {
            constexpr double end = 1e-3;
            return norm1(at(q) - middle) < (trembles ? 1 : EPSILON) ||
                   (trembles && std::min(q.step - first->step, p.step - q.step) < end);
        });
        if (linked && !still) {
            draw_curve(device, run, colour, look.thickness, look.dot_style);
        } else if (linked ? !envelope || run.size() > 1 : p.mark) {
            put(mark.values[0], middle);
            DrawTMPoint(device, &mark);
        }
        run.clear();
    }
}

int dist_locus(object* locus, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    name_hit(locus, {});
    if (locus->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) return 0;
    if (dist_name(locus, where)) return 1;
    const RPoint p = at(where);
    const double reach = defaults.TOLERANCE;
    bool hits;
    if (!is_curve(locus)) {
        hits = hits_family(locus, where);
        hit.which_part = PART_WHOLE;
    } else if (const locus_samples& samples = seen_samples(locus); locus->math_info.lkpt()) {
        hits = nearest_spot(samples, p).distance < reach;
    } else {
        hits = std::any_of(samples.points.begin(), samples.points.end(), [&](const locus_point& q) {
            return q.mark && norm1(at(q) - p) < reach;
        });
    }
    if (hits && is_envelope(locus)) name_hit(locus, envelop_type_str);
    return hits;
}

namespace {

// A place of the curve beside a sample is found again; else the sample itself is the nearest one.
double step_at_sample(locus_run& run, const spot& nearest, RPoint p) {
    constexpr double aside = 1e-4;
    const auto place = [&](double step, RPoint& out) {
        return step >= 0 && step <= run.last &&
               run.place(unsigned(nearest.branch), step / run.last * run.last, out);
    };
    RPoint q, next;
    double on = 0;
    for (int i = 0; i < 10 && std::abs(on) < 1; ++i) {
        const double step = run.round_the_end(nearest.step + on);
        if (!place(step, q)) break;
        if (norm(q - p) < 1e-6) return step;
        const double side = step + aside <= run.last ? aside : -aside;
        if (!place(step + side, next)) break;
        const RPoint way = 1 / side * (next - q);
        on += scal(p - q, way) / scal(way, way);
    }
    // At a corner of its path the curve may jump: then a hair's breadth decides.
    double found = nearest.step, distance = std::numeric_limits<double>::infinity();
    for (double side : {0., -aside, aside}) {
        const double step = std::clamp(nearest.step + side, 0., run.last);
        const double d = place(step, q) ? norm(q - p) : distance;
        if (d < distance - 0.01) found = step, distance = d;
    }
    return found;
}

// A point on the locus stays where it is. Between two samples the curve is bent: from the step
// found on their chord to that of the place over the same spot of it.
double nearest_step(locus_run& run, const spot& nearest, RPoint p) {
    if (!nearest.between) return step_at_sample(run, nearest, p);
    const RPoint chord = at(nearest.to) - at(nearest.from);
    zero_search zero{nearest.from.step, nearest.to.step, scal(at(nearest.from) - p, chord),
                     scal(at(nearest.to) - p, chord)};
    double step = nearest.step;
    for (int i = 0; i < 40 && zero.holds(step); ++i) {
        RPoint place;
        if (!run.place(unsigned(nearest.branch), step, place)) return nearest.step;
        const double off = scal(place - p, chord);
        if (std::abs(off) < 1e-10 * norm(chord)) break;
        zero.narrow(step, off);
        step = zero.guess();
    }
    // Where a line comes from infinity a hair's breadth may lead far away. The samples don't.
    RPoint place;
    const bool found = run.place(unsigned(nearest.branch), step / run.last * run.last, place) &&
                       norm(place - nearest.at) <= 10 * norm(chord) + 1;
    const bool first = norm(at(nearest.from) - p) < norm(at(nearest.to) - p);
    return found ? step : first ? nearest.from.step : nearest.to.step;
}

}  // namespace

void pt_on_locus(object* locus, valeur* point, point_param& param, ptsurcode mode) {
    const bool moved = mode == PT_FROM_POSITION || !param.kept;
    spot nearest;
    if (mode == PT_FROM_RATIO) {
        param.t = 0;
        param.u = point->h > 1 ? point->v / (point->h - 1) : 0;
    } else if (moved) {
        nearest = nearest_spot(seen_samples(locus), at(*point));
        param.t = nearest.branch;
    }
    point->infini_inexist_indetermine = VAL_UNDEFINED;
    if (!build.lieu_en_cours) lieu_a_jour(locus);
    const locus_work work(locus->children.size() + 1);
    locus_run run(locus, build.lieu_en_cours ? nullptr : locus->samples);
    if (!run) return;
    run.passes_lines = true;
    const unsigned branch = unsigned(param.t) & 3;
    if (moved && mode != PT_FROM_RATIO) param.u = nearest_step(run, nearest, at(*point)) / run.last;
    param.kept = true;
    RPoint place;
    if (!run.place(branch, std::clamp(param.u, 0.0, 1.0) * run.last, place)) return;
    put(*point, place);
    point->infini_inexist_indetermine = 0;
}

bool can_be_an_envelop(const object* locus) {
    if (locus->parents.size() < 2 || !locus->parents.front() || !locus->parents.back())
        return false;
    const object* driving = locus->parents.front();
    const int traced = locus->parents.back()->type->number;
    return (traced == TYPE_POINT || traced == TYPE_LINE || traced == TYPE_CIRCLE ||
            traced == TYPE_CONIC) &&
           driving->construction == &classe_ptsur && path_of(locus) &&
           !is_type(path_of(locus), TYPE_GRID);
}

bool change_nb_val_lieu(object* locus, int count) {
    const int before = locus->math_info.nb_pts();
    if (count == 1)
        count = before * 3 / 2;
    else if (count == -1)
        count = before * 2 / 3;
    else if (is_type(path_of(locus), TYPE_GRID))
        return false;
    count = std::clamp(count, FEWEST, MOST);
    if (count == before) return false;
    locus->math_info.nb_pts(count);  // which puts its samples out of date
    return true;
}

}  // namespace tirva
