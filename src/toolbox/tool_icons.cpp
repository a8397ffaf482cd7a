#include "toolbox/tool_icons.h"

#include "base/palette.h"
#include "base/vectors.h"
#include "figure/registry.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <map>
#include <numbers>
#include <string>
#include <vector>

namespace tirva {
namespace {

// A description is a list of words on a field of 32 by 32, y growing downwards.
// A letter alone takes a pen: g given lines, b what the tool makes, r its points, k dark, l light,
// y gold, n green, w white, s pale blue. A sign and numbers draw with it:
//   -x,y,x,y...  a stroke            ~  the same, dashed          >  the same, with an arrow head
//   =x,y,x,y...  a filled polygon    ox,y[,r]  a disc             Ox,y,rx[,ry]  an ellipse
//   (x,y,r,a,b   an arc from a to b degrees, counter-clockwise    *w  the pen's width
// clang-format off
struct icon_text { const char *name, *drawing; };
constexpr icon_text drawings[] = {
    // pointers and actions
    {"pointer", "k =8,3,8,26,13,21,17,29,21,27,17,19,24,19 w =10,8,10,21,14,17,19,17"},
    {"rotate", "g o16,19 b (16,19,10,-20,200 =2,19,10,19,6,27"},
    {"dilate", "g o6,26 l ~6,26,28,4 b >11,21,26,6 *2 -11,14,11,21,18,21"},
    {"rotate_and_dilate", "g o8,25 b (8,25,17,5,80 =20,20,28,20,24,28 r >12,21,22,11"},
    {"animation", "g o7,25 k ~10,10,10,22 b -10,22,13,19,10,16,14,14,11,11,15,9 *2.4 >15,9,27,5 r o7,25,3"},
    {"multiple_animation", "b >5,12,17,5 r o5,12,2.6 b >14,21,27,14 r o14,21,2.6 b >4,28,14,23 r o4,28,2.6"},
    {"trace_on_off", "l o5,25,2.4 o9,18,2.4 g o14,13,2.4 o20,9,2.4 r o27,7,3.4"},
    {"fix_free", "r =12,4,20,4,20,12,24,17,8,17,12,12 k -16,17,16,28"},
    {"hide_show", "g ~4,25,28,7 k O16,16,12,7 w O16,16,11,6 =6,16,16,10,26,16,16,22 b o16,16,4.6 w o17,15,1.5 k *1.8 "
                  "(16,22,14,35,145 (16,10,14,215,325"},
    {"thick", "k *1.4 -4,8,28,8 *3 -4,15,28,15 *5.4 -4,24,28,24"},
    {"dotted", "k *2.4 -4,8,28,8 -4,16,11,16 -15,16,20,16 -24,16,28,16 o5,24,1.5 o10,24,1.5 o15,24,1.5 o20,24,1.5 o25,24,1.5"},
    {"modify_appearance", "r o7,8,3.4 b *2 -22,4,29,11 -29,4,22,11 k -3,24,13,24 -7,20,7,28 -10,20,10,28 g *2 -18,27,29,27,21,17"},
    {"color", "y *5 -26,4,15,17 k *3 -15,17,12,21 r =12,19,15,22,5,29 *3 -4,28,10,28"},
    {"fill", "k *2 -5,15,15,5,24,17,13,26,5,15 b =7,16,22,17,13,25 r o27,23,2.8 =24.5,22,29.5,22,27,17"},
    {"textcolor", "k *3 -5,21,12,3,19,21 -8,15,16,15 r *4 -4,27,28,27"},
    {"show_axe", "b >4,27,29,27 >5,28,5,3 g *1.4 -13,25,13,29 -21,25,21,29 -3,19,7,19 -3,11,7,11"},
    {"hide_axe", "l >4,27,29,27 >5,28,5,3 r *2.4 -10,6,26,22 -26,6,10,22"},
    {"initial_object", "g -4,27,16,5,28,27,4,27 r o4,27,3 o16,5,3 o28,27,3 k *2 >9,16,9,16"},
    {"final_object", "g -4,27,16,5,28,27,4,27 b *2.6 O16,19,7"},
    {"define_macro", "g -3,9,9,9,6,3,3,9 b >11,14,21,14 k *2 -18,19,29,19,29,29,18,29,18,19 r O23.5,24,3"},

    // points
    {"point", "r o16,16,4.6"},
    {"point_on_object", "g *2 O13,18,10 r o20,11,4.2"},
    {"intersection_point", "g *2 -3,26,29,7 -5,5,27,28 r o15.6,16.4,4.2"},
    {"inter_pt", "g *2 -3,26,29,7 -5,5,27,28 r o15.6,16.4,4.2"},

    // straight and round
    {"line", "b -2,25,30,7 k o9,21 o23,11"},
    {"segment", "b -6,25,26,7 k o6,25 o26,7"},
    {"ray", "b -6,25,31,5 k o6,25 o18,15.5"},
    {"vector", "b >6,26,27,6 k o6,26"},
    {"triangle", "s =5,26,14,5,28,22 b -5,26,14,5,28,22,5,26 k o5,26 o14,5 o28,22"},
    {"polygon", "s =5,23,8,8,20,4,28,15,18,28 b -5,23,8,8,20,4,28,15,18,28,5,23 k o5,23 o8,8 o20,4 o28,15 o18,28"},
    {"regular_polygon", "s =16,4,28,13,23.5,27,8.5,27,4,13 b -16,4,28,13,23.5,27,8.5,27,4,13,16,4 k o16,17 o16,4"},
    {"circle", "b O16,16,12 k o16,16 o24.5,7.5"},
    {"arc", "b (15,20,13,5,165 k o28,19 o2.6,16.6 o17,7"},
    {"conic", "b O16,16,13,8 k o3.5,18 o9,9 o20,8.5 o28,18 o14,24"},

    // constructions
    {"perpendicular_line", "g *2 -3,22,29,22 b -16,2,16,30 k *1.5 -16,17,21,17,21,22 r o16,9,3"},
    {"parallel_line", "g *2 -3,27,26,14 b -6,17,29,4 r o17,11.5,3"},
    {"midpoint", "g *2 -5,25,27,7 k o5,25 o27,7 r o16,16,4.2"},
    {"perpendicular_bisector", "g *2 -4,16,28,16 k o4,16 o28,16 b -16,2,16,30 k *1.5 -9,13,9,19 -23,13,23,19"},
    {"angle_bisector", "g *2 -28,27,5,27,19,4 b -5,27,29,9 k *1.5 (5,27,10,0,60"},
    {"vector_sum", "g *2 >5,24,9,7 >5,24,24,27 l ~9,7,28,10 ~24,27,28,10 b >5,24,28,10"},
    {"compass", "k *2.2 -16,5,8,25 -16,5,24,25 o16,4,2.6 b (16,10,19,235,300 r o8,26,2"},
    {"measurement_transfer", "g *2 -3,27,29,27 -3,24,3,30 b *2 -3,17,21,17 -3,14,3,20 -21,14,21,20 k *1.6 -6,5,9,3,9,11 "
                             "-14,4,18,3,19,6,14,11,19,11 r o21,27,3.2"},
    {"locus", "g *2 O9,22,6 r o13.5,18,2.6 b *2.4 (20,14,10,-60,170 l ~13.5,18,26,6 r o26,6,2.8"},
    {"redefine_object", "l o7,24,3.6 g *2 -14,28,30,12 b >9,20,17,10 r o22,20,3.8"},

    // transformations
    {"translation", "g *1.8 -3,28,9,28,3,18,3,28 b *2.2 -19,16,28,16,19,6,19,16 k >8,18,17,11"},
    {"reflection", "k *1.8 ~16,2,16,30 g -12,8,12,24,3,24,12,8 b -20,8,20,24,29,24,20,8"},
    {"symmetry", "g *1.8 -4,27,13,27,4,17,4,27 b -28,5,19,5,28,15,28,5 r o16,16,3"},
    {"rotation", "g *1.8 -21,29,30,29,30,21,21,29 b -8,21,3,13,10,6,8,21 k *1.8 (15,26,14,25,85 r o15,26,3"},
    {"dilation", "g *1.8 -9,24,14,24,11,17,9,24 b -15,21,29,20,22,4,15,21 l ~4,28,29,4 r o4,28,3"},
    {"inverse", "g *2 O13,17,11 k o13,17,2 l ~13,17,30,6 b o18,14,3 r o28,7,3.2"},

    // properties: a question about what is seen
    {"collinear", "g *1.8 -2,27,22,13 k o5,25 o12,20 o19,15 b (24,7,4,-60,180 -25,11,24,14 o24,18,1.6"},
    {"parallel", "g *2 -3,20,15,7 -6,28,21,17 b (24,7,4,-60,180 -25,11,24,14 o24,18,1.6"},
    {"perpendicular", "g *2 -3,26,21,26 -10,7,10,30 b (24,7,4,-60,180 -25,11,24,14 o24,18,1.6"},
    {"equidistant", "g *1.8 -5,12,11,24,20,27 k o5,12 o20,27 r o11,24,3 b (24,7,4,-60,180 -25,11,24,14 o24,18,1.6"},
    {"member", "g *2 O10,21,8 r o16,16,3 b (24,7,4,-60,180 -25,11,24,14 o24,18,1.6"},

    // measures
    {"distance_length", "b *2 -4,22,28,22 -4,17,4,27 -28,17,28,27 k *2 -7,6,10,4,10,13 -16,5,20,4,21,7,16,13,22,13"},
    {"area", "s =4,27,10,6,29,10,25,27 b *2 -4,27,10,6,29,10,25,27,4,27 *1.3 -7.5,15,14,6.6 -5.7,21,23,9 -5,26,28,15 -15,26,26.6,21"},
    {"slope", "b -3,27,29,7 g *1.8 -9,23,23,23,23,11 k *1.8 -26,16,29,19"},
    {"angle", "g *2 -29,26,4,26,20,4 b (4,26,13,0,54 k *1.7 O25,9,2.4"},
    {"equation_coordinates", "k *2 (16,16,14,140,220 (16,16,14,-40,40 b -7,11,14,21 -14,11,7,21 o17,21,1.5 k -20,11,22,16 -25,11,20,22"},
    {"calculate", "k *2 -6,3,26,3,26,29,6,29,6,3 s =9,6,23,6,23,12,9,12 b o11,17,1.7 o16,17,1.7 o21,17,1.7 o11,21.5,1.7 "
                  "o16,21.5,1.7 o21,21.5,1.7 r o11,26,1.7 o16,26,1.7 o21,26,1.7"},
    {"apply_a_formula", "b *2.2 -5,10,12,20 -12,10,5,20 k >15,15,23,15 r o27,15,2.8"},
    {"tabulate", "s =4,5,28,5,28,11,4,11 k *1.7 -4,5,28,5,28,27,4,27,4,5 -4,11,28,11 -4,19,28,19 -12,5,12,27 -20,5,20,27"},

    // texts and marks
    {"label", "g o7,24,3.2 b *2.6 -12,20,19,3,26,20 -15,14,23,14"},
    {"comments", "k *2 -4,5,28,5,28,22,15,22,9,28,9,22,4,22,4,5 b *2 -9,11,23,11 -9,16,19,16"},
    {"numerical_edit", "b *2.2 -5,10,9,7,9,21 -5,21,13,21 o16,21,1.4 -20,7,27,7,24,13,27,17,23,21,20,20 k *1.5 -4,27,28,27"},
    {"expression", "b *2.2 -4,9,12,21 -12,9,4,21 -19,4,23,4,19,10,23,10 k *2 -17,16,25,16 -21,12,21,20 r *2 -28,11,28,21"},
    {"mark_angle", "g *2 -29,26,4,26,20,4 r (4,26,11,0,54 (4,26,15,0,54"},
    {"new_axes", "b >4,22,29,22 >11,29,11,3 r o11,22,3.2"},
    {"define_grid", "k *1.4 o6,6 o16,6 o26,6 o6,16 o16,16 o26,16 o6,26 o16,26 o26,26"},
    {"hide_show_button", "s =3,9,29,9,29,23,3,23 k *2 -3,9,29,9,29,23,3,23,3,9 b o11,16,3 g O21,16,3"},

    // macros, settings bar, trash
    {"erase", "r =17,5,28,14,21,22,10,13 k *2 -17,5,28,14,17,27,11,27,4,20,17,5 -10,13,21,22 g *2 -21,27,29,27"},
    {"duplic", "k *2 -3,20,12,20,12,29,3,29,3,20 g ~3,16,3,3,29,3,29,29,16,29 b *2.4 >13,19,25,7"},
    {"idea", "y o16,12,9 k *2 (16,12,9,-55,235 -11,19.5,12,24,20,24,21,19.5 -13,28,19,28"},
    {"first_step", "k *3 -8,7,8,25 =25,6,25,26,11,16"},
    {"step_back", "k =22,6,22,26,8,16"},
    {"step_forward", "k =10,6,10,26,24,16"},
    {"last_step", "k *3 -24,7,24,25 =7,6,7,26,21,16"},
    {"pinsel", "y *4 -28,3,17,15 b =17,13,19,16,11,25,4,27,7,20 k *1.2 -17,13,19,16,11,25,4,27,7,20,17,13"},
    {"fillin", "k *2 -5,15,15,5,24,17,13,26,5,15 b =7,16,22,17,13,25 b o27,23,2.8 =24.5,22,29.5,22,27,17"},
    {"biggertext", "k *3 -3,27,12,5,20,27 -7,20,17,20 b *2 -26,14,26,4 -22,8,26,4,30,8"},
    {"smallertext", "k *2.4 -5,27,12,12,18,27 -8,22,16,22 b *2 -26,4,26,14 -22,10,26,14,30,10"},
    {"trash", "k *2 -7,9,9,29,23,29,25,9 -4,9,28,9 -13,9,13,5,19,5,19,9 g *1.6 -13,13,13.6,25 -19,13,18.4,25"},
    {"trash_full", "b o12,7,3 r o19,5,3 k *2 -7,10,9,29,23,29,25,10 -4,10,28,10 s =9,12,23,12,22,28,10,28 g *1.6 "
                   "-13,14,13.6,25 -19,14,18.4,25"},
    {"ma_definir", "k o6,25 b -8,23,12,21,9,17,14,17,11,12,17,13,15,8,20,9 >20,9,27,4"},
    {"ma_supprimer", "l -8,23,12,21,9,17,14,17,11,12,17,13,15,8,20,9 r *3 -6,6,26,26 -26,6,6,26"},
    {"ma_animer", "n =9,5,9,27,27,16"},
    {"ma_stopper", "r =7,7,25,7,25,25,7,25"},
    {"ma_revenir", "b =16,6,16,26,3,16 =28,6,28,26,15,16"},

    // settings: thickness, dots, point shapes, angle marks, segment marks, line ends, axes
    {"0", "k *1.4 -4,16,28,16"}, {"1", "k *3 -4,16,28,16"}, {"2", "k *5.4 -4,16,28,16"},
    {"3", "k *2.4 -4,16,28,16"}, {"4", "k o4,16,1.6 o10,16,1.6 o16,16,1.6 o22,16,1.6 o28,16,1.6"},
    {"5", "k *2.4 -3,16,9,16 -13,16,19,16 -23,16,29,16"},
    {"6", "k o16,16,2"}, {"7", "k =12,12,20,12,20,20,12,20"}, {"8", "k *2 O16,16,5"}, {"9", "k *2.2 -11,11,21,21 -21,11,11,21"},
    {"10", "k *2.2 -10,16,22,16 -16,10,16,22"},
    {"11", "g *1.8 -29,26,4,26,20,4 k *2 (4,26,12,0,54"}, {"12", "g *1.8 -29,26,4,26,20,4 k *2 (4,26,10,0,54 (4,26,14,0,54"},
    {"13", "g *1.8 -29,26,4,26,20,4 k *1.6 (4,26,9,0,54 (4,26,13,0,54 (4,26,17,0,54"},
    {"14", "g *1.8 -29,26,4,26,20,4 k *2 (4,26,12,0,54 -11,22.4,18.3,18.7"},
    {"15", "g *1.8 -29,26,4,26,20,4 k *2 (4,26,10,0,54 (4,26,14,0,54 -9.3,23.3,20,17.9"},
    {"16", "g *1.8 -29,26,4,26,20,4 k *1.6 (4,26,9,0,54 (4,26,13,0,54 (4,26,17,0,54 -8.5,23.7,22.7,16.5"},
    {"17", "k *2 -4,16,28,16"}, {"18", "k *2 -4,16,28,16 -16,10,16,22"}, {"19", "k *2 -4,16,28,16 -14,10,14,22 -19,10,19,22"},
    {"20", "k *2 -4,16,28,16 -11,10,11,22 -16,10,16,22 -21,10,21,22"},
    {"21", "k *2 -1,22,31,10 r o10,18.6 o22,14.2"}, {"22", "k *2 -6,20,26,12.6 r o10,18.6 o22,14.2"},
    {"23", "k *2 >16,16,29,11 >16,16,3,21 r o12,17.8 o20,14.7"},
    {"24", "k >4,25,29,25 >7,28,7,3 g *1.4 -15,23,15,27 -22,23,22,27 -5,18,9,18 -5,11,9,11"},
    {"25", "k >7,25,29,25 g *1.6 (7,25,8,0,90 (7,25,16,0,90 l -7,25,24,8"},
    {"26", "k >7,25,29,25 g *1.6 (7,25,8,0,90 (7,25,16,0,90 b -7,25,22,17 -7,25,15,10"},
    {"27", "k >7,25,29,25 g *1.6 (7,25,8,0,90 (7,25,16,0,90 r (7,25,12,0,57"},
};
// clang-format on

struct pen {
    char letter;
    unsigned char index;  // in the palette
    double width;
};
constexpr pen pens[] = {{'g', 38, 1.8}, {'b', 30, 2.4}, {'r', 36, 2.4},
                        {'k', 39, 2},   {'l', 37, 1.6}, {'y', 21, 2},
                        {'n', 25, 2},   {'w', 0, 2},    {'s', 4, 2}};

using outline = std::vector<RPoint>;

// The square of the distance from a segment.
double apart(RPoint p, RPoint a, RPoint b) {
    const RPoint d = b - a, e = p - a;
    const double l = scal(d, d), t = l > 0 ? std::clamp(scal(e, d) / l, 0.0, 1.0) : 0;
    const RPoint rest = e - t * d;
    return scal(rest, rest);
}

// One size of one icon: each shape covers part of a pixel; colours mix before the palette is looked
// up.
struct canvas {
    int size;
    double scale = size / 32.0;
    struct rgb {
        double c[3] = {255, 255, 255};
    };
    std::vector<rgb> pixels = std::vector<rgb>(size * size);

