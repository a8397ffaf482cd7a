// What is drawn into which layer, and in what colour.
#include "rendering/layers.h"

#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/traces.h"
#include "figure/types.h"
#include "qt/qt_system.h"
#include "rendering/codes.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

using namespace tirva;

struct Layers : FigureTest {
    Layers() { sys = &qt; }
    ~Layers() override { sys = &no_system; }
    // From elsewhere, as by a drag step; what is marked leaves its trace.
    void arrives(object* point, double x, double y) {
        move(point, x + 1, y);
        const before_a_trace before;
        move(point, x, y);
        before.draw_marked_object();
    }
    QtSystem qt;
};

TEST_F(Layers, NumbersDriveColours) {
    object painted, number;
    number.values.resize(1);
    auto red_at = [&](double v) {
        number.values[0].info.rayon = v;
        return get_color_of(&painted);
    };
    set_color_of(&painted, 0x102030);
    set_paramcolor_of(&painted, nullptr, nullptr, nullptr);
    EXPECT_EQ(get_color_of(&painted), 0x102030u);
    set_paramcolor_of(&painted, &number, nullptr, nullptr);
    EXPECT_EQ(red_at(0.5), 0x7F2030u);
    EXPECT_EQ(red_at(1), 0xFF2030u);
    EXPECT_EQ(red_at(-1.5), 0x7F2030u);
    EXPECT_EQ(red_at(2), 0x002030u);
    EXPECT_EQ(red_at(std::nan("")), 0x102030u) << "undefined";
    EXPECT_EQ(red_at(1 / 0.0), 0x102030u) << "infinite";

    // A transparent object without a fill shows the numbers' colours alone.
    set_fillcolor_of(&painted, BLANC);
    number.values[0].info.rayon = 1;
    set_paramfillcolor_of(&painted, &number, nullptr, nullptr);
    EXPECT_EQ(get_fillcolor_of(&painted), 0xFF0000u);
    painted.settings.opaque = 1;
    EXPECT_EQ(get_fillcolor_of(&painted), 0xFFFFFFu);
    set_fillcolor_of(&painted, VERT);
    EXPECT_EQ(get_fillcolor_of(&painted), VERT);
}

TEST_F(Layers, WhatFollowsTheFirstMovingObjectIsDrawnAnew) {
    object a, moving, text, last;
    a.type = moving.type = last.type = &segment_type;
    text.type = &text_type;
    moving.flags = FLAG_MOVING;
    build.info->first = &a;
    auto shown = [&](int layer) {
        std::string names;
        for (auto [obj, name] : {std::pair{&a, 'A'}, {&moving, 'B'}, {&text, 'C'}, {&last, 'D'}})
            if (draw_it(obj, layer)) names += name;
        return names;
    };
    EXPECT_EQ(shown(LAYER_MOVING), "") << "nothing moves yet";
    build.liste_deplace = &moving;
    EXPECT_EQ(shown(LAYER_STATIC), "AC");
    EXPECT_EQ(shown(LAYER_MOVING), "BD");
    EXPECT_EQ(shown(LAYER_ALL), "ABCD");
}

TEST_F(Layers, PointsLieOverLinesAndTracesStay) {
    SmallDevice fixed(9, 5, false), moving(9, 5, false);
    layers.staticdisplaydevice = &fixed;
    layers.movingdisplaydevice = &moving;
    auto *a = point(2, 2), *b = point(40, 2);
    auto* line = make(classe_segment, {a, b});
    for (auto* obj : {a, b, line}) set_color_of(obj, obj == line ? NOIR : GRIS);
    a->settings.graph_type = MARK_SQUARE;
    a->settings.thickness = 0;
    line->settings.thickness = 0;
    build.drag_en_cours = true;  // no springs
    const char* drawn = ".........\n.xxx.....\n.xxx#####\n.xxx.....\n.........\n";
    update_offscreen();
    EXPECT_EQ(fixed.text(), drawn);
    EXPECT_EQ(moving.text(), drawn);

    // The other end is dragged.
    for (auto* obj : {b, line}) obj->flags |= FLAG_MOVING;
    build.liste_deplace = b;
    update_offscreen();
    draw_all_object(&moving, LAYER_MOVING);
    EXPECT_EQ(moving.text(), drawn);
    for (auto* obj : {b, line}) obj->flags &= ~FLAG_MOVING;
    build.liste_deplace = nullptr;

    // The mark left behind stays under what is drawn later, on any ground.
    a->settings.marked = 1;
    arrives(a, 2, 2);
    move(a, 6, 2);
    update_offscreen();
    const char* traced = ".........\n.xxx.xxx.\n.xxx.xxx#\n.xxx.xxx.\n.........\n";
    EXPECT_EQ(fixed.text(), traced);
    figure->background_color = JAUNE;
    update_offscreen(false);
    EXPECT_EQ(fixed.at(2, 2), GRIS);
    EXPECT_EQ(fixed.at(6, 2), JAUNE);
}

TEST_F(Layers, TracesAreAsFineAsTheirLayer) {
    SmallDevice layer(9, 5, false);
    layer.picture = QtBitmap::create(9, 5, 2);
    layer.dc = layer.picture->port();
    layers.staticdisplaydevice = &layer;
    auto* a = point(6, 3);
    a->settings.marked = 1;  // as read from a file
    arrives(a, 6, 3);
    update_offscreen(false);
    EXPECT_EQ(layer.at(12, 6), get_color_of(a));
    EXPECT_EQ(layer.at(6, 3), BLANC);

    // The window grows.
    layer.picture = QtBitmap::create(20, 10, 2);
    layer.dc = layer.picture->port();
    initTraceBitamapDisplay(figure->traces.get());
    update_offscreen(false);
    EXPECT_EQ(layer.at(12, 6), get_color_of(a));
}

TEST_F(Layers, ATraceLooksAsItsObjectOnAnyGround) {
    for (TMCOLOR ground : {BLANC, TMCOLOR(0x000080)}) {
        figure->background_color = ground;
        FreeTracedObjectOffscreen(figure.get());
        SmallDevice layer(9, 5, false);
        layers.staticdisplaydevice = &layer;
        auto *a = point(1, 1), *b = point(8, 4);
        auto* line = make(classe_segment, {a, b});
        for (auto* obj : {a, b}) obj->settings.visible = false;
        set_color_of(line, JAUNE);
        update_offscreen();
        const auto itself = layer.picture->pixels();
        line->settings.marked = 1;
        arrives(a, 1, 1);
        line->settings.visible = false;
        update_offscreen();
        EXPECT_TRUE(layer.picture->pixels() == itself) << ground;
        line->settings.marked = 0;
    }
}
