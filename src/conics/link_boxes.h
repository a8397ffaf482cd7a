// The links of a sampled locus by turns of sixteen, with their boxes: most need not be looked at.
#pragma once
#include "conics/loci.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace tirva {

class link_boxes {
public:
    struct link {
        const locus_point *from, *to;
    };
    explicit link_boxes(const locus_samples& samples);  // those that stand still are left out

    std::size_t size() const { return links.size(); }
    const link& operator[](std::size_t i) const { return links[i]; }

    // How many pairs of links the next function would look at.
    std::int64_t pairs_near(const link_boxes& other) const;
    // Calls action(i, k) for the links i of this and k of the other locus whose boxes meet.
    template <typename Action>
    void for_each_near(const link_boxes& other, Action action) const {
        for (std::size_t a = 0; a < boxes.size(); ++a)
            for (std::size_t b = 0; b < other.boxes.size(); ++b) {
                if (!boxes[a].meets(other.boxes[b])) continue;
                for (std::size_t i = a * TURN; i < std::min((a + 1) * TURN, links.size()); ++i) {
                    const box own(links[i]);
                    if (!own.meets(other.boxes[b])) continue;
                    const std::size_t end = std::min((b + 1) * TURN, other.links.size());
                    for (std::size_t k = b * TURN; k < end; ++k)
                        if (own.meets(box(other.links[k]))) action(i, k);
                }
            }
    }

    // The link that passes closest above or below a place, and how far below; infinity for none.
    struct foot {
        std::size_t link = 0;
        double below = std::numeric_limits<double>::infinity();
    };
    foot level_with(RPoint p) const;

private:
    static constexpr std::size_t TURN = 16;
    struct box {
        double left, top, right, bottom;
        explicit box(const link& l)
            : left(std::min(l.from->h, l.to->h)),
              top(std::min(l.from->v, l.to->v)),
              right(std::max(l.from->h, l.to->h)),
              bottom(std::max(l.from->v, l.to->v)) {}
        bool meets(const box& o) const {
            return left <= o.right && right >= o.left && top <= o.bottom && bottom >= o.top;
        }
    };
    std::vector<link> links;
    std::vector<box> boxes;
};

}  // namespace tirva
