// Equations as a textbook writes them, and texts that follow what they are about.
#include "base/interface_text.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/vectors.h"
#include "editing/deletion.h"
#include "editing/locus_path.h"
#include "support/figure_fixture.h"
#include "texts/naming.h"

namespace tirva {
namespace {

constexpr double cm = 38;

struct Equations : FigureTest {
    object* axes = ind2ptr(2);

    Equations() {
        lang.strings_table[276] = "r";
        lang.strings_table[277] = "t";
        lang.strings_table[278] = "no simple equation";
        lang.strings_table[306] = "doesn't exist";
    }
    object* at_cm(double x, double y) { return point(x * cm, -y * cm); }
    std::string equation(object* of, int form, int kind = 0, object* in = nullptr) {
        object* made = make(classe_equation, {of, in ? in : axes}, 1);
        made->math_info.format(form);
        made->math_info.typeunite(kind);
        made->settings.nbre_decimales = 2;
        const_obj(made);
        std::string text = replaceExponents(made->text()->text);
        supp_select_object(made);
        return text;
    }
    object* locus(object* point, object* traced) {
        EXPECT_GT(const_liste_obj_lieu(point, traced), 0);
        build.default_const = &classe_locus;
        object* made = construct_object({.always_new = true});
        build.info->constituents.clear();
        build.default_const = nullptr;
        made->math_info.nb_pts(50);
        made->math_info.lkpt(1);
        return made;
    }
};

TEST_F(Equations, Texts) {
    object *o = at_cm(0, 0), *a = at_cm(2, 1);
    object *line = make(classe_droite, {a, at_cm(4, 5)}, 1),
           *level = make(classe_droite, {a, at_cm(4, 1)}, 1),
           *upright = make(classe_droite, {a, at_cm(2, 5)}, 1),
           *circle = make(classe_cercle, {a, at_cm(2, 4)}, 1),
           *centred = make(classe_cercle, {o, at_cm(0, 4)}, 1),
           *ellipse = make(classe_conic,
                           {at_cm(5, 0), at_cm(-5, 0), at_cm(0, 3), at_cm(0, -3), at_cm(3, 2.4)}),
           *hyperbola = make(classe_conic, {at_cm(0, 1), at_cm(0, -1), at_cm(2, std::sqrt(5)),
                                            at_cm(-2, std::sqrt(5)), at_cm(2, -std::sqrt(5))}),
           *parabola =
               make(classe_conic, {o, at_cm(1, 1), at_cm(-1, 1), at_cm(2, 4), at_cm(-2, 4)}),
           *oblique = make(classe_axe, {o, at_cm(1, 0), at_cm(1, 1)}, 1);
    const struct {
        const char* name;
        std::string text;
        const char* expected;
    } cases[] = {
        {"line", equation(line, 0), "x - 0,50y - 1,50 = 0"},
        {"line solved", equation(line, 1), "y = 2,00x - 3,00"},
        {"level line", equation(level, 1), "y = 1,00"},
        {"upright line", equation(upright, 1), "x = 2,00"},
        {"circle", equation(circle, 0), "x² + y² - 4,00x - 2,00y - 4,00 = 0"},
        {"circle by its centre", equation(circle, 2), "(x - 2,00)² + (y - 1,00)² = 3,00²"},
        {"circle round the origin", equation(centred, 2), "x² + y² = 4,00²"},
        {"circle in oblique axes", equation(centred, 2, 0, oblique),
         "x² + 2,00xy + 2,00y² - 16,00 = 0"},
        {"circle in polar coordinates", equation(circle, 2, 1),
         "r² - 4,00r cos(t) - 2,00r sin(t) - 4,00 = 0"},
        {"ellipse", equation(ellipse, 4), "x²/5,00² + y²/3,00² = 1"},
        {"hyperbola", equation(hyperbola, 4), "y²/1,00² - x²/1,00² = 1"},
        {"parabola", equation(parabola, 4), "x² - y = 0"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.text, c.expected) << c.name;
}

TEST_F(Equations, Loci) {
    object *o = at_cm(0, 0), *a = at_cm(4, 0);
    object* circle = make(classe_cercle, {o, at_cm(2, 0)}, 1);
    build.val_default[0] = {0, 2 * cm};
    object* driver = make(classe_ptsur, {circle}, 3);
    object* middle = make(classe_milieu, {a, driver});
    EXPECT_EQ(equation(locus(driver, middle), 0), "x² + y² - 4,00x + 3,00 = 0");
    // Bisectors of a point in the circle and its points envelop an ellipse.
    object* focus = at_cm(1, 0);
    object* line = make(classe_mediatrice, {focus, driver});
    object* envelope = locus(driver, line);
    envelope->math_info.envelop(1);
    EXPECT_EQ(equation(envelope, 0), "x² + 1,33y² - x - 0,75 = 0");

    // Circles round the points of a parabola, through its focus, touch the directrix.
    object* parabola =
        make(classe_conic, {o, at_cm(2, 1), at_cm(-2, 1), at_cm(4, 4), at_cm(-4, 4)});
    build.val_default[0] = {cm, -cm / 4};
    object* on_parabola = make(classe_ptsur, {parabola}, 5);
    envelope = locus(on_parabola, make(classe_cercle, {on_parabola, at_cm(0, 1)}, 1));
    envelope->math_info.envelop(1);
    EXPECT_EQ(equation(envelope, 0), "y + 1,00 = 0");

    // A conchoid, which keeps close to its asymptote, far from the origin.
    object *pole = at_cm(3, 2), *base = make(classe_droite, {at_cm(3, 3), at_cm(4, 3)}, 1);
    build.val_default[0] = {4 * cm, -3 * cm};
    object *on_base = make(classe_ptsur, {base}), *one = make(classe_nombre, {});
    one->text()->text = "1";
    const_obj(one);
    build.nb_needed_val = 2;
    object* beyond =
        make(classe_demidroite, {on_base, make(classe_symetrique, {pole, on_base})}, 1);
    EXPECT_EQ(equation(locus(on_base, make(classe_compas3, {beyond, one})), 0),
              "x²y² + y⁴ - 6,00x²y - 6,00xy² - 10,00y³ + 9,00x² + 36,00xy + 45,00y² - 54,00x - "
              "110,00y + 113,00 = 0");

    // Of the fourth degree, and hardly to be told from a circle.
    object* tangent = make(classe_perpendiculaire, {driver, make(classe_droite, {o, driver}, 1)});
    EXPECT_EQ(equation(locus(driver, make(classe_symetriquedr, {at_cm(0.03, 0), tangent})), 0),
              "x² + y² + 0,06x - 16,00 = 0");

    // A point that turns by its driving point's abscissa: the middle describes a cycloid.
    defaults.def_sett[SETT_ANGLE_MEASURE].settings.unite = UNIT_ANGLE << 5;
    object* path = make(classe_segment, {o, at_cm(7, 0)});
    build.val_default[0] = {cm, 0};
    object* runner = make(classe_ptsur, {path}, 1);
    object* turning = make(classe_rotation, {a, o, make(classe_equation, {runner, axes})});
    EXPECT_EQ(equation(locus(runner, make(classe_milieu, {runner, turning})), 0),
              "no simple equation");
    // A wave so flat that it lies close between two lines.
    move(a, 0.05 * cm, 0);
    EXPECT_EQ(equation(locus(runner, make(classe_milieu, {runner, turning})), 0),
              "no simple equation");
}

// As one has that was opened while its line didn't exist.
TEST_F(Equations, An_equation_is_written_when_its_line_comes_back) {
    object *a = at_cm(0, 0), *b = at_cm(0, 0), *line = make(classe_droite, {a, b}, 1);
    object* made = make(classe_equation, {line, axes}, 1);
    made->math_info.format(1);
    add_text_to_obj(made);
    made->values[0].h += 10;
    const_obj(made);
    ASSERT_EQ(made->text()->text, "doesn't exist");
    move(b, cm, -2 * cm);
    EXPECT_EQ(made->text()->text.substr(0, 4), "y = ");
}

TEST_F(Equations, A_text_waits_for_what_is_at_infinity) {
    defaults.manage_infinity = true;
    object *a = at_cm(0, 0), *b = at_cm(0, 1);
    b->values[0].infini_inexist_indetermine = VAL_DIRECTION;
    b->flags |= FLAG_INFINITY;
    object* made = make(classe_equation, {make(classe_cercle, {a, b}, 1), axes}, 1);
    made->values[0] = {100, 50};
    compute();
    b->values[0].infini_inexist_indetermine = 0;
    b->flags &= ~FLAG_INFINITY;
    compute();
    EXPECT_EQ(made->values[0].h, 100);
    EXPECT_EQ(made->values[0].v, 50);
}

TEST_F(Equations, Texts_follow) {
    object *a = at_cm(0, 0), *b = at_cm(4, 0), *segment = make(classe_segment, {a, b});
    build.nb_needed_val = 3;
    build.val_default = {};
    object* text = make(classe_text, {segment});
    text->text()->text = "length";
    const auto place = [&] { return std::pair(text->text()->pos.h, text->text()->pos.v); };
    text->values[0].h = 2 * cm + 5, text->values[0].v = 10;  // where the user puts it
    const_obj(text);
    EXPECT_EQ(place(), std::pair(2 * 38 + 5, 10));
    move(b, 4 * cm, 2 * cm);
    EXPECT_EQ(place(), std::pair(2 * 38 + 5, 10 + 38));
    text->values[0].h -= 30;
    compute();
    move(b, 4 * cm, 0);
    EXPECT_EQ(place(), std::pair(2 * 38 - 25, 10));
}

}  // namespace
}  // namespace tirva
