// Crossings of loci, in the order of the driving point's path.
#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/crossing_numbers.h"
#include "conics/link_boxes.h"
#include "conics/loci.h"
#include "conics/locus_run.h"
#include "conics/zero_search.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"
#include "kinds/rows.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <memory>

namespace tirva {

namespace {

// ---- Bound by files. These decide how many crossings are found, and in which order. So they
// decide what a number means, by which macros and earlier files know a crossing. Distances are
// pixels.

// Nearer than this a locus touches the other curve, whatever the signs say.
constexpr double TOUCHING = 1e-5;
// As near as this to its end it ends on the other curve, which it may meet upright.
constexpr double ENDING = 0.02;
constexpr double LAST_SAMPLE = 20;   // as near as this it may end there
constexpr double AT_START = 1e-4;    // steps: a crossing there stays the first of a closed path
constexpr double LEAST_PART = 1e-6;  // of a link where a locus may cross and come back
// Between two samples it may do so when both together are nearer than so many times the way between
// them. Earlier files don't count what was missed at a steep corner, or where the way, measured
// from far out, had lost its digits.
constexpr double REACH = 1.1, REACH_AT_CORNER = 4;
constexpr double SAME_WAY = 0.99;               // part of the true one
constexpr int PARTS_OF_A_STEP = 16;             // in which a gap is searched
constexpr std::size_t MOST_CROSSINGS = 0xFFFF;  // have numbers
constexpr std::size_t FEWEST_SAMPLES = 64;      // to be halved when they take too much work
constexpr int MOST_HALVINGS = 8;

// ---- Free to tune. These decide where a crossing is, and whether it exists: its number stays.

constexpr double ASIDE = 1e-4;           // steps to a place that tells where the locus goes
constexpr double LEAST_STRETCH = 1e-13;  // part of the path
constexpr int MOST_ROUNDS = 40;          // to find a zero
constexpr double CONTACT = 1;            // pixels along which a locus may touch at one place
constexpr double FADING = 0.7;           // of the way before; see fades
constexpr double FAR = 100;              // pixels between a locus and a link that leaps over a pole

void add(std::vector<valeur>& row, RPoint place, bool rises) {
    put(row.emplace_back(), place);
    row.back().info.entier = rises ? CROSSING_RISES : CROSSING_FALLS;
}

// How far another curve is from a sample, and which way the locus would cross it there.
struct approach {
    double step = 0;
    RPoint at;
    double off = 0;
    bool rises = false;
};

// Where a locus turns back before it reaches the other curve two crossings have met, or will: they
// have their places after all others in the row, and don't exist. A closed way ends with its first
// sample.
void add_missed(const std::vector<approach>& way, bool closed, const std::vector<double>& crossed,
                std::vector<valeur>& row) {
    const std::size_t size = way.size() - closed;
    const double turn = way.back().step - way.front().step;
    auto turns_back = [&](const approach& before, const approach& nearest, const approach& after) {
        auto from_here = [&](double step) {
            return closed ? std::remainder(step - nearest.step, turn) : step - nearest.step;
        };
        const double first = from_here(before.step), last = from_here(after.step);
        return std::ranges::none_of(crossed, [&](double step) {  // not even between two samples
            return from_here(step) >= first && from_here(step) <= last;
        });
    };
    double before = way[0].off;
    std::size_t nearest = 0;
    for (std::size_t i = 1; i < (closed ? 2 : 1) * size; ++i) {
        const approach &p = way[i % size], &q = way[nearest % size];
        if (p.rises != q.rises) {
            before = 0;
        } else if (p.off > q.off + STANDING) {
            const approach &last = way[(nearest - 1) % size], &next = way[(nearest + 1) % size];
            if (before > q.off + STANDING && (!closed || i >= size) && turns_back(last, q, next))
                for (bool first : {true, false}) {
                    add(row, q.at + 0.25 * ((first ? last : next).at - q.at), q.rises == first);
                    row.back().infini_inexist_indetermine = VAL_UNDEFINED;
                }
            before = p.off;
        } else if (p.off >= q.off) {
            continue;
        }
        nearest = i;
    }
}

// Finds where a locus crosses another curve. Its samples only tell where to look, so that the
// number of crossings doesn't depend on them.
class crosser {
public:
    crosser(object* locus, const conic_equation& other)
        : run(locus, locus->samples),
          other(other),
          has_gaps(!locus->samples->complete || may_have_peaks(locus)) {}

