// Conics traced pixel by pixel.
#include "conics/conic_pixels.h"

#include "conics/state.h"
#include "support/pictures.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace tirva;

namespace {

// Distance of a place from the conic in `conique`, to first order.
double off_curve(double x, double y) {
    auto& c = conique;
    double gx = c.A * x + c.B * y + c.D, gy = c.B * x + c.C * y + c.E;
    return std::abs(c.A * x * x + 2 * c.B * x * y + c.C * y * y + 2 * (c.D * x + c.E * y) + c.F) /
           2 / std::hypot(gx, gy);
}

void load(short type, std::initializer_list<double> equation) {
    auto* c = equation.begin();
    conique = {.A = c[0], .B = c[1], .C = c[2], .D = c[3], .E = c[4], .F = c[5]};
    conique.type_de_conique = type;
    conique.droite = conique.bas = 100;
}

}  // namespace

TEST(ConicPixels, PixelsStayBesideTheCurve) {
    struct Case {
        const char* name;
        short type;
        std::initializer_list<double> equation;
        RPoint from, to;
        int least, most;  // pixels
    };
    // About the centre (50, 50); inside the conics the equation is negative.
    for (auto& c : std::initializer_list<Case>{
             {"whole circle", 6, {1, 0, 1, -50, -50, 5000 - 1600}, {90, 50}, {90, 50}, 220, 230},
             {"whole oblique ellipse",
              6,
              {5, -3, 5, -100, -100, 10000 - 1600},
              {70, 70},
              {70, 70},
              95,
              125},
             {"nearly whole, ends in one octant",
              6,
              {1, 0, 1, -50, -50, 5000 - 625},
              {75, 50},
              {74, 43},
              130,
              145},
             {"parabola", 4, {1, 0, 0, -50, -20, 2500 + 40 * 10.0}, {10, 50}, {90, 50}, 80, 130},
             {"hyperbola", 9, {-1, 0, 1, 50, -50, 81}, {91, 90}, {91, 10}, 80, 90},
         })
        for (bool left : {true, false}) {
            load(c.type, c.equation);
            conique.tourne_a_gauche = left;
            SmallDevice device(100, 100, true);
            auto from = left ? c.from : c.to, to = left ? c.to : c.from;
            MPconic(&device, from.x, from.y, to.x, to.y);
            int count = 0;
            double furthest = 0;
            for (int y = 0; y < 100; ++y)
                for (int x = 0; x < 100; ++x)
                    if (device.at(x, y) == NOIR) {
                        ++count;
                        furthest = std::max(furthest, off_curve(x, y));
                    }
            EXPECT_LT(furthest, 0.6) << c.name << left;
            EXPECT_GE(count, c.least) << c.name << left;
            EXPECT_LE(count, c.most) << c.name << left;
            EXPECT_EQ(device.at(int(std::lround(to.x)), int(std::lround(to.y))), NOIR)
                << c.name << left;
        }
}

TEST(ConicPixels, BandsAndPatternsCountSteps) {
    SmallDevice device(11, 11, true);
    load(6, {1, 0, 1, -5, -5, 50 - 9.0});
    conique.tourne_a_gauche = 1;
    conique.epaisseur_de_conique = 1;
    MPconic(&device, 8, 5, 8, 5);
    EXPECT_EQ(device.text(),
              "...........\n...#####...\n..#######..\n.#########.\n.####.####.\n.###...###.\n.####."
              "####.\n.#########.\n..#######..\n...#####...\n...........\n");
    EraseBitmapDD(&device);
    conique.epaisseur_de_conique = 0;
    conique.dottedstyle_de_conique = {2, 4};
    MPconic(&device, 8, 5, 8, 5);
    EXPECT_EQ(device.text(),
              "...........\n...........\n.....##....\n...........\n..#........\n..#.....#..\n......"
              "..#..\n...........\n....##.....\n...........\n...........\n");
}
