// Arithmetic of points and vectors in the plane.
#pragma once
#include "base/types.h"

#include <cmath>
#include <numbers>

namespace tirva {

// Vectors shorter than this, and determinants below it, count as zero.
inline constexpr double EPSILON = 1e-10;

constexpr RPoint operator+(RPoint a, RPoint b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr RPoint operator-(RPoint a, RPoint b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr RPoint operator-(RPoint a) {
    return {-a.x, -a.y};
}
constexpr RPoint operator*(double k, RPoint a) {
    return {k * a.x, k * a.y};
}
constexpr RPoint operator/(RPoint a, double k) {
    return {a.x / k, a.y / k};
}

constexpr double scal(RPoint a, RPoint b) {
    return a.x * b.x + a.y * b.y;
}
constexpr double det(RPoint a, RPoint b) {
    return a.x * b.y - a.y * b.x;
}
inline double norm(RPoint a) {
    return std::hypot(a.x, a.y);
}
inline double norm1(RPoint a) {
    return std::abs(a.x) + std::abs(a.y);
}
// Clockwise on the screen, as are turns.
inline double angle(RPoint a) {
    return std::atan2(a.y, a.x);
}
constexpr RPoint perpendicular(RPoint a) {
    return {-a.y, a.x};
}
constexpr RPoint turned(RPoint a, double cosine, double sine) {
    return {a.x * cosine - a.y * sine, a.x * sine + a.y * cosine};
}

// The same angle, from 0 to 2 pi.
inline double positive_turn(double a) {
    a = std::fmod(a, 2 * std::numbers::pi);
    return a < 0 ? a + 2 * std::numbers::pi : a;
}

// True for a vector without a direction, undefined ones included.
inline bool is_null(RPoint a) {
    return !(norm1(a) >= EPSILON);
}

}  // namespace tirva
