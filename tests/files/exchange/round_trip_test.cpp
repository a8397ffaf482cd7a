// What any writer wrote opens again with every point in its place.
#include "base/files.h"
#include "editing/deletion.h"
#include "files/exchange/exchange_fixture.h"
#include "files/macro_files.h"

#include <filesystem>

namespace tirva {
namespace {

struct writer {
    const char* name;
    std::string (*write)();
    double within;  // pixels: the formats round
};
const writer writers[] = {{"previous", mise_a_plat_figure_tirvaZev, 1e-6},
                          {"ti92", [] { return save_figure_TI92(SAVE_TI92, "a"); }, 1e-6},
                          {"ti83_2", [] { return save_figure_TI83_v2("a"); }, 0.5},
                          {"ti83_1", [] { return save_figure_TI83("a"); }, 4}};

struct RoundTrip : Exchange, testing::WithParamInterface<writer> {
    // Answers how many named points are missing.
    int come_back() {
        const std::string before = mise_a_plat_figure();
        const std::string file = GetParam().write();
        EXPECT_EQ(mise_a_plat_figure(), before) << "the figure was touched";
        EXPECT_TRUE(open(file)) << reading.complaint;
        int missing = 0;
        for (const object* obj = figure->first; obj; obj = obj->next) {
            if (!is_type(obj, TYPE_POINT) || !obj->text() || obj->flags & FLAG_UNDEFINED) continue;
            const object* back = called(*opened, obj->text()->text);
            missing += !back;
            EXPECT_TRUE(!back || lies_at(back, at(value_of(obj)), GetParam().within))
                << obj->text()->text << ": " << lies_at(back, at(value_of(obj))).message();
        }
        return missing;
    }
    object* compass(dyn_array_object given) {
        EXPECT_TRUE(apply_macro(&classe_compas, given));
        reading.obj_dep_macro = nullptr;
        init_indice();
        return figure->last;
    }
    object* number(const std::string& text, unsigned char unit = 0) {
        foreign_record r(&classe_nombre);
        r.texts = {tenew(0, 0, 0, 0, text)};
        r.look = [=](object_settings& look) { look.unite = unit; };
        return build_record(r);
    }
};

// Segments run both ways and share their ends with polygons, circles go through vertices.
TEST_P(RoundTrip, EveryCrossingOfAnyTwoCurves) {
    object *a = point(-95, -57), *b = point(114, -38), *c = point(76, 95), *d = point(-76, 76),
           *e = point(19, 0), *axes = figure->axes;
    object* triangle = make(classe_triangle, {a, b, c});
    object *quadrilateral = make(classe_polygone, {b, a, d, c}), *ba = make(classe_segment, {b, a});
    build.val_default[1] = {-38, 19, {76}};
    const std::vector<object*> curves = {axes,
                                         triangle,
                                         quadrilateral,
                                         ba,
                                         make(classe_vecteur, {a, c}),
                                         make(classe_droite, {d}),
                                         make(classe_cercle, {e}),
                                         make(classe_droite, {b, d}, 1),
                                         make(classe_demidroite, {c, e}, 1),
                                         make(classe_parallele, {e, ba}),
                                         make(classe_perpendiculaire, {e, ba}),
                                         make(classe_parallele, {{e}, {quadrilateral, 3}}),
                                         make(classe_perpendiculaire, {{d}, {axes, 2}}),
                                         make(classe_mediatrice, {ba}, 1),
                                         make(classe_mediatrice, {d, c}),
                                         make(classe_bissectrice, {a, b, c}),
                                         make(classe_cercle, {e, c}, 1),
                                         make(classe_cercle, {a, point_on(axes, 0, 57, 2)}, 1),
                                         make(classe_cercle, {d, point_on(ba, 0, -50)}, 1),
                                         compass({{a}, {e}, {b}})};
    int count = 0;
    for (object* first : curves)
        for (object* second : curves) {
            if (first == second || type_of(first) > type_of(second)) continue;
            SCOPED_TRACE(std::to_string(first->index) + " with " + std::to_string(second->index));
            inter_info all;
            cross(first, second, nullptr, INTER_ALL, &all);
            const object* last = figure->last;
            for (std::size_t i = 0; i < all.val.size(); i++)
                if (!all.val[i].infini_inexist_indetermine && norm(at(all.val[i])) < 250)
                    if (object* made = point_at_crossing(first, second, all.val[i], all.num[i]);
                        made == figure->last && !made->text())
                        named(made, std::to_string(++count));
            EXPECT_EQ(come_back(), 0);
            while (figure->last != last) supp_select_object(figure->last);
        }
    EXPECT_GT(count, 300);
    EXPECT_TRUE(user.alerts.empty());
}

TEST_P(RoundTrip, ConstructionsKeepTheirParentsAndStayLive) {
    object *a = named(point(-95, -57), "A"), *b = point(114, -38), *c = point(76, 95),
           *d = point(-76, 76);
    object* quadrilateral = make(classe_polygone, {d, c, a, b});
    object* reversed = make(classe_polygone, {a, b, c, d});  // its third side is there as DC
    object *circle = make(classe_cercle, {a, d}, 1), *line = make(classe_droite, {b, d}, 1);
    const std::vector<object*> points = {
        make(classe_milieu, {a, c}),
        make(classe_milieu, {{quadrilateral, 2}}, 1),
        make(classe_symetrique, {make(classe_milieu, {a, b}), a}),
        make(classe_symetriquedr, {a, line}),
        make(classe_symetriquedr, {{a}, {figure->axes, 2}}),
        make(classe_translation, {c, make(classe_vecteur, {b, a})}),
        make(classe_rotation, {a, d, number("30")}),
        make(classe_rotation, {a, d, number("-45 °", make_unit(UNIT_ANGLE, 1))}),
        make(classe_dilatation, {a, c, number("0,5")}),
        point_on(reversed, 0, 85),
        point_on(circle, 0, 0),
        point_on(line, 0, 0),
        point_on(figure->axes, 0, 57, 2),
        point_on(compass({{d}, {c}, {a}}), 0, 0),
        point_on(make(classe_perpendiculaire, {a, line}), 0, 0)};
    for (object* made : points) named(made, std::to_string(made->index));
    // Format 1 has no rotation by a number.
    EXPECT_EQ(come_back(), GetParam().name == std::string("ti83_1") ? 2 : 0);
    EXPECT_TRUE(lies_at(opened_of(classe_polygone)[1]->parents[2], {76, 95}, GetParam().within));

    move(a, -57, -76);
    current_figure_guard current(opened.get());
    put(called(*opened, "A")->values[0], {-57, -76});
    for (object* obj = opened->first; obj; obj = obj->next) const_obj(obj);
    for (object* made : points)
        if (const object* back = called(*opened, made->text()->text)) {
            EXPECT_TRUE(lies_at(back, at(value_of(made)), GetParam().within)) << made->text()->text;
        }
}

// Whatever is missing was asked about.
TEST_P(RoundTrip, EveryExample) {
    for (const char* folder : {PROJECT_DIR "/examples", TESTS_DIR "/fuzz/corpus"})
        for (const auto& file : std::filesystem::directory_iterator(folder)) {
            if (file.path().extension() != ".fig") continue;
            SCOPED_TRACE(file.path().filename().string());
            open(read_file(file.path()).value());
            keep_opened();
            // The TI-83 Plus has a screen of its own, and all formats sample loci anew.
            bool comparable = GetParam().within < 0.1;
            for (object* obj = figure->first; obj; obj = obj->next) {
                if (is_type(obj, TYPE_LOCUS) && has_child(obj)) comparable = false;
                if (is_type(obj, TYPE_POINT)) obj->texts.clear();
            }
            for (object* obj = figure->first; obj && comparable; obj = obj->next)
                if (is_type(obj, TYPE_POINT) && obj->final_number && obj->index > 2)
                    named(obj, "p" + std::to_string(obj->index));
            user.alerts.clear();
            EXPECT_TRUE(come_back() == 0 || user.alerts.size() == 1);
        }
}

INSTANTIATE_TEST_SUITE_P(Formats, RoundTrip, testing::ValuesIn(writers),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace tirva
