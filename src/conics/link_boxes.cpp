#include "conics/link_boxes.h"

#include "base/vectors.h"

#include <cmath>

namespace tirva {

link_boxes::link_boxes(const locus_samples& samples) {
    const locus_point* from = nullptr;
    for (const locus_point& p : samples.points) {
        const bool stands = from && norm1(at(p) - at(*from)) < STANDING;
        if (stands && p.linked) continue;
        if (from && !stands) links.push_back({from, &p});
        from = p.linked ? &p : nullptr;
    }
    for (std::size_t i = 0; i < links.size(); ++i) {
        const box own(links[i]);
        if (i % TURN == 0) boxes.push_back(own);
        box& all = boxes.back();
        all.left = std::min(all.left, own.left);
        all.top = std::min(all.top, own.top);
        all.right = std::max(all.right, own.right);
        all.bottom = std::max(all.bottom, own.bottom);
    }
}

std::int64_t link_boxes::pairs_near(const link_boxes& other) const {
    std::int64_t pairs = 0;
    for (const box& a : boxes)
        pairs += TURN * TURN *
                 std::ranges::count_if(other.boxes, [&](const box& b) { return a.meets(b); });
    return pairs;
}

link_boxes::foot link_boxes::level_with(RPoint p) const {
    foot best;
    for (std::size_t b = 0; b < boxes.size(); ++b) {
        if (boxes[b].left > p.x || boxes[b].right < p.x) continue;
        for (std::size_t i = b * TURN; i < std::min((b + 1) * TURN, links.size()); ++i) {
            const RPoint a = at(*links[i].from), chord = at(*links[i].to) - a;
            const double t = (p.x - a.x) / chord.x, below = a.y + t * chord.y - p.y;
            if (t >= 0 && t <= 1 && std::abs(below) < std::abs(best.below)) best = {i, below};
        }
    }
    return best;
}

}  // namespace tirva