    std::vector<valeur> crossings(const std::vector<locus_point>& samples) {
        if (!run) return {};
        std::vector<place> stretch;
        const locus_point* former = nullptr;  // the last place before the stretch
        for (const locus_point& p : samples) {
            const double way = stretch.empty() ? 0 : norm(at(p) - stretch.back().at);
            if (stretch.empty() || way > STANDING || !p.linked)
                stretch.push_back({p.step, at(p), other.value(at(p)),
                                   stretch.empty() ? 0 : stretch.back().way + way});
            if (p.linked) continue;
            branch = p.branch;
            if (former && former->branch == branch)
                search_gap({former->step, at(*former), other.value(at(*former))}, stretch.front());
            end_at(stretch.front(), former, -1);
            end_at(stretch.back(), &p == &samples.back() ? nullptr : &p + 1, 1);
            cross(stretch);
            miss(stretch);
            stretch.clear();
            former = &p;
        }
        std::stable_sort(found.begin(), found.end(), [](const crossing& a, const crossing& b) {
            return a.branch != b.branch ? a.branch < b.branch : a.step < b.step;
        });
        std::vector<valeur> row;
        for (const auto& later : {ends, uncounted})  // earlier files don't count them
            found.insert(found.end(), later.begin(), later.end());
        for (const crossing& c : found) {
            add(row, c.at, c.rises);
            if (!c.exists) row.back().infini_inexist_indetermine = VAL_UNDEFINED;
        }
        row.insert(row.end(), missed.begin(), missed.end());
        return row;
    }

private:
    struct place {
        double step = 0;
        RPoint at;
        double f = 0;    // the other curve's equation
        double way = 0;  // along the locus
    };
    struct crossing {
        unsigned branch;
        double step;
        RPoint at;
        bool rises;
        bool exists = true;  // else its number stays free
    };

    bool take(double step, place& p) {
        RPoint place;
        const double on_path = run.round_the_end(step);
        if (on_path < 0 || on_path > run.last || !run.place(branch, on_path, place)) return false;
        p = {step, place, other.value(place)};
        return true;
    }
    bool touches(const place& p) const { return other.clearance(p.at) < TOUCHING; }

    void add_crossing(const place& p, bool rises, bool exists = true) {
        double step = p.step;
        if (run.closed && std::abs(std::remainder(step, run.last)) < AT_START) step = 0;
        if (step > run.last) step -= run.last;
        found.push_back({branch, step, p.at, rises, exists});
    }

    // The first place after one where the locus touches the other curve, towards a sample, that is
    // clear of it.
    place beside(const place& touching, const place& sample) {
        for (double part = 1.0 / 64; part < 1; part *= 2) {
            place p;
            if (!take(touching.step + part * (sample.step - touching.step), p)) break;
            const double left = norm(p.at - sample.at);
            p.way = sample.way + (sample.step > p.step ? -left : left);
            if (other.clearance(p.at) > 2 * TOUCHING) return p;
        }
        return sample;
    }

    bool comes_round(const std::vector<place>& stretch) const {
        const place &first = stretch.front(), &last = stretch.back();
        return run.closed && last.step - first.step == run.last &&
               norm(last.at - first.at) < STANDING;
    }

