#include "rendering/warp.h"

#include "base/numbers.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>

namespace tirva {

namespace {

// P(u, v) = p + u b + v c + u v a, with u and v from 0 to 1.
struct bilinear_map {
    RPoint p, a, b, c;

    explicit bilinear_map(const std::array<TMPOINT, 4>& corners) {
        auto at = [&](int i) { return RPoint(corners[i].x, corners[i].y); };
        p = at(0);
        b = at(1) - p;
        c = at(3) - p;
        a = at(2) - at(1) - c;
    }

    // The smallest v whose u fits, where the patch covers a place twice.
    std::optional<RPoint> inverse(RPoint place) const {
        auto q = place - p;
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

}  // namespace

pixel_rows warp(const pixel_rows& source, const std::array<TMPOINT, 4>& corners, const TMRECT& box,
                bool smooth) {
    int width = box.right - box.left, height = box.bottom - box.top;
    pixel_rows out{width, height, std::vector<unsigned char>(std::size_t(width) * height * 4)};
    bilinear_map map(corners);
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

}  // namespace tirva
