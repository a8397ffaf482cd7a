// Polygons and regular polygons in progress.
#include "base/palette.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "kinds/const_shapes.h"
#include "kinds/points.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"
#include "rendering/pixels.h"
#include "tools/preview_strokes.h"
#include "tools/previews.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string>

namespace tirva {

void fil_poly(TMPOINT* pointer) {
    const dyn_array_object& vertices = build.info->constituents;
    if (vertices.empty()) return fil_default(pointer);
    const object_settings& look = defaults.def_sett[SETT_POLYGON].settings;
    const RPoint first = at(value_of(vertices.front().obj));
    const RPoint last = at(value_of(vertices.back().obj));
    raster.pix_dep = 0;
    set_default(0, shift_down() ? constrained_end(last, pointer, true) : at(*pointer));
    const RPoint to = at(*pointer);
    if (vertices.size() == 1) return draw_segment(first, to, look);
    for (std::size_t i = 1; i < vertices.size(); ++i)
        draw_segment(at(value_of(vertices[i - 1].obj)), at(value_of(vertices[i].obj)), look);
    draw_segment(last, to, look, base_dotted_style[1]);
    draw_segment(first, to, look, dotted_for_hide);
}

namespace {

constexpr short MOST_SIDES = 30, MOST_SIDES_AT_FIRST = 12;

struct regular_polygon {
    short sides = 0, turns = 0;  // sides; turns round the centre, more than one for a star
    double step() const { return 2 * std::numbers::pi * turns / sides; }  // between two vertices
};

// Every star, by the angle between two vertices.
const std::vector<regular_polygon>& form_table() {
    static const auto stars = [] {
        std::vector<regular_polygon> all;
        for (short n = 3; n <= MOST_SIDES; ++n)
            for (short k = 2; 2 * k < n; ++k)
                if (std::gcd(n, k) == 1) all.push_back({n, k});
        std::sort(all.begin(), all.end(),
                  [](const auto& a, const auto& b) { return a.step() < b.step(); });
        return all;
    }();
    return stars;
}

// The pointer lies in the half-turn after the first vertex, clockwise on the screen.
bool is_ahead(RPoint vertex, RPoint pointer) {
    const double a = angle(vertex), p = angle(pointer);
    return a >= 0 ? p > a || p < a - std::numbers::pi : p >= a && p <= a + std::numbers::pi;
}

// The polygon whose vertices follow each other at the angle nearest to the pointer's, both seen
// from the centre: a convex one ahead of the first vertex, a star behind it.
regular_polygon n_gon(RPoint vertex, RPoint pointer) {
    const bool seen = norm(vertex) > 0 && norm(pointer) > 0;
    const double wanted =
        seen ? std::abs(std::atan2(det(vertex, pointer), scal(vertex, pointer))) : std::numbers::pi;
    auto distance = [&](regular_polygon p) { return std::abs(p.step() - wanted); };
    if (previews.maxn_local == MOST_SIDES && !is_ahead(vertex, pointer)) {
        regular_polygon nearest = form_table().front();
        for (regular_polygon star : form_table())
            if (distance(star) <= distance(nearest)) nearest = star;
        return nearest;
    }
    regular_polygon nearest{3, 1};
    for (short n = 4; n <= previews.maxn_local; ++n)
        if (distance({n, 1}) < distance(nearest)) nearest = {n, 1};
    return nearest;
}

// Its sides and turns, below the centre.
void show_symbol(RPoint centre, regular_polygon shape) {
    DisplayDevice* layer = layers.movingdisplaydevice;
    if (!layer) return;
    std::string text = " {" + std::to_string(shape.sides);
    if (shape.turns > 1) text += "/" + std::to_string(shape.turns);
    text += "}";
    SelectFontDD(layer, defaults.cursor_font);
    DrawStringTMColorDD(layer, to_pixel(centre.x - StringWidthDD(layer, text) / 2),
                        to_pixel(centre.y + 5) + layer->fi.ascent, text, NOIR);
}

}  // namespace

void fil_polyreg(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    if (!chosen(0)) {
        previews.maxn_local = MOST_SIDES_AT_FIRST;
        return;
    }
    constexpr dot dotted{1, 3};
    const RPoint centre = at(value_of(chosen(0)));
    const object_settings& look = defaults.def_sett[SETT_POLYGON].settings;
    raster.pix_dep = 0;
    if (!chosen(1)) {
        const double radius = norm(at(*pointer) - centre);
        set_default(1, at(*pointer), radius);
        return draw_circle(centre, radius, look, dotted);
    }

    const RPoint vertex = at(value_of(chosen(1)));
    const regular_polygon shape = n_gon(vertex - centre, at(*pointer) - centre);
    const int n = shape.sides;
    set_default(2, {double(n), double(shape.turns)});
    std::array<valeur, MOST_SIDES + 2> cells;
    cells[n] = {vertex.x, vertex.y, {shape.step()}};
    cells[n + 1] = {centre.x, centre.y, {norm(vertex - centre)}};
    calcul_poly(n, cells.data());

    // The first vertex comes last. One of its sides is drawn as it will be, with the other end
    // marked: the next vertex, or the one before for a star.
    const bool star = shape.turns > 1;
    const int plain = star ? n - 2 : n - 1, marked = star ? n - 2 : 0;
    for (int i = 0; i < n; ++i)
        draw_segment(at(cells[i]), at(cells[(i + 1) % n]), look,
                     i == plain ? look.dot_style : dotted);
    draw_point(at(cells[marked]), MARK_SQUARE);
    if (n < MOST_SIDES_AT_FIRST || dist_pt(cells[marked], *pointer))
        previews.maxn_local = MOST_SIDES;
    show_symbol(centre, shape);
}

}  // namespace tirva