    // The samples stop short of the place where the locus ends, or jumps to the next one. It may
    // end on the other curve.
    void end_at(const place& last, const locus_point* next, int direction) {
        if (run.jumps || touches(last) || other.clearance(last.at) > LAST_SAMPLE) return;
        if (next && next->branch != branch) next = nullptr;
        double outside = next ? next->step : last.step + direction;
        if (outside < 0 || outside > run.last) return;
        place end = last;
        for (double step; step = (end.step + outside) / 2, step != end.step && step != outside;) {
            place p;
            const bool belongs =
                take(step, p) && (!next || norm(p.at - last.at) < norm(p.at - tirva::at(*next)));
            if (belongs)
                end = p;
            else
                outside = step;
        }
        if (other.clearance(end.at) < ENDING)
            ends.push_back({branch, end.step, end.at, (last.f < 0) == (direction > 0)});
    }

    // From a place clear of the other curve on, the first one as near to it as this.
    RPoint place_at(double clearance, place from, place to) {
        while (std::abs(to.step - from.step) > LEAST_STRETCH * run.last) {
            place p;
            if (!take((from.step + to.step) / 2, p)) break;
            (other.clearance(p.at) > clearance ? from : to) = p;
        }
        return to.at;
    }
    // The locus comes ever nearer to the other curve, as exp(-x) to 0, and never meets it: each
    // further part of the distance takes it about as long as the one before.
    bool fades(const place* clear, const place& nearest) {
        if (!clear) return true;
        if (other.clearance(nearest.at) > 1e-9) return true;
        const RPoint first = place_at(1e-5, *clear, nearest),
                     second = place_at(1e-7, *clear, nearest),
                     third = place_at(1e-9, *clear, nearest);
        return norm(third - second) > FADING * norm(second - first);
    }
    // Whether the locus meets the other curve where its samples from first to last touch it,
    // between two places that are clear of it.
    bool meets(const place* before, const place* first, const place* last, const place* after) {
        const place& nearest =
            *std::min_element(first, last + 1, [&](const place& a, const place& b) {
                return other.clearance(a.at) < other.clearance(b.at);
            });
        const RPoint begin = before ? place_at(TOUCHING, *before, nearest) : first->at,
                     end = after ? place_at(TOUCHING, *after, nearest) : last->at;
        return norm(end - begin) < CONTACT || !fades(before, nearest) || !fades(after, nearest);
    }

    void miss(const std::vector<place>& stretch) {
        if (build.lieu_en_cours > 1) return;
        std::vector<approach> way;
        for (const place& p : stretch)
            way.push_back({p.step, p.at, other.clearance(p.at), p.f < 0});
        std::vector<double> crossed;
        for (const crossing& c : found)
            if (c.branch == branch) crossed.push_back(c.step);
        add_missed(way, comes_round(stretch), crossed, missed);
    }

    void cross(std::vector<place>& stretch) {
        const bool round = comes_round(stretch);  // then the last place is the first one again
        const auto end = stretch.end() - round;
        const auto clear =
            std::find_if_not(stretch.begin(), end, [this](const place& p) { return touches(p); });
        if (clear == end) return;
        const place last = stretch.back();
        if (round) {  // from a clear place round to itself
            stretch.pop_back();
            for (auto p = stretch.begin(); p != clear; ++p) p->step += run.last, p->way += last.way;
            std::rotate(stretch.begin(), clear, stretch.end());
            stretch.push_back(stretch.front());
            stretch.back().step += run.last;
            stretch.back().way += last.way;
        }
        // The signs where the locus touches the other curve say nothing, those beside do.
        const place *before = nullptr, *contact = nullptr;
        for (const place& p : stretch) {
            if (touches(p)) {
                if (!contact && before) cross(*before, beside(p, *before));
                if (!contact) contact = &p;
                continue;
            }
            if (contact) {
                const place after = beside((&p)[-1], p);
                const bool rises = after.f > 0;
                const bool returns = before && (beside(*contact, *before).f > 0) == rises;
                const bool exists = (before && !returns) || meets(before, contact, &p - 1, &p);
                place there = *contact;
                if (returns)
                    add_crossing(there, !rises, exists);
                else if (before && norm((&p)[-1].at - there.at) < CONTACT)
                    find_between(*before, after, there);
                add_crossing(there, rises, exists);
                cross(after, p);
            } else if (before) {
                cross(*before, p);
            }
            before = &p;
            contact = nullptr;
        }
        if (contact)
            add_crossing(*contact, before->f < 0, meets(before, contact, &stretch.back(), nullptr));
    }

