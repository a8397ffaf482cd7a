// What constructions compute, impossible ones included.
#include "base/numbers.h"
#include "figure/geometry.h"
#include "kinds/axes.h"
#include "support/figure_fixture.h"

#include <cmath>
#include <numbers>
#include <ranges>

namespace tirva {
namespace {

using std::numbers::pi;

struct Constructions : FigureTest {
    object *a, *b, *c, *m;  // (0, 0), (100, 0), (0, 100), (50, 0)

    Constructions() {
        defaults.manage_infinity = true;
        a = point(0, 0);
        b = point(100, 0);
        c = point(0, 100);
        m = point(50, 0);
    }
    // A point at infinity.
    object* far(double dx, double dy) {
        object* p = point(dx, dy);
        p->values[0].infini_inexist_indetermine = VAL_DIRECTION;
        p->flags |= FLAG_INFINITY;
        return p;
    }
    object* segment(object* from, object* to) { return make(classe_segment, {from, to}); }
    object* line(object* p, object* q) { return make(classe_droite, {p, q}, 1); }
    object* circle(object* centre, object* p) { return make(classe_cercle, {centre, p}, 1); }
    object* number(const char* text, unsigned char unit = 0) {
        object* made = make(classe_nombre, {});
        made->text()->text = text;
        made->settings.unite = unit;
        const_obj(made);
        return made;
    }
    object* triangle() { return make(classe_triangle, {a, b, c}); }
};

// How fast the arms come, and that they go back, changes nothing.
TEST_F(Constructions, An_angle_mark_goes_the_way_of_its_arms) {
    object* mark = make(classe_angle, {b, a, c});
    const object* measure = make(classe_angleMes, {mark}, 1);
    const auto degrees = [&] { return to_pixel(value_of(measure).info.rayon * 180 / pi); };
    const auto turn_to = [&](double angle) {
        move(c, 100 * std::cos(angle * pi / 180), -100 * std::sin(angle * pi / 180));
    };
    const struct {
        const char* name;
        bool outside;  // the mark was pulled there
        std::vector<int> way;
        int expected;
    } cases[] = {
        {"folded", false, {54, -60, -155}, 155},
        {"folded at once", false, {54, -100}, 100},
        {"past the flat angle", false, {100, -130}, 230},
        {"onto it and on", false, {100, 180, 220}, 220},
        {"onto the other arm and on", false, {50, 0, -50}, 50},
        {"a whole turn and more", false, {30, 150, 270, 350, 390}, 30},
        {"the other way round", false, {-30, -180, -270, -360, -390}, 30},
        {"outside, folded", true, {54, -60}, 300},
        {"outside, past the flat angle", true, {100, 220}, 140},
    };
    for (const auto& way : cases) {
        SCOPED_TRACE(way.name);
        mark->param = {};
        mark->values[0].info.rayon = 0;
        mark->values[1].info.rayon = 1;
        turn_to(way.way.front());
        if (way.outside) mark->values[1].info.rayon = -1;
        compute();
        const int start = degrees();
        for (int angle : way.way) turn_to(angle);
        EXPECT_EQ(degrees(), way.expected);
        for (int angle : way.way | std::views::reverse) turn_to(angle);
        EXPECT_EQ(degrees(), start);
    }
}

constexpr std::uint32_t FINE = 0;

TEST_F(Constructions, Compute) {
    struct {
        const char* name;
        object* made;
        std::uint32_t flags;
        std::vector<RPoint> cells;
    } cases[] = {
        {"triangle closes", triangle(), FINE, {{0, 0}, {100, 0}, {0, 100}, {0, 0}}},
        {"line", line(b, c), FINE, {{100, 0}, {-100, 100}}},
        {"line in a direction", line(b, far(1, 2)), FINE, {{100, 0}, {1, 2}}},
        {"line of one point", line(a, point(0, 0)), FLAG_UNDEFINED, {}},
        {"line at infinity", line(far(1, 0), far(1, 1)), FLAG_INFINITY, {}},
        {"ray to infinity", make(classe_demidroite, {a, far(1, 0)}, 1), FLAG_UNDEFINED, {}},
        {"segment to infinity", segment(a, far(3, 0)), FLAG_UNDEFINED, {}},
        {"circle", circle(a, c), FINE, {{0, 0}, {0, 100}}},
        {"circle through infinity", circle(a, far(0, 1)), FLAG_INFINITY, {{0, 0}, {0, 1}}},
        {"arc",
         make(classe_arc, {b, c, point(-100, 0)}),
         FINE,
         {{100, 0}, {0, 100}, {-100, 0}, {0, 0}}},
        {"flat arc", make(classe_arc, {a, m, b}), FINE, {{0, 0}, {50, 0}, {100, 0}, {0, 100}}},
        {"arc with a doubled point", make(classe_arc, {a, a, b}), FLAG_UNDEFINED, {}},

        {"midpoint", make(classe_milieu, {b, c}), FINE, {{50, 50}}},
        {"midpoint with infinity", make(classe_milieu, {b, far(2, 1)}), FLAG_INFINITY, {{2, 1}}},
        {"midpoint of a side", make(classe_milieu, {{triangle(), 1}}, 1), FINE, {{50, 50}}},
        {"parallel to nothing", make(classe_parallele, {c, segment(b, b)}), FLAG_UNDEFINED, {}},
        {"parallel to a side",
         make(classe_parallele, {{m}, {triangle(), 2}}),
         FINE,
         {{50, 0}, {0, 100}}},
        {"parallel at infinity",
         make(classe_parallele, {far(0, 1), line(a, b)}),
         FLAG_INFINITY,
         {}},
        {"parallel nowhere", make(classe_parallele, {far(1, 0), line(a, b)}), FLAG_UNDEFINED, {}},
        {"perpendicular",
         make(classe_perpendiculaire, {c, line(a, b)}),
         FINE,
         {{0, 100}, {0, -100}}},
        {"perpendicular bisector", make(classe_mediatrice, {a, b}), FINE, {{50, 0}, {0, -100}}},
        {"bisector", make(classe_bissectrice, {m, a, c}), FINE, {{0, 0}, {50, 50}}},
        {"bisector of a flat angle",
         make(classe_bissectrice, {a, m, b}),
         FINE,
         {{50, 0}, {0, -50}}},

        {"image through a centre", make(classe_symetrique, {b, m}), FINE, {{0, 0}}},
        {"image in a line", make(classe_symetriquedr, {a, line(b, c)}), FINE, {{100, 100}}},
        {"image of a direction in a line",
         make(classe_symetriquedr, {far(1, 0), line(b, c)}),
         FLAG_INFINITY,
         {{0, -1}}},
        {"translation",
         make(classe_translation, {b, make(classe_vecteur, {a, c})}),
         FINE,
         {{100, 100}}},
        {"rotation by three points", make(classe_rotation, {m, a, b, a, c}, 1), FINE, {{0, 50}}},
        {"rotation without an arm",
         make(classe_rotation, {m, a, b, a, point(0, 1e-14)}, 1),
         FLAG_UNDEFINED,
         {}},
        {"rotation by an angle mark",
         make(classe_rotation, {m, a, make(classe_angle, {b, a, c})}),
         FINE,
         {{0, -50}}},
        {"rotation by a plain number",
         make(classe_rotation, {m, a, number("90")}),
         FINE,
         {{0, -50}}},
        {"rotation by half a half turn",
         make(classe_rotation, {m, a, number("0,5", UNIT_ANGLE << 5 | 3)}),
         FINE,
         {{0, -50}}},
        {"dilation by a plain number",
         make(classe_dilatation, {m, a, number("-2")}),
         FINE,
         {{-100, 0}}},
        {"similitude", make(classe_dilatation, {m, b, a, c}, 1), FINE, {{0, 50}}},
        {"inverse", make(classe_inverse, {m, circle(a, b)}), FINE, {{200, 0}}},
        {"inverse of the centre", make(classe_inverse, {a, circle(a, b)}), FLAG_INFINITY, {}},
        {"inverse in a flat arc",
         make(classe_inverse, {c, make(classe_arc, {a, m, b})}),
         FINE,
         {{0, -100}}},
        {"inverse in an arc through infinity",
         make(classe_inverse, {m, make(classe_arc, {c, far(1, 0), point(100, 100)})}),
         FINE,
         {{50, 200}}},
    };
    for (const auto& [name, made, flags, cells] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(made->flags & (FLAG_UNDEFINED | FLAG_INFINITY), flags);
        for (std::size_t i = 0; i < cells.size(); i++) {
            EXPECT_NEAR(made->values[i].h, cells[i].x, 1e-9) << i;
            EXPECT_NEAR(made->values[i].v, cells[i].y, 1e-9) << i;
        }
    }
}

TEST_F(Constructions, AngleMarks) {
    struct {
        const char* name;
        double x, y, radius;
        bool right;
    } cases[] = {
        {"right", 0, 300, 100 / 8., true},
        {"short arm", 0, 20, 10, true},
        {"obtuse", -300, 5, 100 / 8., false},
        {"obtuse, the other way", -300, -5, 100 / 8., false},
    };
    for (const auto& [name, x, y, radius, right] : cases) {
        SCOPED_TRACE(name);
        const object* angle = make(classe_angle, {b, a, point(x, y)});
        EXPECT_DOUBLE_EQ(angle->values[3].info.rayon, radius);
        EXPECT_EQ(angle->values[2].info.rayon, right);
        // The mark lies inside the angle.
        const RPoint bisector = RPoint{1, 0} + RPoint{x, y} / std::hypot(x, y);
        EXPECT_GT(scal(at(angle->values[1]), bisector), 0);
    }
    // Dragged through the flat angle, the mark stays on its side.
    object* end = point(-300, -5);
    const object* angle = make(classe_angle, {b, a, end});
    move(end, -300, 5);
    EXPECT_LT(angle->values[1].v, 0);
    move(end, -300, -5);
    EXPECT_LT(angle->values[1].v, 0);
    // A closed angle stays as it is when it is computed again.
    move(end, 300, 0);
    const double turn = angle->values[0].info.rayon;
    compute();
    EXPECT_EQ(angle->values[0].info.rayon, turn);
}

TEST_F(Constructions, A_regular_polygon_needs_its_centre) {
    build.nb_needed_val = 4 + 2;
    object* corners = make(classe_point_polyreg, {m, b}, POLYREG_CARRIER);
    corners->math_info.nbsides(4);
    corners->math_info.polreg_index(1);
    compute();
    EXPECT_NEAR(corners->values[1].h, 0, 1e-9);
    const valeur centre = m->values[0];
    m->values[0].infini_inexist_indetermine = VAL_DIRECTION;
    m->flags |= FLAG_INFINITY;
    compute();
    EXPECT_TRUE(corners->flags & FLAG_UNDEFINED);
    m->values[0] = centre;
    m->flags &= ~FLAG_INFINITY;
    compute();
    EXPECT_FALSE(corners->flags & FLAG_UNDEFINED);
}

TEST_F(Constructions, Axes) {
    struct {
        double unit;
        int code;
    } cases[] = {{38, 1}, {200, 5}, {50, 2}, {2, 21}, {0.01, 4 * 8 + 2}};
    for (const auto& [unit, code] : cases) {
        const object* axes = make(classe_axe, {a, point(unit, 0), point(0, -unit)}, 1);
        EXPECT_EQ(axes->values[1].info.entier, code) << unit;
        EXPECT_EQ(axes->math_info.standard(), unit == 38) << unit;
    }

    // Units in one line can be taken hold of. What lacks a point can't.
    const object* folded = make(classe_axe, {a, b, m}, 1);
    EXPECT_TRUE(folded->flags & FLAG_UNDEFINED);
    EXPECT_TRUE(are_folded_axes(folded));
    EXPECT_FALSE(are_folded_axes(make(classe_axe, {a, b, far(0, 1)}, 1)));
    object* gone = make(classe_milieu, {far(1, 0), far(0, 1)});
    ASSERT_TRUE(gone->flags & FLAG_UNDEFINED);
    EXPECT_FALSE(are_folded_axes(make(classe_axe, {gone})));

    const object* grid =
        make(classe_grid, {make(classe_axe, {a, point(200, 0), point(0, -50)}, 1)});
    EXPECT_DOUBLE_EQ(grid->values[1].h, 40);
    EXPECT_DOUBLE_EQ(grid->values[2].v, -25);
}

}  // namespace
}  // namespace tirva
