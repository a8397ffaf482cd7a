// Loci: their samples, and what lies on them.
#include "conics/loci.h"

#include "base/vectors.h"
#include "conics/state.h"
#include "editing/intersection_sets.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "kinds/rows.h"
#include "rendering/layers.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"
#include "texts/records.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <map>

namespace tirva {
namespace {

struct Loci : FigureTest {
    object* on(object* carrier, double x, double y, short method) {
        build.val_default[0] = {x, y};
        return make(classe_ptsur, {carrier}, method);
    }
    object* circle(double x, double y, double r) {
        return make(classe_cercle, {point(x, y), point(x + r, y)}, 1);
    }
    object* line(double x1, double y1, double x2, double y2) {
        return make(classe_droite, {point(x1, y1), point(x2, y2)}, 1);
    }
    object* locus(std::initializer_list<object*> path, int samples = 50, bool envelope = false) {
        object* made = make(classe_locus, path);
        made->math_info.lkpt(1);
        made->math_info.envelop(envelope);
        made->math_info.nb_pts(samples);
        return made;
    }
};

// Distance between a polyline's chords and a circle, at its worst.
double worst_distance(const locus_samples& samples, RPoint centre, double r) {
    double worst = 0;
    for (std::size_t i = 1; i < samples.points.size(); ++i) {
        const locus_point &a = samples.points[i - 1], &b = samples.points[i];
        if (!a.linked) continue;
        for (double t : {0.0, 0.25, 0.5, 0.75})
            worst = std::max(
                worst,
                std::abs(norm(RPoint{a.h, a.v} + t * RPoint{b.h - a.h, b.v - a.v} - centre) - r));
    }
    return worst;
}

TEST_F(Loci, TakeTheirNamesAlong) {
    object *far = point(500, 100), *driving = on(circle(100, 100, 300), 100, 400, 3);
    object* made = locus({driving, make(classe_milieu, {driving, far})});
    made->texts = {tenew(280, 250, 40, 20, "L")};
    attach_name_to_object(made, true);
    const int before = made->text()->pos.h;
    move(far, 1500, 100);
    EXPECT_NEAR(made->text()->pos.h, before + 500, 1);
}

TEST_F(Loci, FollowTheCurveWithFewSamplesAndPutTheFigureBack) {
    object *fixed = point(500, 100), *driving = on(circle(100, 100, 300), 100, 400, 3);
    object* middle = make(classe_milieu, {driving, fixed});
    object* made = locus({driving, middle}, 12);
    middle->values[0].infini_inexist_indetermine = VAL_UNDEFINED;  // whatever it is, it stays
    const locus_samples& samples = lieu_a_jour(made);
    EXPECT_LT(worst_distance(samples, {300, 100}, 150), 0.3);
    EXPECT_GT(samples.points.size(), 20u);
    EXPECT_LT(samples.points.size(), 200u);
    for (const locus_point& p : samples.points) EXPECT_TRUE(p.linked || p.step == 12);
    EXPECT_EQ(driving->values[0].v, 400);
    EXPECT_EQ(middle->values[0].h, 300);
    EXPECT_EQ(middle->values[0].infini_inexist_indetermine, VAL_UNDEFINED);
    EXPECT_EQ(build.lieu_en_cours, 0);

    const locus_samples* kept = &lieu_a_jour(made);
    EXPECT_EQ(&lieu_a_jour(made), kept);  // nothing was computed since
    move(fixed, 700, 100);
    EXPECT_LT(worst_distance(lieu_a_jour(made), {400, 100}, 150), 0.3);
}

// The crossing of a circle with the upright line through the driving point exists only on a part of
// its path, and runs steeply into the ends.
TEST_F(Loci, EndWhereTheTracedPointLeavesItsPath) {
    object* path = line(0, 300, 100, 300);
    object* driving = on(path, 50, 300, 0);
    object* upright = make(classe_perpendiculaire, {driving, path});
    object* round = circle(200, 100, 60);
    object* set = search_create_intersection(upright, round);
    object* crossing = make(classe_ptint, {set});
    accroit_nb_intersection(set, 0, {}, crossing);
    compute();
    EXPECT_TRUE(crossing->flags & FLAG_UNDEFINED);
    object* made = locus({driving, upright, set, crossing});
    const locus_samples& samples = lieu_a_jour(made);
    ASSERT_GT(samples.points.size(), 10u);
    EXPECT_LT(worst_distance(samples, {200, 100}, 60), 0.5);
    for (double x : {140.0, 260.0}) {
        double nearest = 1e9;
        for (const locus_point& p : samples.points)
            nearest = std::min(nearest, norm(RPoint{p.h, p.v} - RPoint{x, 100}));
        EXPECT_LT(nearest, 1.5);
    }
    EXPECT_TRUE(crossing->flags & FLAG_UNDEFINED);
}

// Whole rows and columns of the part that is seen, evenly apart, however many samples there are.
TEST_F(Loci, OverAGridFillItEvenly) {
    object* grid = make(classe_grid, {ind2ptr(2)});
    object *driving = on(grid, 38, 38, 6), *traced = make(classe_milieu, {driving, point(0, 0)});
    object* first = locus({driving, traced}, 400);
    for (const auto& [columns, rows] : {std::pair{24, 15}, {30, 4}, {3, 200}})
        for (int samples : {5, 9, 50, 400}) {
            grid->grid_range = {-7, columns - 7, -3, rows - 3};
            const auto& points = lieu_a_jour(locus({driving, traced}, samples)).points;
            if (samples == 400) {
                EXPECT_EQ(lieu_a_jour(first).points.size(), points.size());
            }
            std::map<double, int> in_row, in_column;
            for (const locus_point& p : points) ++in_row[p.v], ++in_column[p.h];
            SCOPED_TRACE(testing::Message() << columns << "x" << rows << ", " << samples);
            EXPECT_EQ(points.size(), in_row.size() * in_column.size());
            EXPECT_GT(4 * int(points.size()), std::min(samples, columns * rows));
            for (const auto& lines : {in_row, in_column}) {
                const double apart =
                    lines.size() < 2 ? 0 : std::next(lines.begin())->first - lines.begin()->first;
                double place = lines.begin()->first;
                for (const auto& [line, count] : lines) {
                    EXPECT_NEAR(line, place, 1e-9);
                    EXPECT_EQ(count, lines.begin()->second);
                    place += apart;
                }
            }
        }
}

// Where a turning line is parallel to a fixed one their crossing jumps from one side to the other,
// at a sample or between two.
TEST_F(Loci, HaveNoChordAcrossAJump) {
    object* driving = on(circle(0, 0, 100), 100, 0, 3);
    object* turning = make(classe_droite, {point(0, 0), driving}, 1);
    for (double slope : {0., 0.05, 0.1, 0.2, 0.4, 0.7}) {
        object* fixed = line(0, 50, 100, 50 + 100 * slope);
        object* set = search_create_intersection(turning, fixed);
        object* crossing = make(classe_ptint, {set});
        accroit_nb_intersection(set, 0, {}, crossing);
        compute();
        int links = 0;
        for_each_link(lieu_a_jour(locus({driving, turning, set, crossing})),
                      [&](const locus_point& a, const locus_point& b) {
                          EXPECT_TRUE(a.h * b.h >= 0 || std::abs(a.h - b.h) < 100) << slope;
                          links += std::abs(a.h) < 300;
                      });
        EXPECT_GT(links, 20);
    }
}

// A circle meets an ellipse in four points. They are counted in the direction of its first two
// points, which lie so that two change places here. The locus of one is one curve all the same, and
// stays as it is while the driving point moves.
TEST_F(Loci, StayWithTheirCrossing) {
    dyn_array_object five;
    for (RPoint p : {RPoint{60, -51.96}, {-6.4, 59.91}, {-120, 0}, {120, 0}, {0, -60}})
        five.push_back({point(300 + p.x, 200 + p.y)});
    object* ellipse = make(classe_conic, five);
    object* driving = on(circle(300, 200, 10), 300, 210, 3);
    object* round = make(classe_cercle, {driving, point(390, 200)}, 1);
    object* set = search_create_intersection(round, ellipse);
    object* crossing = make(classe_ptint, {set});
    accroit_nb_intersection(set, 0, {}, crossing);
    compute();
    object* made = locus({driving, round, set, crossing});
    std::size_t count = 0;
    for (int turn = 0; turn < 360; turn += 5) {
        move(driving, 300 + 10 * std::cos(turn / 57.3), 200 + 10 * std::sin(turn / 57.3));
        const auto& points = lieu_a_jour(made).points;
        for (const locus_point& p : points) EXPECT_TRUE(p.linked || p.step == 50) << p.step;
        if (count) {
            EXPECT_EQ(points.size(), count);
        }
        count = points.size();
    }
}

// At the far end of the path the crossings have other numbers than where the figure is.
TEST_F(Loci, LeaveTheOtherCrossingAlone) {
    dyn_array_object five;
    for (RPoint p : {RPoint{60, -51.96}, {-6.4, 59.91}, {-120, 0}, {120, 0}, {0, -60}})
        five.push_back({point(300 + p.x, 200 + p.y)});
    object* ellipse = make(classe_conic, five);
    object* path = make(classe_arc, {point(310, 200), point(300, 210), point(300, 190)});
    object* driving = on(path, 310, 200, 4);
    object* round = make(classe_cercle, {driving, point(390, 200)}, 1);
    object* set = search_create_intersection(round, ellipse);
    object* crossings[4];
    for (unsigned i : {0, 1, 2, 3}) {
        crossings[i] = make(classe_ptint, {set});
        accroit_nb_intersection(set, i << 16, {}, crossings[i]);
    }
    compute();
    object* made = locus({driving, round, set, crossings[2]});
    lieu_a_jour(made);
    for (unsigned i : {0, 1, 2, 3}) EXPECT_EQ(crossings[i]->math_info.word, i << 16);

    // Nor does it matter which others there are.
    auto curve = [&] {
        object* rider = on(made, 0, 0, 7);
        std::vector<RPoint> places;
        for (int part = 0; part <= 10; ++part) {
            rider->param.u = part / 10.;
            const_obj(rider);
            places.push_back(at(rider->values[0]));
        }
        return places;
    };
    const auto before = curve();
    supprime_pt_intersection(set, crossings[0]);
    const auto after = curve();
    for (std::size_t i = 0; i < before.size(); ++i) EXPECT_LT(norm(after[i] - before[i]), 1e-6);
}

// Their crossing changes its number along the way, also while a file is read.
TEST_F(Loci, KeepTheirPointsWhenTheyAreOpened) {
    dyn_array_object five;
    for (RPoint p : {RPoint{60, -51.96}, {-6.4, 59.91}, {-120, 0}, {120, 0}, {0, -60}})
        five.push_back({point(300 + p.x, 200 + p.y)});
    object* ellipse = make(classe_conic, five);
    object* driving = on(circle(300, 200, 60), 300, 260, 3);
    object* round = make(classe_cercle, {driving, point(390, 200)}, 1);
    object* set = search_create_intersection(round, ellipse);
    for (unsigned i : {0, 1, 2, 3}) {
        object* crossing = make(classe_ptint, {set});
        accroit_nb_intersection(set, i << 16, {}, crossing);
        compute();
        object* made = locus({driving, round, set, crossing}, 100);
        for (int part = 0; part < 20; ++part) {
            object* rider = on(made, 0, 0, 7);
            rider->param.u = part / 20.;
        }
    }
    auto places = [&] {
        std::vector<RPoint> all;
        for (object* o = figure->first; o; o = o->next)
            if (o->construction == &classe_ptsur)
                all.push_back(o->flags & FLAG_UNDEFINED ? RPoint{} : at(o->values[0]));
        return all;
    };
    compute();
    const auto before = places();
    ASSERT_TRUE(read_figure_from_file(mise_a_plat_figure(), ""));
    const auto after = places();
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t i = 0; i < before.size(); ++i)
        if (norm(before[i]) > 0) {
            EXPECT_LT(norm(after[i] - before[i]), 0.01) << i;
        }
}

// The bisectors of a focus and the points of a circle around the other one touch an ellipse.
TEST_F(Loci, EnvelopesTouchTheTracedLinesCirclesAndConics) {
    object *focus = point(160, 100), *driving = on(circle(100, 100, 100), 100, 200, 3);
    object* bisector = make(classe_mediatrice, {focus, driving});
    int seen = 0;
    for (const locus_point& p : lieu_a_jour(locus({driving, bisector}, 30, true)).points) {
        const RPoint q{p.h, p.v};
        EXPECT_NEAR(norm(q - RPoint{160, 100}) + norm(q - RPoint{100, 100}), 100, 1e-4);
        ++seen;
    }
    EXPECT_GT(seen, 30);

    // A circle, and the same as a conic, carried along a level segment touch two level lines.
    object* path = make(classe_segment, {point(0, 100), point(300, 100)});
    object *centre = on(path, 50, 100, 1), *origin = point(0, 0);
    dyn_array_object around;
    for (RPoint d : {RPoint{50, 0}, {0, 50}, {-50, 0}, {0, -50}, {30, 40}})
        around.push_back(
            {make(classe_translation, {centre, make(classe_vecteur, {origin, point(d.x, d.y)})})});
    object* round = make(classe_cercle, {centre, around[0].obj}, 1);
    object* conic = make(classe_conic, around);
    object* by_circle = locus({centre, around[0].obj, round}, 20, true);
    object* by_conic = locus(
        {centre, around[0].obj, around[1].obj, around[2].obj, around[3].obj, around[4].obj, conic},
        20, true);
    for (object* made : {by_circle, by_conic}) {
        int sides[2] = {};
        for (const locus_point& p : lieu_a_jour(made).points) {
            EXPECT_NEAR(std::abs(p.v - 100), 50, 1e-4);
            if (p.linked) ++sides[p.v > 100];
        }
        EXPECT_GT(std::min(sides[0], sides[1]), 15);
    }
}

// Computed, these points tremble, change their branches, and leave their places where a conic
// becomes two lines or the centre passes a corner.
TEST_F(Loci, OfCurvesThroughFixedPointsAreThesePoints) {
    const std::vector<RPoint> four{{15, 32}, {263, 48}, {278, 174}, {68, 205}};
    dyn_array_object five;
    for (RPoint p : four) five.push_back({point(p.x, p.y)});
    object *on_circle = on(circle(94, 111, 53), 94, 164, 3),
           *on_line = on(line(139, 40, 131, 164), 139, 40, 0),
           *corners = make(classe_triangle, {point(100, 100), point(200, 100), point(100, 200)}),
           *on_corners = on(corners, 150, 100, 2);
    five.push_back({on_circle});
    const struct {
        object *driving, *traced;
        std::vector<RPoint> points;
    } cases[] = {
        {on_circle, make(classe_conic, five), four},
        {on_line, make(classe_cercle, {on_line, five[0].obj}, 1), {four[0], four[1]}},
        {on_corners,  // the point and its reflections in the sides
         make(classe_cercle, {on_corners, point(150, 130)}, 1),
         {{150, 130}, {150, 70}, {50, 130}, {170, 150}}},
    };
    for (const auto& [driving, traced, points] : cases) {
        object* envelope = locus({driving, traced}, 50, true);
        SmallDevice device(300, 300, false);
        DrawTMLieu(&device, envelope);
        for (RPoint p : points)
            EXPECT_EQ(device.at(int(p.x), int(p.y)), get_color_of(envelope) & 0xFFFFFF);
        int astray = 0;
        for (int x = 0; x < 300; ++x)
            for (int y = 0; y < 300; ++y)
                astray += device.at(x, y) != BLANC && std::ranges::none_of(points, [&](RPoint p) {
                              return norm(p - RPoint{double(x), double(y)}) < 4;
                          });
        EXPECT_EQ(astray, 0) << traced->type->number << ' ' << points.size();
    }
}

// The points where a conic touches its envelope change their branches on the way.
TEST_F(Loci, TakePointsAllAlongAnEnvelope) {
    object* driving = on(circle(325, 112, 58), 383, 112, 3);
    object* middle = make(classe_milieu, {driving, point(69, 243)});
    object* conic =
        make(classe_conic, {point(247, 240), point(255, 263), point(103, 87), middle, driving});
    object* envelope = locus({driving, middle, conic}, 50, true);
    SmallDevice device(450, 300, true);
    DrawTMLieu(&device, envelope);
    int seen = 0;
    for (int x = 0; x < 450; ++x)
        for (int y = 0; y < 300; ++y) {
            if (device.at(x, y) == BLANC) continue;
            valeur place{double(x), double(y)};
            point_param param;
            pt_on_locus(envelope, &place, param, PT_FROM_POSITION);
            EXPECT_LT(norm(at(place) - RPoint{double(x), double(y)}), 1.5) << x << ' ' << y;
            ++seen;
        }
    EXPECT_GT(seen, 500);
}

// One of them stands still, where another one passes.
TEST_F(Loci, OfConicsHaveNoGapBesideAFixedPoint) {
    object* path = make(classe_segment, {point(790, 519), point(236, 74)});
    object *driving = on(path, 513, 296, 1),
           *middle = make(classe_milieu, {driving, point(525, 149)});
    object* conic =
        make(classe_conic, {point(520, 265), point(137, 461), point(410, 524), middle, driving});
    SmallDevice device(300, 600, true);
    DrawTMLieu(&device, locus({driving, middle, conic}, 50, true));
    for (int x = 40; x < 240; ++x) {
        int y = 400;
        while (y < 520 && device.at(x, y) == BLANC) ++y;
        EXPECT_LT(y, 520) << x;
    }
}

// One branch stands still there and trembles, so that only its last sample lies beside the line.
TEST_F(Loci, AreNotCrossedWhereAllCirclesMeet) {
    object* fixed = point(210, 150);
    object* path = make(classe_conic, {point(270, 330), point(110, -150), point(-150, 150),
                                       point(-320, 250), fixed});
    object* driving = on(path, 0, 0, 5);
    object* made = locus({driving, make(classe_cercle, {driving, fixed}, 1)}, 20, true);
    inter_info all;
    calcinter_locus(made, line(210, 150, 210, 250), nullptr, INTER_ALL, &all);
    EXPECT_EQ(std::ranges::count_if(all.val, exists), 0);
}

// Each sample seems to cross the triangle where all of these conics pass through a corner.
TEST_F(Loci, MayBeCrossedThousandsOfTimes) {
    object *a = point(-40, -200), *b = point(-160, 0), *c = point(-20, -90);
    object* path = make(classe_triangle, {a, b, c});
    object* driving = on(path, -195, -142, 2);
    object* conic = make(classe_conic, {a, c, point(250, 30), point(-210, 20), driving});
    object* made = locus({driving, conic}, 1000, true);
    inter_info all;
    calcinter_locus(made, path, nullptr, INTER_ALL, &all);
    const std::size_t any = all.val.size() / 2;
    object* crossing = point_at_crossing(path, made, all.val[any], all.num[any]);
    const RPoint place = at(crossing->values[0]);
    const std::clock_t start = std::clock();
    compute();
    EXPECT_LT(std::clock() - start, 20 * CLOCKS_PER_SEC);
    EXPECT_LT(norm(at(crossing->values[0]) - place), 0.01);
}

TEST_F(Loci, CarryPointsAndCrossOtherCurves) {
    object *fixed = point(300, 100), *driving = on(circle(100, 100, 80), 100, 180, 3);
    object* middle = make(classe_milieu, {driving, fixed});
    object* made = locus({driving, middle}, 20);
    object* rider = on(made, 200, 70, 7);
    EXPECT_NEAR(rider->values[0].h, 200, 0.5);
    EXPECT_NEAR(norm(at(rider->values[0]) - RPoint{200, 100}), 40, 1e-9);
    move(fixed, 340, 100);
    EXPECT_NEAR(norm(at(rider->values[0]) - RPoint{220, 100}), 40, 1e-9);

    object* across = line(0, 110, 100, 110);
    valeur found[2];
    EXPECT_EQ(calcinter_locus(made, across, found, INTER_ROW << 16, nullptr), INTER_FOUND);
    for (const valeur& p : found) {
        EXPECT_NEAR(p.v, 110, 1e-7);
        EXPECT_NEAR(norm(at(p) - RPoint{220, 100}), 40, 1e-7);
    }
    EXPECT_EQ(calcinter_locus(made, across, found, 2 << 16, nullptr), INTER_END_OF_ROW);

    // The same driving point describes a second circle.
    object* second = locus({driving, make(classe_milieu, {driving, point(340, 140)})}, 12);
    EXPECT_EQ(calcinter_locus(made, second, found, INTER_ROW << 16, nullptr), INTER_FOUND);
    for (const valeur& p : found) {
        EXPECT_NEAR(norm(at(p) - RPoint{220, 100}), 40, 1e-6);
        EXPECT_NEAR(norm(at(p) - RPoint{220, 120}), 40, 1e-6);
    }

    // Where a curve only touches the locus there are two in one place.
    object* touching = line(0, 140, 100, 140);
    EXPECT_EQ(calcinter_locus(made, touching, found, INTER_ROW << 16, nullptr), INTER_FOUND);
    for (const valeur& p : found) EXPECT_LT(norm(at(p) - RPoint{220, 140}), 0.05);
}

// The envelope leaps where the point that drives it passes a corner.
TEST_F(Loci, TakePointsWhereTheyAreNearest) {
    object* corners = make(classe_triangle, {point(115, 177), point(214, 11), point(-156, -147)});
    object* driving = on(corners, 64, -53, 2);
    object* made = locus({driving, make(classe_mediatrice, {driving, point(171, 39)})}, 50);
    std::vector<RPoint> places;
    for (int i = 0; i <= 5000; ++i) {
        point_param param{.kept = true, .u = i / 5000.};
        valeur place;
        pt_on_locus(made, &place, param, PT_FROM_PARAMETER);
        if (exists(place)) places.push_back(at(place));
    }
    ASSERT_GT(places.size(), 4000u);
    for (int x = -300; x <= 300; x += 20)
        for (int y = -200; y <= 200; y += 20) {
            const RPoint p{double(x), double(y)};
            double nearest = 1e9;
            for (RPoint q : places) nearest = std::min(nearest, norm(q - p));
            valeur place{p.x, p.y};
            point_param param;
            pt_on_locus(made, &place, param, PT_FROM_POSITION);
            EXPECT_LT(norm(at(place) - p), nearest + 1) << x << ' ' << y;
            valeur again = place;
            pt_on_locus(made, &again, param, PT_FROM_POSITION);
            EXPECT_LT(norm(at(again) - at(place)), 1e-6) << x << ' ' << y;
        }
}

// Neither what lies on a locus nor its neighbours make it coarser, or have it sampled again.
// Near the end of the path, where the line comes from infinity, rounding leads far away.
TEST_F(Loci, KeepTheirPointsWhereAllLinesMeet) {
    object *driving = on(line(266, -71, -224, 169), 5, 56.837, 0), *fixed = point(56, 39),
           *envelope = locus({driving, make(classe_droite, {driving, fixed}, 1)}, 50, true);
    compute();
    for (const locus_point& p : lieu_a_jour(envelope).points)
        for (double aside : {0., 1e-12, 1e-3}) {
            valeur place;
            put(place, RPoint{p.h + aside, p.v});
            point_param param;
            pt_on_locus(envelope, &place, param, PT_FROM_POSITION);
            EXPECT_LT(norm(at(place) - at(value_of(fixed))), 1) << p.step;
        }
}

TEST_F(Loci, DontMindEachOther) {
    object* driving = on(circle(100, 100, 80), 180, 100, 3);
    auto made = [&](double x) {
        return locus({driving, make(classe_milieu, {driving, point(x, 100)})}, 1000);
    };
    object* first = made(300);
    const std::size_t alone = lieu_a_jour(first).points.size();
    std::vector<object*> others;
    for (int i = 0; i < 14; ++i) {
        others.push_back(made(310 + i));
        for (int k = 0; k < 20; ++k) on(i % 2 ? first : others.back(), 200 + k, 140, 7);
    }
    compute();
    const locus_samples* samples = &lieu_a_jour(first);
    EXPECT_EQ(samples->points.size(), alone);
    for (object* other : others) {
        const_obj(other);
        EXPECT_EQ(lieu_a_jour(other).points.size(), alone);
    }
    EXPECT_EQ(&lieu_a_jour(first), samples);
}

// When the work is spent the samples tell where other curves cross them, and where points lie.
TEST_F(Loci, AreWholeForAllThatMeetsThem) {
    object *driving = on(circle(100, 100, 80), 180, 100, 3), *across = line(0, 110, 100, 110),
           *round = circle(200, 130, 30);
    object* made = locus({driving, make(classe_milieu, {driving, point(300, 100)})}, 200);
    object* rider = on(made, 200, 70, 7);
    for (int i = 0; i < 40; ++i) on(made, 200 + i, 70, 7);
    for (const std::int64_t budget : {16'000'000, 6'000, 600}) {
        loci.budget = budget;
        compute();
        const double off = budget > 1'000'000 ? 1e-7 : 2;
        EXPECT_NEAR(norm(at(rider->values[0]) - RPoint{200, 100}), 40, off);
        for (object* other : {across, round}) {
            inter_info all;
            calcinter_locus(made, other, nullptr, INTER_ALL, &all);
            EXPECT_EQ(std::ranges::count_if(all.val, exists), 2) << budget;
            for (const valeur& p : all.val)
                if (exists(p)) {
                    EXPECT_NEAR(norm(at(p) - RPoint{200, 100}), 40, off) << budget;
                }
        }
    }
}

// What little work may be left makes them coarser, and leaves no part out.
TEST_F(Loci, CrossEachOtherAllAlong) {
    object *centre = point(100, 100), *driving = on(circle(100, 100, 80), 180, 100, 3);
    dyn_array_object made;
    for (double x : {300., 340., 380., 420.})
        made.push_back({locus({driving, make(classe_milieu, {driving, point(x, 100)})}, 1000)});
    object* last = locus({driving, make(classe_milieu, {driving, centre})}, 1000);
    for (const std::int64_t budget : {4'000'000, 100'000}) {
        loci.budget = budget;
        compute();
        for (std::size_t i = 1; i < made.size(); ++i) {
            inter_info all;
            calcinter_locus(made[0].obj, made[i].obj, nullptr, INTER_ALL, &all);
            const auto there = std::ranges::count_if(all.val, exists);
            EXPECT_EQ(there, 2) << budget << ' ' << i;
        }
        EXPECT_GT(lieu_a_jour(last).points.size(), 8u);
    }
}

// Other objects than points and what has an envelope are drawn at every step.
TEST_F(Loci, OfSegmentsAreFamilies) {
    object* driving = on(circle(50, 50, 30), 50, 80, 3);
    object* segment = make(classe_segment, {point(50, 50), driving});
    object* made = locus({driving, segment}, 8);
    EXPECT_FALSE(can_be_an_envelop(made));
    SmallDevice device(100, 100, true);
    DrawTMLieu(&device, made);
    EXPECT_NE(device.at(50, 25), BLANC);
    EXPECT_NE(device.at(25, 50), BLANC);
    EXPECT_NE(device.at(65, 65), BLANC);
    EXPECT_EQ(device.at(60, 25), BLANC);
    EXPECT_EQ(segment->parents[1]->values[0].v, 80);
    defaults.TOLERANCE = 3;
    EXPECT_EQ(dist_locus(made, {50, 25}), 1);
    EXPECT_EQ(dist_locus(made, {60, 25}), 0);
}

TEST_F(Loci, HaveFiveToAThousandSamples) {
    object* driving = on(circle(50, 50, 30), 50, 80, 3);
    object* made = locus({driving, make(classe_milieu, {driving, point(0, 0)})}, 50);
    const struct {
        int change, count;
        bool changed;
    } steps[] = {{1, 75, true}, {-1, 50, true}, {5000, 1000, true}, {1, 1000, false},
                 {2, 5, true},  {-1, 5, false}, {5, 5, false}};
    for (const auto& step : steps) {
        EXPECT_EQ(change_nb_val_lieu(made, step.change), step.changed);
        EXPECT_EQ(made->math_info.nb_pts(), step.count);
    }
}

// Points on loci drive further loci; what costs too much is left out, and everything ends.
TEST_F(Loci, OfPointsOnLociEnd) {
    object* driving = on(circle(100, 100, 80), 100, 180, 3);
    for (int depth = 0; depth < 10; ++depth) {
        object* middle = make(classe_milieu, {driving, point(300, 100)});
        object* made = locus({driving, middle});
        if (depth < 4) {
            EXPECT_GT(lieu_a_jour(made).points.size(), 50u);
        }
        driving = on(made, 200, 150, 7);
    }
    EXPECT_EQ(build.lieu_en_cours, 0);
}

// Each locus passes through a crossing with the one before. Too many of them are left out at once.
TEST_F(Loci, OfCrossingsWithLociEnd) {
    object *driving = on(circle(300, 200, 100), 220, 260, 3), *far = point(600, 220);
    object* made = locus({driving, make(classe_milieu, {driving, far})}, 20);
    dyn_array_object path = {{driving}};
    for (int depth = 0; depth < 8; ++depth) {
        object* turning = make(classe_droite, {driving, point(440 + depth, 210)}, 1);
        object* set = search_create_intersection(turning, made);
        object* crossing = make(classe_ptint, {set});
        accroit_nb_intersection(set, 0, {}, crossing);
        for (object* obj : {made, turning, set, crossing}) path.push_back({obj});
        made = make(classe_locus, path);
        made->math_info.lkpt(1);
        made->math_info.nb_pts(20);
        EXPECT_EQ(lieu_a_jour(made).points.empty(), depth > 1) << depth;
    }
}

}  // namespace
}  // namespace tirva