    // What lies within reach of the points, in pixels.
    template <class Coverage>
    void cover(const pen& pen, const outline& points, double reach, Coverage coverage) {
        const TMCOLOR color = INDHEXCOLORTOTMCOLOR(pen.index);
        RPoint first = points[0], last = first;
        for (RPoint p : points) {
            first = {std::min(first.x, p.x), std::min(first.y, p.y)};
            last = {std::max(last.x, p.x), std::max(last.y, p.y)};
        }
        auto pixel = [&](double v) { return std::clamp(int(v), 0, size); };
        for (int y = pixel(first.y - reach); y < pixel(last.y + reach + 1); y++)
            for (int x = pixel(first.x - reach); x < pixel(last.x + reach + 1); x++) {
                double a = std::clamp(coverage(RPoint{x + 0.5, y + 0.5}), 0.0, 1.0);
                for (int i = 0; a > 0 && i < 3; i++) {
                    double& c = pixels[y * size + x].c[i];
                    c += a * ((color >> (16 - 8 * i) & 255) - c);
                }
            }
    }

    // Small icons have somewhat bolder strokes.
    double width(double w) const { return std::max(1.0, w * std::max(scale, 0.55)); }
    // Level and upright strokes lie in the middle of their pixels, so that they stay sharp.
    double snapped(double v, double w) const {
        return std::lround(w) % 2 ? std::floor(v) + 0.5 : std::round(v);
    }