    void cross(const place& a, const place& b) {
        if ((a.f < 0) != (b.f < 0)) return cross_once(a, b);
        const double near = other.clearance(a.at) + other.clearance(b.at), way = b.way - a.way,
                     true_way = norm(b.at - a.at);
        const bool looked = near < REACH * way + 1;
        if ((looked && cross_twice(a, b, way)) || !is_on_page(a, b)) return;
        const bool looks_again =
            near < REACH_AT_CORNER * true_way + 1 && !(looked && way > SAME_WAY * true_way);
        const auto counted = std::ptrdiff_t(found.size());
        if (!looks_again || !cross_twice(a, b, true_way)) search_gap(a, b);
        uncounted.insert(uncounted.end(), found.begin() + counted, found.end());
        found.erase(found.begin() + counted, found.end());
    }

    void cross_once(const place& a, const place& b) {
        place p;
        if (find_between(a, b, p)) add_crossing(p, a.f < 0, !is_leap(p));
    }

    static bool is_on_page(const place& a, const place& b) {
        const TMRECT& page = build.FullDrawingPage;
        return std::max(a.at.x, b.at.x) > page.left && std::min(a.at.x, b.at.x) < page.right;
    }

    // Where the samples are far apart a curve may pass the other one unseen, and come back, or go
    // on from the other side of a pole.
    void search_gap(place from, const place& to) {
        const int parts = int(
            std::min(std::ceil(PARTS_OF_A_STEP * (to.step - from.step)), double(PARTS_OF_A_STEP)));
        if (!has_gaps || parts < 2 || !is_on_page(from, to)) return;
        const double stride = (to.step - from.step) / parts;
        for (int i = 1; i <= parts; ++i) {
            place next = to, p;
            if (i < parts && !take(to.step - (parts - i) * stride, next)) return;
            if ((from.f < 0) != (next.f < 0) && find_between(from, next, p) && !is_leap(p))
                uncounted.push_back({branch, p.step, p.at, from.f < 0});
            from = next;
        }
    }

    // The signs differ there, but it isn't near the other curve, as at a pole.
    bool is_leap(const place& p) const { return other.clearance(p.at) > 1 + 1e-6 * norm(p.at); }

    bool find_between(const place& a, const place& b, place& p) {
        zero_search zero{a.step, b.step, a.f, b.f};
        p = a;
        for (int round = 0;
             round < MOST_ROUNDS && std::abs(zero.to - zero.from) > LEAST_STRETCH * run.last;
             ++round) {
            double step = zero.guess();
            if (!zero.holds(step)) step = (zero.from + zero.to) / 2;
            if (!take(step, p)) return false;
            if (p.f == 0) break;
            zero.narrow(step, p.f);
        }
        return true;
    }

    // After this step the locus comes nearer to the other curve.
    bool approaches(double step, bool negative) {
        place before, after;
        return take(step - ASIDE, before) && take(step + ASIDE, after) &&
               (negative ? after.f > before.f : after.f < before.f);
    }

    // Both ends are on one side of the other curve. Between them the locus may touch it, or cross
    // it and come back. Answers whether it does, as far as that was found.
    bool cross_twice(const place& a, const place& b, double way) {
        const bool negative = a.f < 0;
        if (!approaches(a.step, negative) || approaches(b.step, negative)) return false;
        place p;
        for (double from = a.step, to = b.step, part = 1; part > LEAST_PART; part /= 2) {
            if (!take((from + to) / 2, p)) return false;
            if ((p.f < 0) != negative && !touches(p)) {
                cross_once(a, p);
                cross_once(p, b);
                return true;
            }
            if (other.clearance(p.at) > 2 * part * way + TOUCHING) return false;
            (approaches(p.step, negative) ? from : to) = p.step;
        }
        // At the end of the path it may have come nearer all the time.
        const bool exists = other.clearance(p.at) < other.clearance(b.at) / 2;
        add_crossing(p, negative, exists);
        add_crossing(p, !negative, exists);
        return true;
    }

