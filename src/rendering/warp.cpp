#include "rendering/warp.h"

#include "base/numbers.h"
#include "base/vectors.h"
#include "rendering/raster_state.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>

namespace tirva {

namespace {

RPoint place(TMPOINT corner) {
    return {double(corner.x), double(corner.y)};
}

// P(u, v) = p + u b + v c + u v a, with u and v from 0 to 1.
struct bilinear_map {
    RPoint p, a, b, c;

    explicit bilinear_map(const std::array<TMPOINT, 4>& corners) {
        auto at = [&](int i) { return place(corners[i]); };
        p = at(0);
        b = at(1) - p;
        c = at(3) - p;
        a = at(2) - at(1) - c;
    }

    // The smallest v whose u fits, where the patch covers a place twice.
    std::optional<RPoint> inverse(RPoint pixel) const {
        auto q = pixel - p;
        double A = det(a, c), B = det(b, c) - det(a, q), C = -det(b, q);
        double D = B * B - 4 * A * C;
        double first, second;
        if (std::abs(A) < EPSILON) {
            if (B == 0) return {};
            first = second = -C / B;
        } else {
            if (D < 0) return {};
            first = (-B - std::sqrt(D)) / (2 * A);
            second = (-B + std::sqrt(D)) / (2 * A);
        }
        for (double v : {std::min(first, second), std::max(first, second)}) {
            if (!(v >= 0 && v <= 1)) continue;
            auto along = b + v * a, rest = q - v * c;
            double u = along.x != 0 ? rest.x / along.x : rest.y / along.y;
            if (u >= 0 && u <= 1) return RPoint(u, v);
        }
        return {};
    }
};

using matrix = std::array<std::array<double, 3>, 3>;

// All zeros when there is no inverse.
matrix inv_matrix(const matrix& m) {
    auto cofactor = [&](int row, int column) {
        const int r1 = (row + 1) % 3, r2 = (row + 2) % 3, c1 = (column + 1) % 3,
                  c2 = (column + 2) % 3;
        return m[r1][c1] * m[r2][c2] - m[r1][c2] * m[r2][c1];
    };
    const double determinant =
        m[0][0] * cofactor(0, 0) + m[0][1] * cofactor(0, 1) + m[0][2] * cofactor(0, 2);
    matrix inverse{};
    for (int row = 0; row < 3 && determinant != 0; ++row)
        for (int column = 0; column < 3; ++column)
            inverse[row][column] = cofactor(column, row) / determinant;
    return inverse;
}

// The projective map from a convex quadrilateral onto the unit square.
matrix get_transfo(const std::array<TMPOINT, 4>& corners) {
    const RPoint p0 = place(corners[0]), p1 = place(corners[1]), p2 = place(corners[2]),
                 p3 = place(corners[3]);
    // How far it is from a parallelogram tells how much things shrink along each side.
    const RPoint skew = p0 - p1 + p2 - p3;
    const double area = det(p1 - p2, p3 - p2);
    const double g = det(skew, p3 - p2) / area, h = det(p1 - p2, skew) / area;
    const RPoint u = p1 - p0 + g * p1, v = p3 - p0 + h * p3;
    return inv_matrix({{{u.x, v.x, p0.x}, {u.y, v.y, p0.y}, {g, h, 1}}});
}

struct projective_map {
    matrix to_square;

    // Of the middle of the pixel.
    std::optional<RPoint> inverse(RPoint pixel) const {
        auto row = [&](int i) {
            return to_square[i][0] * (pixel.x + 0.5) + to_square[i][1] * (pixel.y + 0.5) +
                   to_square[i][2];
        };
        const RPoint at = RPoint{row(0), row(1)} / row(2);
        if (at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1) return at;
        return {};
    }
};

bool is_identical_pts(const std::array<TMPOINT, 4>& corners) {
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < i; ++j)
            if (corners[i].x == corners[j].x && corners[i].y == corners[j].y) return true;
    return false;
}

// Columns that a row of the device can show something in: the patch stays within the convex hull.
struct span {
    double from = std::numeric_limits<double>::infinity(), to = -from;
};
span span_of_row(const std::array<TMPOINT, 4>& corners, int y) {
    span found;
    for (auto& a : corners)
        for (auto& b : corners) {
            if (a.y > y || b.y < y) continue;
            double x = a.y == b.y ? a.x : a.x + double(y - a.y) * (b.x - a.x) / (b.y - a.y);
            found.from = std::min(found.from, x);
            found.to = std::max(found.to, x);
        }
    return found;
}

// (1 - cos(pi t)) / 2 for t from 0 to 1 in steps of 1/512: exact enough for a byte of colour, and
// computing it takes longer than all else about a pixel.
const auto cosine_weights = [] {
    std::array<double, 513> weights;
    for (int i = 0; i <= 512; ++i) weights[i] = (1 - std::cos(std::numbers::pi * i / 512)) / 2;
    return weights;
}();

struct sampler {
    const pixel_rows& source;