    void stroke(const pen& pen, outline points) {
        const double w = width(pen.width);
        for (RPoint& p : points) p = {p.x * scale, p.y * scale};
        for (std::size_t i = 1; i < points.size(); i++) {
            RPoint &a = points[i - 1], &b = points[i];
            if (a.x == b.x) a.x = b.x = snapped(a.x, w);
            if (a.y == b.y) a.y = b.y = snapped(a.y, w);
        }
        cover(pen, points, w / 2 + 1, [&](RPoint p) {
            double d = 1e9;
            for (std::size_t i = 1; i < points.size(); i++)
                d = std::min(d, apart(p, points[i - 1], points[i]));
            return w / 2 - std::sqrt(d) + 0.5;
        });
    }
    void fill(const pen& pen, outline points) {
        for (RPoint& p : points) p = {p.x * scale, p.y * scale};
        cover(pen, points, 1, [&](RPoint p) {
            bool inside = false;
            double d = 1e9;
            for (std::size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
                RPoint a = points[i], b = points[j];
                if ((a.y > p.y) != (b.y > p.y) &&
                    p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                    inside = !inside;
                d = std::min(d, apart(p, a, b));
            }
            return 0.5 + (inside ? std::sqrt(d) : -std::sqrt(d));
        });
    }
    void disc(const pen& pen, double x, double y, double r) {
        const double radius = std::max(1.2, r * std::max(scale, 0.55));
        const RPoint centre{x * scale, y * scale};
        cover(pen, {centre}, radius + 1,
              [&](RPoint p) { return radius - std::hypot(p.x - centre.x, p.y - centre.y) + 0.5; });
    }
};

outline arc(double x, double y, double rx, double ry, double from, double to) {
    outline points;
    for (int i = 0; i <= 24; i++) {
        double angle = (from + (to - from) * i / 24) * std::numbers::pi / 180;
        points.push_back({x + rx * std::cos(angle), y - ry * std::sin(angle)});
    }
    return points;
}

void dashed(canvas& on, const pen& pen, RPoint a, RPoint b) {
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    auto at = [&](double d) {
        return RPoint{a.x + (b.x - a.x) * d / length, a.y + (b.y - a.y) * d / length};
    };
    for (double d = 0; d < length; d += 6) on.stroke(pen, {at(d), at(std::min(d + 3.4, length))});
}

void arrow(canvas& on, const pen& pen, RPoint a, RPoint b) {
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    if (length == 0) return;
    const double ux = (b.x - a.x) / length, uy = (b.y - a.y) / length;
    const RPoint neck{b.x - 6 * ux, b.y - 6 * uy};
    on.stroke(pen, {a, neck});
    on.fill(pen, {b,
                  {neck.x - 3.6 * uy - ux, neck.y + 3.6 * ux - uy},
                  {neck.x + 3.6 * uy - ux, neck.y - 3.6 * ux - uy}});
}

std::vector<double> numbers(std::string_view text) {
    std::vector<double> list;
    for (const char *p = text.data(), *end = p + text.size(); p < end; p++) {
        double v = 0;
        p = std::from_chars(p, end, v).ptr;
        list.push_back(v);
    }
    return list;
}

void draw_word(canvas& on, pen& pen, std::string_view word) {
    if (word.size() == 1) {
        for (const auto& known : pens)
            if (known.letter == word[0]) pen = known;
        return;
    }
    const std::vector<double> n = numbers(word.substr(1));
    outline points;
    for (std::size_t i = 0; i + 1 < n.size(); i += 2) points.push_back({n[i], n[i + 1]});
    switch (word[0]) {
        case '*':
            pen.width = n[0];
            break;
        case '-':
            on.stroke(pen, points);
            break;
        case '~':
            dashed(on, pen, points[0], points[1]);
            break;
        case '>':
            arrow(on, pen, points[0], points[1]);
            break;
        case '=':
            on.fill(pen, points);
            break;
        case 'o':
            on.disc(pen, n[0], n[1], n.size() > 2 ? n[2] : 2.5);
            break;
        case 'O':
            on.stroke(pen, arc(n[0], n[1], n[2], n.size() > 3 ? n[3] : n[2], 0, 360));
            break;
        case '(':
            on.stroke(pen, arc(n[0], n[1], n[2], n[2], n[3], n[4]));
            break;
    }
}

std::vector<TMCOLOR> draw(std::string_view drawing, int size) {
    canvas on{size};
    pen pen = pens[0];
    while (!drawing.empty()) {
        const auto end = std::min(drawing.find(' '), drawing.size());
        draw_word(on, pen, drawing.substr(0, end));
        drawing.remove_prefix(std::min(end + 1, drawing.size()));
    }
    std::vector<TMCOLOR> colors;
    for (const auto& [c] : on.pixels)
        colors.push_back(TMCOLOR(c[0]) << 16 | TMCOLOR(c[1]) << 8 | TMCOLOR(c[2]));
    return colors;
}

unsigned char nearest_index(TMCOLOR color) {
    std::array<int, ExtendedIconColor.size()> distances;
    std::ranges::transform(ExtendedIconColor, distances.begin(),
                           [=](TMCOLOR entry) { return distanceColor(entry, color); });
    return static_cast<unsigned char>(std::ranges::min_element(distances) - distances.begin());
}

void draw_indices(std::string_view drawing, int size, unsigned char* out) {
    static std::map<TMCOLOR, unsigned char> found;  // icons share most of their colours
    for (const TMCOLOR color : draw(drawing, size)) {
        auto [entry, is_new] = found.try_emplace(color);
        if (is_new) entry->second = nearest_index(color);
        *out++ = entry->second;
    }
}

std::map<std::string, tool_icon, std::less<>>& drawn_icons() {
    static std::map<std::string, tool_icon, std::less<>> drawn;
    return drawn;
}

}  // namespace

const tool_icon& icon_named(std::string_view name) {
    auto& drawn = drawn_icons();
    if (auto it = drawn.find(name); it != drawn.end()) return it->second;
    tool_icon& icon = drawn[std::string(name)];
    icon = {};
    for (const icon_text& text : drawings)
        if (name == text.name) {
            draw_indices(text.drawing, 16, icon.data());
            draw_indices(text.drawing, 32, icon.data() + 256);
        }
    return icon;
}

const std::vector<TMCOLOR>& icon_drawn(const tool_icon& icon, int size) {
    static std::map<std::pair<const char*, int>, std::vector<TMCOLOR>> large;
    static const std::vector<TMCOLOR> none;
    for (const icon_text& text : drawings) {
        const auto known = drawn_icons().find(text.name);
        if (known == drawn_icons().end() || known->second != icon) continue;
        auto& picture = large[{text.name, size}];
        if (picture.empty()) picture = draw(text.drawing, size);
        return picture;
    }
    return none;
}

const tool_icon& settings_icon(int place) {
    return icon_named(std::to_string(place));
}

}  // namespace tirva
