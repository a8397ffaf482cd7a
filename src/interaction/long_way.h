// What follows a movement must not depend on how fast the hand is.
#pragma once
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <functional>
#include <utility>
#include <vector>

namespace tirva {

// A crossing with a locus goes on as the nearest one, which is the right one while the curves move
// a little. Made before a step of a drag, it knows whether one of them moves.
class long_way {
public:
    long_way();
    // Computes the figure where the step has brought it. On a long way it does so at places in
    // between first, as far as that takes little time.
    void compute(const std::function<void()>& compute_figure) const;

private:
    std::vector<std::pair<object*, std::vector<valeur>>> before;
};

}  // namespace tirva