    const unsigned char* pixel(int x, int y) const {
        return &source.pixels[(std::size_t(y) * source.width + x) * 4];
    }
    // 0 for white and beyond the image.
    double coverage(int x, int y) const {
        if (x < 0 || x >= source.width || y < 0 || y >= source.height) return 0;
        auto* p = pixel(x, y);
        return p[0] != 255 || p[1] != 255 || p[2] != 255;
    }

    void nearest(RPoint at, unsigned char* out) const {
        int x = int(at.x), y = int(at.y);
        if (coverage(x, y) == 0) return;
        std::copy_n(pixel(x, y), 3, out);
        out[3] = 255;
    }

    void smooth(RPoint at, unsigned char* out) const {
        int x = int(at.x), y = int(at.y);
        double wx = cosine_weights[int(512 * (at.x - x) + 0.5)],
               wy = cosine_weights[int(512 * (at.y - y) + 0.5)];
        auto mix = [&](double p00, double p10, double p01, double p11) {
            return ((1 - wx) * p00 + wx * p10) * (1 - wy) + ((1 - wx) * p01 + wx * p11) * wy;
        };
        int x0 = std::min(x, source.width - 1), x1 = std::min(x + 1, source.width - 1);
        int y0 = std::min(y, source.height - 1), y1 = std::min(y + 1, source.height - 1);
        auto *p00 = pixel(x0, y0), *p10 = pixel(x1, y0), *p01 = pixel(x0, y1), *p11 = pixel(x1, y1);
        for (int i = 0; i < 3; ++i)
            out[i] = static_cast<unsigned char>(mix(p00[i], p10[i], p01[i], p11[i]));
        out[3] = static_cast<unsigned char>(255 * mix(coverage(x, y), coverage(x + 1, y),
                                                      coverage(x, y + 1), coverage(x + 1, y + 1)));
    }
};

template <class Map>
pixel_rows resample(const pixel_rows& source, const Map& map, const std::array<TMPOINT, 4>& corners,
                    const TMRECT& box, bool smooth) {
    int width = box.right - box.left, height = box.bottom - box.top;
    pixel_rows out{width, height, std::vector<unsigned char>(std::size_t(width) * height * 4)};
    sampler samples{source};
    for (int y = box.top; y < box.bottom; ++y) {
        auto [from, to] = span_of_row(corners, y);
        int first = std::max(to_pixel(from) - 1, box.left),
            last = std::min(to_pixel(to) + 2, box.right);
        auto* row = &out.pixels[std::size_t(box.bottom - 1 - y) * width * 4];
        for (int x = first; x < last; ++x) {
            auto found = map.inverse({double(x), double(y)});
            if (!found) continue;
            RPoint at{found->x * source.width, found->y * source.height};
            auto* pixel = row + 4 * (x - box.left);
            smooth ? samples.smooth(at, pixel) : samples.nearest(at, pixel);
        }
    }
    return out;
}

}  // namespace

pixel_rows warp(const pixel_rows& source, const std::array<TMPOINT, 4>& corners, const TMRECT& box,
                bool smooth) {
    if (smooth || !raster.doProjectif)
        return resample(source, bilinear_map(corners), corners, box, smooth);
    const projective_map map{is_convex(corners) ? get_transfo(corners) : matrix{}};
    return resample(source, map, corners, box, false);
}

bool is_convex(const std::array<TMPOINT, 4>& corners) {
    if (is_identical_pts(corners)) return false;
    int turns = 0;
    for (int i = 0; i < 4; ++i) {
        const RPoint corner = place(corners[(i + 1) % 4]);
        const double turn = det(corner - place(corners[i]), place(corners[(i + 2) % 4]) - corner);
        turns += (turn > 0) - (turn < 0);
    }
    return std::abs(turns) == 4;
}

}  // namespace tirva
