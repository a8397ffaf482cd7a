// Loci: what an object describes while a point runs along its path.
// The parents are the driving point, the objects between, and the traced object.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <array>
#include <cstdint>
#include <vector>

namespace tirva {

// clang-format off
struct locus_point {
    double h = 0, v = 0;
    double step = 0;                                 // of the driving point
    bool linked = false;                             // the curve runs on to the next point
    bool mark = false;                               // one of the evenly spaced samples, shown when not linked
    unsigned char branch = 0;                        // an envelope has up to four
};
struct crossing_numbers {                            // of an intersection set on the way, at one step
    std::vector<std::uint32_t> numbers;              // of its points, without the common ones
    std::vector<valeur> values;                      // by which they are followed
};
struct locus_samples {                               // never changed once made: copies of the locus may share it
    std::vector<locus_point> points;                 // branch by branch; none when there is no envelope
    std::vector<std::vector<crossing_numbers>> sets; // at every whole step, those whose numbers change
    std::uint32_t math_info = 0;                     // the choices they were taken with
    std::int64_t share = 0;                          // and the work that was allowed
    std::array<int, 4> nodes = {};                   // and those of a grid that were to visit
    TMRECT window;                                   // they are fine enough for this part of the figure
    double ratio = 1;                                // at this zoom
    bool complete = true;                            // the curve needs no more
};
// clang-format on

// The samples of a locus, taken anew when out of date: the same whatever part of it is seen.
const locus_samples& lieu_a_jour(object* locus);
RPoint nearest_on_locus(object* locus, RPoint p);  // undefined where there is no curve

// A branch of an envelope may stand still, where all circles pass through a point. It is no part of
// the curve, though what is computed trembles a little, by pixels.
inline constexpr double STANDING = 0.01;

inline RPoint at(const locus_point& p) {
    return {p.h, p.v};
}
object* path_of(const object* locus);  // of the point that drives it; null when it has none
// As a graph does: the path is a line or axes.
bool comes_from_infinity(const object* locus);
// There the samples are so far apart that a narrow peak may lie between two of them.
bool may_have_peaks(const object* locus);
// Runs along the links of all branches.
template <typename Action>
void for_each_link(const locus_samples& samples, Action action) {
    for (std::size_t i = 1; i < samples.points.size(); ++i)
        if (samples.points[i - 1].linked) action(samples.points[i - 1], samples.points[i]);
}

// Draws the curve, its marks, or each of the traced objects.
void DrawTMLieu(DisplayDevice* device, object* locus);
// 1 when the pointer is on the locus or its name, else 0.
int dist_locus(object* locus, TMPOINT where);
// Places a point on the locus. Its parameter is the branch and the fraction of the driving point's
// path.
void pt_on_locus(object* locus, valeur* point, point_param& param, ptsurcode mode);
// Crossings of a locus with any curve; see object_type::intersection.
short calcinter_locus(object* locus, object* other, valeur out[2], std::uint32_t number,
                      inter_info* all);

// True when the locus is a curve that can carry points: the traced object has an envelope, the
// driving point a path.
bool can_be_an_envelop(const object* locus);
// Sets the number of samples, 5 to 1000; 1 and -1 multiply it by 3/2 and 2/3. True when it changed.
bool change_nb_val_lieu(object* locus, int count);

}  // namespace tirva
