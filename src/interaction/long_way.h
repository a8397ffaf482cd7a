// What follows a movement must not depend on how fast the hand is.
#pragma once
#include "figure/dependence.h"

#include <functional>
#include <optional>
#include <vector>

namespace tirva {

// Whenever other objects begin to move.
void look_for_marks_on_curves();

// What computing leaves in an object.
struct computed {
    object* obj;
    std::vector<valeur> values;
    point_param param;
    tirva::math_info math_info;
    std::vector<inter_point> inter_points;
};

// A crossing with a locus goes on as the nearest one, which is the right one while the curves move
// a little. An angle mark goes the way of its arms, which is a curve when an arm ends in a point
// that is bound to one. Made before a step of a drag, this knows whether such a thing moves.
class long_way {
public:
    long_way();
    // Computes the figure where the step has brought it. On a long way it does so at places in
    // between, too, as far as that takes little time. A typed value may turn an arm by more than
    // half a turn, so that the sides of a mark don't tell how far it went.
    void compute(const std::function<void()>& compute_figure, bool typed = false) const;

private:
    bool crossings = false;  // with a locus
    std::vector<computed> before;
};

// A value that is typed takes all that depends on it there at once. Angle marks go the way of a
// drag all the same. Made before the object changes.
class typed_way {
public:
    explicit typed_way(object* obj);  // a number, or the point of a coordinate
    void compute() const;

private:
    void mark_moving() const;
    object* typed;
    object_set moving;
    std::optional<long_way> way;
};

}  // namespace tirva
