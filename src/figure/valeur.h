// Computed values of objects, and which alternative of its construction an object is.
#pragma once
#include <cstdint>

namespace tirva {

// clang-format off
struct valeur {                                      // one computed value
    double h = 0, v = 0;
    struct { double rayon = 0; int entier = 0; } info{};  // "info" alone means rayon; entier: graduation code of an axis vector
    unsigned char infini_inexist_indetermine = 0;    // VAL_
};
struct point_param {                                 // where a point sits on its carrier
    bool kept = false;                               // false: nothing kept yet, ask with PT_FROM_POSITION
    double t = 0, u = 0;                             // segment, arc: fraction; line, ray: fraction or distance; polygon: side +
                                                     // fraction; circle: cos, sin; axes, grid: multiples of the vectors;
                                                     // conic: angle; locus: branch, fraction
    unsigned char axis = 0, on_graduation = 0;       // axes: 0 first, 1 second; keeps to the graduations
};
struct math_info {                                   // which alternative of its construction an object is
    std::uint32_t word = 0;                          // polyarea, inter_index, conic_info, calc_info, bitsfield: the whole word
    int part(int shift, int bits) const { return int(word >> shift & ((1u << bits) - 1)); }
    void part(int shift, int bits, int v) { auto m = ((1u << bits) - 1) << shift; word = (word & ~m) | (unsigned(v) << shift & m); }
    // equa: form of an equation, or coordinate 0 x, 1 y; axes kind, 0 cartesian, 1 to 3 polar; the axes are one centimetre and upright
    int format() const { return part(24, 8); }       void format(int v) { part(24, 8, v); }
    int typeunite() const { return part(16, 8); }    void typeunite(int v) { part(16, 8, v); }
    int standard() const { return part(8, 8); }      void standard(int v) { part(8, 8, v); }
    // side: side from 0, or axis 1 or 2, of one parent and of the other; take the side that carries the point; keep to the graduations
    int index() const { return part(24, 8); }        void index(int v) { part(24, 8, v); }
    int index2() const { return part(16, 8); }       void index2(int v) { part(16, 8, v); }
    int side_of_point() const { return part(8, 8); } void side_of_point(int v) { part(8, 8, v); }
    int force_grad() const { return part(0, 8); }    void force_grad(int v) { part(0, 8, v); }
    // polreg: number of the vertex, or turns of the star; sides
    int polreg_index() const { return part(16, 16); } void polreg_index(int v) { part(16, 16, v); }
    int nbsides() const { return part(0, 16); }      void nbsides(int v) { part(0, 16, v); }
    // locus: samples linked; envelope; number of samples
    int lkpt() const { return part(24, 8); }         void lkpt(int v) { part(24, 8, v); }
    int envelop() const { return part(16, 8); }      void envelop(int v) { part(16, 8, v); }
    int nb_pts() const { return part(0, 16); }       void nb_pts(int v) { part(0, 16, v); }
};
// clang-format on

}  // namespace tirva