    locus_run run;
    const conic_equation& other;
    const bool has_gaps;
    unsigned branch = 0;
    std::vector<crossing> found, ends, uncounted;
    std::vector<valeur> missed;
};

// A place of a locus, and how it moves on with the steps.
struct motion {
    RPoint at, speed;
    bool exists = false;
};
motion motion_at(object* locus, unsigned branch, double step) {
    locus_run run(locus, locus->samples);
    const double aside = step + ASIDE > run.last ? -ASIDE : ASIDE;
    RPoint here, next;
    if (!run.place(branch, step, here) || !run.place(branch, step + aside, next)) return {};
    return {here, (next - here) / aside, true};
}

// Where two loci cross, near a crossing of their chords. They run in turn: both may move the same
// objects.
RPoint true_crossing(object* one, const locus_point& a, double step, object* other,
                     const locus_point& b, double other_step, RPoint of_chords) {
    for (int round = 0; round < 8; ++round) {
        const motion m = motion_at(one, a.branch, step), n = motion_at(other, b.branch, other_step);
        const RPoint between = n.at - m.at;
        if (!m.exists || !n.exists || norm1(m.at - of_chords) > 2) break;
        if (norm1(between) < 1e-6) return m.at;
        const double across = det(m.speed, n.speed);
        step += det(between, n.speed) / across;
        other_step += det(between, m.speed) / across;
    }
    return of_chords;
}

// Where samples are coarse a link may lead over a pole: the locus isn't near its chord.
bool leaps_over(object* locus, const locus_point& from, const locus_point& to, double step,
                RPoint on_chord) {
    if (norm(at(to) - at(from)) < FAR) return false;
    locus_run run(locus, locus->samples);
    RPoint there;
    return run.place(from.branch, step, there) && norm(there - on_chord) > FAR;
}

struct link_crossing {
    std::size_t link, other_link;
    double step, other_step;
    RPoint at;
    bool rises;
};
std::vector<link_crossing> link_crossings(const link_boxes& one, const link_boxes& other) {
    std::vector<link_crossing> found;
    one.for_each_near(other, [&](std::size_t i, std::size_t k) {
        const auto [a, b] = one[i];
        const auto [c, d] = other[k];
        const RPoint u = at(*b) - at(*a), w = at(*d) - at(*c), between = at(*c) - at(*a);
        const double across = det(u, w), t = det(between, w) / across, s = det(between, u) / across;
        if (t >= 0 && t < 1 && s >= 0 && s < 1 && found.size() < MOST_CROSSINGS)
            found.push_back({i, k, a->step + t * (b->step - a->step),
                             c->step + s * (d->step - c->step), at(*a) + t * u, across > 0});
    });
    std::ranges::sort(found, [](const link_crossing& a, const link_crossing& b) {
        return a.link != b.link ? a.link < b.link : a.other_link < b.other_link;
    });
    return found;
}

// How far the other locus is counts upwards: where two graphs come near each other changes little
// while one is moved.
void miss_locus(const locus_samples& one, const link_boxes& other,
                const std::vector<link_crossing>& met, std::vector<valeur>& row) {
    std::vector<double> crossed;
    for (const link_crossing& m : met) crossed.push_back(m.step);
    std::vector<approach> way;
    for (const locus_point& p : one.points) {
        const auto [link, below] = other.level_with(at(p));
        const bool rightwards = other[link].to->h > other[link].from->h;
        way.push_back({p.step, at(p), std::abs(below), (below > 0) != rightwards});
        if (p.linked) continue;
        const bool closed = way.size() > 3 && norm(way.back().at - way.front().at) < STANDING;
        add_missed(way, closed, crossed, row);
        way.clear();
    }
}

using shared_samples = std::shared_ptr<const locus_samples>;

// The whole curve with half its samples, and again, as long as they would take too much work.
template <typename Test>
void make_coarser(std::initializer_list<shared_samples*> curves, Test too_much) {
    for (int halvings = 0; halvings < MOST_HALVINGS && too_much(); ++halvings)
        for (shared_samples* samples : curves) {
            if ((*samples)->points.size() < FEWEST_SAMPLES) continue;
            auto half = std::make_shared<locus_samples>();
            bool kept = false;
            for (const locus_point& p : (*samples)->points) {
                kept = !kept || !p.linked;
                if (kept) half->points.push_back(p);
                if (!p.linked) kept = false;
            }
            *samples = std::move(half);
        }
}

void cross_locus(object* locus, object* other, const locus_work& work, std::vector<valeur>& row) {
    shared_samples samples = locus->samples, other_samples = other->samples;
    make_coarser({&samples, &other_samples}, [&] {
        const link_boxes links(*samples), other_links(*other_samples);
        const auto pairs = std::int64_t(links.size() * other_links.size());
        return links.pairs_near(other_links) / 16 + pairs / 800 > work.left();
    });
    const link_boxes links(*samples), other_links(*other_samples);
    if (!links.size() || !other_links.size()) return;
    const std::vector<link_crossing> met = link_crossings(links, other_links);
    for (const link_crossing& m : met) {
        const auto [a, b] = links[m.link];
        const auto [c, d] = other_links[m.other_link];
        add(row, true_crossing(locus, *a, m.step, other, *c, m.other_step, m.at), m.rises);
        if (leaps_over(locus, *a, *b, m.step, m.at) ||
            leaps_over(other, *c, *d, m.other_step, m.at))
            row.back().infini_inexist_indetermine = VAL_UNDEFINED;
    }
    if (!build.lieu_en_cours) miss_locus(*samples, other_links, met, row);
}

// The centre of an arc jumps to its other side, but what crosses it goes on in the same sense.
bool bent_over(const object* arc) {
    const valeur* c = arc->values.data();
    return !is_direction(c[3]) && det(at(c[1]) - at(c[0]), at(c[2]) - at(c[0])) < 0;
}

}  // namespace

short calcinter_locus(object* locus, object* other, valeur out[2], std::uint32_t number,
                      inter_info* all) {
    const int type = other->type->number;
    const bool straight = type >= TYPE_SEGMENT && type <= TYPE_AXES;
    if (locus->type->number != TYPE_LOCUS || !can_be_an_envelop(locus) ||
        !(straight || (type >= TYPE_CIRCLE && type <= TYPE_CONIC) ||
          (type == TYPE_LOCUS && can_be_an_envelop(other))))
        return INTER_ASK_OTHER;
    lieu_a_jour(locus);
    if (type == TYPE_LOCUS) lieu_a_jour(other);
    const int rows = straight ? nb_dir_possible(other) : 1;
    const locus_work work(std::max(locus->children.size(), other->children.size()) + 1);
    shared_samples samples = locus->samples;
    make_coarser({&samples},
                 [&] { return std::int64_t(samples->points.size()) > work.left() / rows; });
    return answer_from_rows(rows, out, number, all, [&](int j, std::vector<valeur>& row) {
        valeur line[2];
        if (type == TYPE_LOCUS) return cross_locus(locus, other, work, row);
        if (straight && (!direction_of(other, j, line) || is_direction(line[0]))) return;
        const double side = type == TYPE_ARC && bent_over(other) ? -1 : 1;
        const conic_equation equation = side * equation_of_curve(other, j);
        row = crosser(locus, equation).crossings(samples->points);
        for (valeur& p : row)
            if (straight ? off_direction(other, j, p)
                         : type == TYPE_ARC && not_ptsurarc(p, other->values.data()))
                p.infini_inexist_indetermine |= VAL_UNDEFINED;
    });
}

}  // namespace tirva
