// Crossings with conics.
#include "base/vectors.h"
#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/intersection_sets.h"
#include "editing/pointer_state.h"
#include "figure/geometry.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "kinds/rows.h"
#include "support/figure_fixture.h"
#include "tools/conic_handlers.h"

#include <algorithm>
#include <functional>
#include <map>
#include <random>

namespace tirva {
namespace {

struct Intersections : FigureTest {
    // As files are read: the set first, then the point with its number.
    object* crossing(object* a, object* b, std::uint32_t number,
                     const std::shared_ptr<infomacro>& application = nullptr) {
        object* set = search_create_intersection(a, b, application);
        object* made = make(classe_ptint, {set});
        accroit_nb_intersection(set, number, {}, made);
        made->math_info.word = number;
        compute();
        return made;
    }
    object* circle(double x, double y, double r) {
        return make(classe_cercle, {point(x, y), point(x + r, y)}, 1);
    }
    object* conic(std::initializer_list<RPoint> places) {
        dyn_array_object points;
        for (RPoint p : places) points.push_back({point(p.x, p.y)});
        return make(classe_conic, std::move(points));
    }
    object* ellipse(double x, double y, double a, double b) {
        return conic({{x + a, y}, {x, y + b}, {x - a, y}, {x, y - b}, {x + 0.6 * a, y + 0.8 * b}});
    }
    // Clicks two curves with the tool that makes all their crossings.
    void intersect(object* a, object* b) {
        build.default_const = &classe_intersection;
        pointer.create_point = MAKES_NO_POINT;
        short method = 0;
        object* made = nullptr;
        for (object* curve : {a, b}) {
            pointer.lequel = {{curve}};
            select_intersection(&method, &made);
        }
    }
    // Moves what a curve is built on.
    void shift(object* curve, double dx, double dy) {
        for (object* p : curve->parents) p->values[0].h += dx, p->values[0].v += dy;
        compute();
    }
};

bool defined(const object* point) {
    return !(point->flags & FLAG_UNDEFINED);
}
RPoint place(const object* point) {
    return at(point->values[0]);
}

// A line turns about the end of an arc. Its other crossing leaves the arc there and never stands in
// for the end.
TEST_F(Intersections, TheOtherCrossingIsGoneBeyondTheArc) {
    object* end = point(260, 170);
    object* arc = make(classe_arc, {point(40, 210), point(110, 40), end});
    object* turning = point(0, 0);
    object* line = make(classe_droite, {end, turning}, 1);
    object *first = crossing(line, arc, 0), *second = crossing(line, arc, 0x10000);
    supp_select_object(second);
    int seen = 0;
    for (int degrees = 1; degrees < 360; degrees += 2) {
        const double turn = degrees * 0.0174532925199433;
        move(turning, 260 + 150 * std::cos(turn), 170 + 150 * std::sin(turn));
        if (!defined(first)) continue;
        ++seen;
        EXPECT_GT(norm(place(first) - place(end)), 1e-3) << degrees;
    }
    EXPECT_NEAR(seen, 106, 3);
}

// The circle round a triangle is straightened and bent to the other side: its centre jumps.
TEST_F(Intersections, StayOnACircleWhoseCentrePassesThroughInfinity) {
    object *a = point(100, 50), *b = point(102, 100), *c = point(100, 150);
    object *one = make(classe_mediatrice, {a, b}), *other = make(classe_mediatrice, {b, c});
    object* bent = make(classe_cercle, {crossing(one, other, 0), a}, 1);
    object *fixed = circle(120, 100, 50),
           *line = make(classe_droite, {point(0, 60), point(9, 61)}, 1);
    for (object* through : {fixed, line}) {
        object *first = crossing(through, bent, 0), *second = crossing(through, bent, 0x10000);
        const RPoint before[] = {place(first), place(second)};
        move(b, 98, 100);
        EXPECT_LT(std::min(norm(place(first) - before[0]), norm(place(second) - before[1])), 5);
        EXPECT_GT(norm(place(first) - place(second)), 50);
        // Reopened it is the same crossing.
        EXPECT_EQ(place(crossing(through, bent, first->math_info.word)).y, place(first).y);
        move(b, 102, 100);
    }
}

// A side that begins at another corner of a flat triangle meets its circle there. Rounding leaves
// the crossing a little off the side.
TEST_F(Intersections, AreFoundWhereASideEndsOnACircle) {
    object *a = point(100, 100), *b = point(300, 100.3), *c = point(500, 100);
    object *one = make(classe_mediatrice, {a, b}), *other = make(classe_mediatrice, {b, c});
    object* round = make(classe_cercle, {crossing(one, other, 0), a}, 1);
    object* side = make(classe_segment, {c, point(900, 102)});
    object* ends[] = {crossing(side, round, 0), crossing(side, round, 0x10000)};
    for (int x = 490; x < 510; ++x)
        for (int y = 100; y > 90; --y) {
            move(c, x, y);
            EXPECT_TRUE(std::ranges::any_of(ends,
                                            [&](const object* end) {
                                                return defined(end) &&
                                                       norm(place(end) - place(c)) < 1e-3;
                                            }))
                << x << ' ' << y;
        }
}

// Rounding would leave two points on a tangent, some way from where it touches.
TEST_F(Intersections, TangentsTouchOnce) {
    object* circle = this->circle(100, 50, 70);
    object* line = make(classe_droite, {point(0, 120 - 1e-12), point(200, 120 - 1e-12)}, 1);
    for (std::uint32_t number : {0, 0x10000})
        EXPECT_EQ(place(crossing(line, circle, number)).x, 100);
}

// The conic runs through points of a circle, the tangent is built at another one.
TEST_F(Intersections, TangentsOfAConicTouchItOnceWhileItIsDragged) {
    object *centre = point(450, 300), *round = make(classe_cercle, {centre, point(450, 180)}, 1);
    dyn_array_object on_it;
    for (double turn : {0.1, 1.2, 2., 3.1, 4.3, 5.2}) {
        build.val_default[0] = {450 + 120 * std::cos(turn), 300 + 120 * std::sin(turn)};
        on_it.push_back({make(classe_ptsur, {round}, 3)});
    }
    object* contact = on_it.back().obj;
    on_it.pop_back();
    object* conic = make(classe_conic, on_it);
    object* arm = make(classe_droite, {centre, contact}, 1);
    object* tangent = make(classe_perpendiculaire, {contact, arm});
    object *one = crossing(tangent, conic, 0), *other = crossing(tangent, conic, 0x10000);
    for (int y = 180; y > 120; --y) {
        move(round->parents[1], 450, y);
        ASSERT_TRUE(defined(one) && defined(other)) << y;
        EXPECT_LT(norm(place(one) - place(contact)) + norm(place(other) - place(contact)), 1e-6);
    }
}

// Rounding would place points anywhere on it.
TEST_F(Intersections, ALineOfAConicMeetsItNowhere) {
    const auto on_line = [](double t) { return RPoint{10.1 + 7.3 * t, 20.7 + 3.1 * t}; };
    object* curve = conic({on_line(0), on_line(3.3), on_line(17.9), {300, 10}, {200, 330}});
    object* line =
        make(classe_droite,
             {point(on_line(-5.1).x, on_line(-5.1).y), point(on_line(40.7).x, on_line(40.7).y)}, 1);
    for (std::uint32_t number : {0, 0x10000}) EXPECT_FALSE(defined(crossing(line, curve, number)));
}

// A point that drives others may go to infinity, and a line or circle with it.
TEST_F(Intersections, CurvesAtInfinityAreMetThere) {
    object *far = point(3, 4), *end = point(3, 4);
    for (object* p : {far, end}) {
        p->values[0].infini_inexist_indetermine = VAL_DIRECTION;
        p->flags |= FLAG_INFINITY;
    }
    object* line = make(classe_droite, {point(0, 0), point(10, 5)}, 1);
    object* circle = make(classe_cercle, {far, end}, 1);
    object* curve = conic({{160, 250}, {170, 200}, {200, 170}, {100, 130}, {130, 100}});
    object* halfway = make(classe_mediatrice, {point(0, 0), far});
    for (object* at_infinity : {circle, halfway})
        for (object* other : {line, curve})
            for (std::uint32_t number : {0, 0x10000}) {
                const object* p = crossing(other, at_infinity, number);
                EXPECT_TRUE(!defined(p) || p->flags & FLAG_INFINITY) << other->type->number;
            }
}

// The centre of an arc's circle jumps from one side to the other as the arc is bent over.
TEST_F(Intersections, StayOnAnArcThatIsBentOver) {
    for (double start : {150, 200, 250}) {
        object* middle = point(300, start);
        object* arc = make(classe_arc, {point(200, 200), middle, point(400, 200)});
        object* upright = make(classe_droite, {point(340, 0), point(340, 400)}, 1);
        object* falling = make(classe_droite, {point(340, 400), point(340, 0)}, 1);
        for (object* other : {upright, falling, circle(240, 200, 100)}) {
            inter_info all;
            arc->type->intersection(arc, other, nullptr, INTER_ALL, &all);
            ASSERT_EQ(all.num.size(), 1u);
            object* point = crossing(other, arc, all.num[0]);
            for (double y : {180, 200, 230, 250, 199, 200, 150}) {
                SCOPED_TRACE(testing::Message() << start << " to " << y);
                move(middle, 300, y);
                ASSERT_TRUE(defined(point));
                EXPECT_NEAR(place(point).x, 334, 8);
            }
            move(middle, 300, start);
        }
    }
}

// While one curve is dragged through the other, their two crossings run on without a jump. At any
// moment the numbers, which are all that a file keeps, find the same places again.
TEST_F(Intersections, KeepTheirIdentityWhileACurveIsDragged) {
    using builder = std::function<object*(RPoint)>;
    const builder line = [&](RPoint o) {
        return make(classe_droite, {point(o.x, o.y + 100), point(o.x + 300, o.y + 120)}, 1);
    };
    const builder upright = [&](RPoint o) {
        return make(classe_droite, {point(o.x, o.y), point(o.x + 100, o.y + 300)}, 1);
    };
    const builder small = [&](RPoint o) { return circle(o.x + 40, o.y - 60, 50); };
    const builder wide = [&](RPoint o) { return circle(o.x + 150, o.y + 100, 80); };
    const builder flat = [&](RPoint o) { return ellipse(o.x + 150, o.y + 100, 120, 90); };
    const builder high = [&](RPoint o) { return ellipse(o.x + 40, o.y - 60, 50, 60); };
    // All circles about the points of a circle that pass through one of them touch a cardioid.
    const builder heart = [&](RPoint o) {
        object *centre = point(o.x + 150, o.y + 120), *cusp = point(o.x + 200, o.y + 120);
        object* path = make(classe_cercle, {centre, cusp}, 1);
        build.val_default[0] = {o.x + 120, o.y + 160};
        object* driving = make(classe_ptsur, {path}, 3);
        object* made = make(classe_locus, {driving, make(classe_cercle, {driving, cusp}, 1)});
        made->math_info.lkpt(1);
        made->math_info.envelop(1);
        made->math_info.nb_pts(12);
        return made;
    };
    const builder hyperbola = [&](RPoint o) {
        const RPoint p[] = {{160, 250}, {170, 200}, {200, 170}, {100, 130}, {130, 100}};
        return conic({o + p[0], o + p[1], o + p[2], o + p[3], o + p[4]});
    };
    struct {
        const char* name;
        builder fixed, moved;
        RPoint step;
    } const cases[] = {
        {"circle through a line", line, small, {0.5, 1}},
        {"circle over a circle", wide, small, {1, 1}},
        {"circle over an ellipse", flat, small, {1, 0.9}},
        {"ellipse through a line", line, high, {0.5, 1}},
        {"ellipse over a circle", wide, high, {1, 1}},
        {"line over a hyperbola", hyperbola, upright, {1, 0}},
        {"line over a cardioid", heart, upright, {1, 0}},
        {"circle over a cardioid", heart, small, {1, 1}},
        {"hyperbola over a cardioid", heart, hyperbola, {-1, 0.5}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        object *fixed = c.fixed({0, 0}), *moved = c.moved({0, 0});
        std::vector<object*> points;
        for (std::uint32_t i = 0; i < 4; ++i) points.push_back(crossing(fixed, moved, i << 16));
        std::map<object*, RPoint> before;
        for (int step = 1; step <= 300; ++step) {
            shift(moved, c.step.x, c.step.y);
            object* reopened = step % 30 ? nullptr : c.moved(step * c.step);
            for (std::uint32_t i = 0; i < 4; ++i) {
                object* p = points[i];
                if (reopened) {
                    const object* q = crossing(fixed, reopened, p->math_info.word);
                    EXPECT_EQ(defined(p), defined(q));
                    if (defined(p)) {
                        EXPECT_LT(norm(place(p) - place(q)), 1e-6);
                    }
                }
                if (!defined(p)) {
                    before.erase(p);
                    continue;
                }
                if (before.count(p)) {
                    EXPECT_LT(norm(place(p) - before[p]), 25) << step;
                }
                before[p] = place(p);
            }
        }
    }
}

// A file doesn't keep what a macro makes on the way: it is applied again, with the numbers it was
// defined with.
TEST_F(Intersections, OfAMacroKeepTheNumbersItGaveThem) {
    object* curve = conic({{160, 250}, {170, 200}, {200, 170}, {100, 130}, {130, 100}});
    object* line = make(classe_droite, {point(0, 160), point(300, 170)}, 1);
    const auto application = std::make_shared<infomacro>();
    object *hidden = crossing(line, curve, 0, application), *own = crossing(line, curve, 0);
    bool differ = false;
    for (int x = 100; x < 300; x += 5) {
        move(curve->parents[3], x, 130);
        EXPECT_EQ(hidden->math_info.word, 0u);
        differ |= own->math_info.word != 0;
    }
    EXPECT_TRUE(differ);
}

// The line through a point of a circle meets it there and once more. The crossing is always the
// other one, although the two change places as the line turns.
TEST_F(Intersections, LeaveACommonPointAlone) {
    object* round = circle(100, 100, 50);
    object *on = round->parents[1], *end = point(200, 300);
    object* line = make(classe_droite, {on, end}, 1);
    for (std::uint32_t number : {0u, 0x10000u}) {
        object* other = crossing(round, line, number);
        EXPECT_EQ(has_pt_commun(other->parents[0]), on);
        for (int turn = 0; turn < 360; turn += 7) {
            move(end, 150 + 80 * std::cos(turn / 57.3), 100 + 80 * std::sin(turn / 57.3));
            ASSERT_TRUE(defined(other));
            EXPECT_GT(norm(place(other) - place(on)), 1) << turn;
            EXPECT_NEAR(norm(place(other) - RPoint{100, 100}), 50, 1e-9);
        }
        supp_select_object(other);
        EXPECT_FALSE(has_child(line));  // its set went with the last point
    }
}

// The same for a line through the point that describes a locus.
TEST_F(Intersections, LeaveTheTracedPointOfALocusAlone) {
    object* path = circle(100, 100, 50);
    build.val_default[0] = {60, 130};
    object* driving = make(classe_ptsur, {path}, 3);
    object *traced = make(classe_milieu, {driving, point(300, 100)}), *end = point(200, 130);
    object* locus = make(classe_locus, {driving, traced});
    locus->math_info.nb_pts(12);
    object* line = make(classe_droite, {traced, end}, 1);
    object* other = nullptr;
    for (std::uint32_t number : {0u, 0x10000u})
        if (object* made = crossing(line, locus, number); norm(place(made) - place(traced)) > 1)
            other = made;
    ASSERT_TRUE(other);
    for (int turn = 0; turn < 360; turn += 7) {
        move(end, 200 + 80 * std::cos(turn / 57.3), 100 + 80 * std::sin(turn / 57.3));
        ASSERT_TRUE(defined(other));
        EXPECT_GT(norm(place(other) - place(traced)), 0.1) << turn;
        EXPECT_NEAR(norm(place(other) - RPoint{200, 100}), 25, 1e-6);
    }
}

// A crossing that slips off the end of a segment is followed beyond it.
TEST_F(Intersections, ComeBackWhenTheSegmentReachesTheLocusAgain) {
    object* path = circle(100, 100, 50);
    build.val_default[0] = {60, 130};
    object* driving = make(classe_ptsur, {path}, 3);
    object* locus =
        make(classe_locus, {driving, make(classe_symetrique, {driving, point(200, 100)})});
    // It begins inside.
    for (RPoint end_place : {RPoint{400, 110}, RPoint{200, 110}}) {
        object* end = point(end_place.x, end_place.y);
        object* segment = make(classe_segment, {point(300, 100), end});
        object* points[] = {crossing(segment, locus, 0), crossing(segment, locus, 0x10000)};
        object* there = points[defined(points[1])];
        ASSERT_TRUE(defined(there));
        const RPoint before = place(there);
        move(end, 310, 100);
        EXPECT_FALSE(defined(there));
        move(end, end_place.x, end_place.y);
        ASSERT_TRUE(defined(there));
        EXPECT_LT(norm(place(there) - before), 1e-3);
    }
}

TEST_F(Intersections, OfEqualOrMissingCurvesAreUndefined) {
    object *a = circle(100, 100, 50), *b = circle(100, 100, 50), *far = circle(900, 900, 50);
    object *one = ellipse(100, 100, 80, 50), *same = ellipse(100, 100, 80, 50);
    object* none = conic({{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}});
    for (auto [c, d] : {std::pair(a, b), {a, far}, {one, same}, {one, far}, {none, a}, {none, one}})
        for (std::uint32_t number : {0u, 0x10000u, 0x30000u, 0x50003u, INTER_ALL - 1})
            EXPECT_FALSE(defined(crossing(c, d, number)));
}

// A click on two curves makes all their crossings, a click where they cross the one there.
TEST_F(Intersections, AreMadeWhereTheUserPoints) {
    object* round = circle(100, 100, 50);
    object* line = make(classe_droite, {point(0, 100), point(200, 100)}, 1);
    build.default_const = &classe_intersection;
    short method = 0;
    object* made = nullptr;
    const auto click_on_crossing = [&](double x, double y) {
        build.val_default[0] = {x, y};
        pointer.create_point = MAKES_CROSSING;
        pointer.lequel = {{line}, {round}};
        const bool complete = select_intersection(&method, &made);
        object* point =
            complete ? construct_object({.method = method, .created = &created}) : nullptr;
        init_flag(FLAG_TRANSIENT);
        return point;
    };
    object* right = click_on_crossing(146, 103);
    ASSERT_TRUE(right);
    EXPECT_NEAR(right->values[0].h, 150, 1e-9);
    EXPECT_EQ(click_on_crossing(152, 99), right);
    EXPECT_EQ(click_on_crossing(100, 60), nullptr);

    build.info->constituents.clear();
    pointer.create_point = MAKES_NO_POINT;
    pointer.lequel = {{line}};
    EXPECT_FALSE(select_intersection(&method, &made));
    EXPECT_EQ(made, nullptr);
    pointer.lequel = {{round}};
    EXPECT_FALSE(select_intersection(&method, &made));
    ASSERT_TRUE(made);
    EXPECT_NEAR(made->values[0].h, 50, 1e-9);
    EXPECT_EQ(made->parents, right->parents);
    EXPECT_TRUE(build.info->constituents.empty());
    EXPECT_EQ(line->flags | round->flags, 0u);
}

// Some crossings are there already when the curves are clicked in the other order.
TEST_F(Intersections, TheMissingOnesAreMadeInEitherOrderOfClicks) {
    const auto triangle = [&](double x, double y, double size) {
        return make(classe_triangle, {point(x, y), point(x + size, y + 9), point(x + 5, y + size)});
    };
    const auto arc = [&](double x, double y, double height) {
        return make(classe_arc, {point(x, y), point(x + 100, y - height), point(x + 200, y)});
    };
    const struct {
        object *a, *b;
        std::size_t crossings;
    } cases[] = {{circle(100, 100, 50), circle(150, 110, 60), 2},
                 {triangle(300, 0, 200), triangle(450, 150, -200), 6},
                 {arc(600, 200, 90), arc(600, 150, -90), 2},
                 {ellipse(100, 400, 90, 40), ellipse(100, 400, 40, 90), 4}};
    for (const auto& [a, b, count] : cases) {
        SCOPED_TRACE(a->type->number);
        intersect(a, b);
        object* set = search_create_intersection(a, b);
        const auto all = set->inter_points;
        ASSERT_EQ(all.size(), count);
        for (std::size_t i = 1; i < count; ++i) supp_select_object(all[i].point);
        intersect(b, a);
        ASSERT_EQ(set->inter_points.size(), count);
        for (const inter_point& before : all)
            EXPECT_TRUE(std::ranges::any_of(set->inter_points, [&](const inter_point& now) {
                return defined(now.point) && norm(place(now.point) - at(before.value)) < 1e-9;
            }));
    }
}

// Two curves on random corners, some of them shared, with all their crossings.
struct RoundTrips : Intersections {
    std::mt19937 chance;
    std::vector<object*> corners;

    void begin(unsigned seed) {
        nettoie_val_tobjet();
        figure = std::make_unique<tirva_win_info>();
        build.info = figure.get();
        construct_axe_invisible();
        chance.seed(seed);
        corners.clear();
    }
    // No crossing stands on another one; it may fall on a corner.
    bool has_one_point(RPoint where) {
        int crossings = 0, others = 0;
        for (const object* o = figure->first; o; o = o->next)
            if (o->type->number == TYPE_POINT && defined(o) && norm(place(o) - where) < 1e-3)
                ++(o->construction == &classe_ptint ? crossings : others);
        return crossings == 1 || (crossings == 0 && others > 0);
    }
    int upto(int most) { return int(chance() % unsigned(most + 1)); }
    object* curve_through(construct_class& construction, std::size_t count, short method = 0) {
        std::vector<object*> chosen;
        while (chosen.size() < count) {
            if (corners.size() < 3 || upto(3) > 0)
                corners.push_back(point(100 + upto(600), 100 + upto(400)));
            object* corner = corners[std::size_t(upto(int(corners.size()) - 1))];
            if (!std::ranges::count(chosen, corner)) chosen.push_back(corner);
        }
        dyn_array_object parents;
        for (object* corner : chosen) parents.push_back({corner});
        build.nb_needed_val = static_cast<unsigned short>(count + 1);
        if (&construction != &classe_mediatrice) return make(construction, parents, method);
        intersect(make(construction, {chosen[0], chosen[1]}),
                  make(construction, {chosen[1], chosen[2]}));
        return make(classe_cercle, {figure->last, chosen[0]}, FROM_TWO_POINTS);
    }
    object* any_curve() {
        switch (upto(8)) {
            case 0:
                return curve_through(classe_segment, 2);
            case 1:
                return curve_through(classe_demidroite, 2, FROM_TWO_POINTS);
            case 2:
                return curve_through(classe_droite, 2, FROM_TWO_POINTS);
            case 3:
                return curve_through(classe_cercle, 2, FROM_TWO_POINTS);
            case 4:
                return curve_through(classe_arc, 3);
            case 5:
                return curve_through(classe_triangle, 3);
            case 6:
                return curve_through(classe_polygone, 4);
            case 7:
                return curve_through(classe_mediatrice, 3);  // the circle round a triangle
            default:
                return curve_through(classe_conic, 5);
        }
    }
};

// A corner is dragged away and back, in small steps and large. On the way the figure is saved and
// opened again.
TEST_F(RoundTrips, EndWhereTheyBegan) {
    for (unsigned seed = 1; seed <= 400; ++seed) {
        SCOPED_TRACE(seed);
        begin(seed);
        object *a = any_curve(), *b = any_curve();
        inter_info all;
        cross(a, b, nullptr, INTER_ALL, &all);
        const auto one = std::ranges::find_if(all.val, exists);
        if (a == b || one == all.val.end()) continue;
        // Sometimes one of them is there before the others.
        if (upto(1)) point_at_crossing(a, b, *one, all.num[std::size_t(one - all.val.begin())]);
        upto(1) ? intersect(a, b) : intersect(b, a);
        for (const valeur& crossing : all.val) {
            if (!exists(crossing) || is_direction(crossing)) continue;
            EXPECT_TRUE(has_one_point(at(crossing)));
        }

        std::map<std::uint32_t, RPoint> made;
        for (const inter_point& entry : search_create_intersection(a, b)->inter_points)
            if (entry.number != INTER_COMMON && !is_direction(entry.value))
                made[entry.point->index] = place(entry.point);
        const std::uint32_t corner = corners[std::size_t(upto(int(corners.size()) - 1))]->index;
        const RPoint home = place(ind2ptr(corner)), way(upto(600) - 300, upto(400) - 200);
        auto go = [&](double part) {
            move(ind2ptr(corner), std::round(home.x + part * way.x),
                 std::round(home.y + part * way.y));
        };
        const int speeds[] = {1, 3, 10, 40, 150}, away = speeds[upto(4)], back = speeds[upto(4)];
        for (int i = 1; i <= away; ++i) go(double(i) / away);
        const std::string saved = mise_a_plat_figure();
        for (bool reopened : {false, true}) {
            if (reopened) {
                nettoie_val_tobjet();
                figure = std::make_unique<tirva_win_info>();
                build.info = figure.get();
                ASSERT_TRUE(read_figure_from_file(saved, ""));
            }
            for (int i = back; i-- > 0;) go(double(i) / back);
            for (const auto& [index, start] : made) {
                EXPECT_TRUE(defined(ind2ptr(index))) << reopened;
                EXPECT_LT(norm(place(ind2ptr(index)) - start), 1e-3) << reopened;
            }
        }
    }
}

// Old files may give two points one number, or the place of the point they already have.
TEST_F(Intersections, OfOldFilesAreSetRight) {
    object* round = circle(100, 100, 50);
    object* line = make(classe_droite, {point(0, 100), point(200, 100)}, 1);
    object *left = crossing(line, round, 0), *twin = crossing(line, round, 0),
           *third = crossing(line, round, 0);
    check_valide_inter_index(twin);
    check_valide_inter_index(third);
    EXPECT_EQ(twin->math_info.word, 0x10000u);
    EXPECT_EQ(other_pt_intersection(left->parents[0], left), twin);
    object* built = make(classe_segment, {third, point(0, 0)});
    delete_muliple_pt_intersection();
    EXPECT_EQ(built->parents[0]->math_info.word & 0xFFFF, 0u);
    EXPECT_EQ(left->parents[0]->inter_points.size(), 2u);

    object* there = point(50, 100);
    object* other = make(classe_ptint, {left->parents[0]});
    accroit_nb_intersection(left->parents[0], 0, {}, other);
    const_obj(left->parents[0]);
    correct_bug_third_object(other, there);
    EXPECT_EQ(other->math_info.word, 0x10000u);
    EXPECT_NEAR(place(other).x, 150, 1e-9);
}

TEST_F(Intersections, OfACopiedFigureAreItsOwn) {
    object* made = crossing(make(classe_droite, {point(0, 100), point(200, 100)}, 1),
                            circle(100, 100, 50), 0x10000);
    const auto copy = duplicate_struct(nullptr, 0);
    const current_figure_guard in_copy(copy.get());
    const object* set = ind2ptr(made->parents[0]->index);
    ASSERT_EQ(set->inter_points.size(), 1u);
    EXPECT_EQ(set->inter_points[0].point, ind2ptr(made->index));
    EXPECT_NE(set->inter_points[0].point, made);
}

}  // namespace
}  // namespace tirva
