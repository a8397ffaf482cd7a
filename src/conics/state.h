// The conic being traced.
#pragma once
#include "base/types.h"

namespace tirva {

struct ConiqueState {
    double A = 0, B = 0, C = 0, D = 0, E = 0, F = 0;  // A x^2 + 2B xy + C y^2 + 2D x + 2E y + F = 0
    unsigned char tourne_a_gauche = 0;      // 1 travels along (-gy, gx), g the half-gradient
    unsigned char dernieroctant = 0;        // in the arc's last octant
    unsigned char conique_encours = 0;      // an arc of this conic was traced already
    bool conic_in_bezier = false;           // arcs are drawn as Bézier curves; only tests set it
    short type_de_conique = 0;              // 4 parabola, 6 ellipse, 9 hyperbola
    double xs = 0, ys = 0, xe = 0, ye = 0;  // arc start; arc end relative to it
    double limH[8] = {}, limV[8] = {};      // octant limits; infinite when there is none
    int gauche = 0, haut = 0, droite = 0, bas = 0;  // the device's portRect
    TMCOLOR couleurconique = 0;
    unsigned char epaisseur_de_conique = 0;
    dot dottedstyle_de_conique{};
    double centrex = 0, centrey = 0, mXx = 1, mXy = 0;  // centre; unit focal axis
    double AP = 0, CP = 0;                              // AP X^2 + CP Y^2 = 1 on the axes
};
inline ConiqueState conique;

struct LociState {  // see locus_work
    std::int64_t budget = 16'000'000;
    std::int64_t done = 0, stop_at = 0;  // all work so far; where the outermost one stops
    std::int64_t granted = 0,
                 end = 0;  // to one that begins now; where the innermost one should end
    int depth = 0;
};
inline LociState loci;

}  // namespace tirva
