// The intersection protocol: asking for the crossings of any two curves, and answering for curves
// whose crossings come in rows.
#pragma once
#include "figure/geometry.h"
#include "figure/state.h"
#include "kinds/line_crossings.h"

#include <cmath>
#include <vector>

namespace tirva {

// A crossing that isn't there keeps its number in the row.
inline valeur no_crossing() {
    return {std::nan(""), std::nan(""), {}, VAL_UNDEFINED};
}
inline bool exists(const valeur& crossing) {
    return !(crossing.infini_inexist_indetermine & VAL_UNDEFINED);
}

// Answers a request for one crossing or several; row(j, found) appends those with side, axis or
// line j of the other object.
template <typename Row>
short answer_from_rows(int rows, valeur* out, std::uint32_t number, inter_info* all, Row row) {
    const bool single = number != INTER_ALL && number != INTER_NEAR && number != INTER_BOTH;
    const std::uint32_t i = single ? number >> 16 : INTER_ROW;
    int j = single ? int(number & 0xFFFF) : 0;
    const int last = single ? j : rows - 1;
    if (single && j >= rows) return INTER_END_OF_ROW;
    if (number == INTER_ALL) ajoute_intersection(all, 0, nullptr);

    short answer = INTER_UNDEFINED;
    const RPoint wanted = at(build.point_pres);
    double nearest = 16;
    std::vector<valeur> found;
    for (; j <= last; ++j) {
        found.clear();
        row(j, found);
        if (i != INTER_ROW) {
            if (i >= found.size()) return INTER_END_OF_ROW;
            if (out) out[0] = found[i];
            return exists(found[i]) ? INTER_FOUND : INTER_UNDEFINED;
        }
        for (std::size_t k = 0; k < found.size(); ++k) {
            const std::uint32_t place = std::uint32_t(k) << 16 | std::uint32_t(j);
            // One with a sense is followed even while it is off the end.
            if (number == INTER_ALL && (exists(found[k]) || found[k].info.entier))
                ajoute_intersection(all, place, &found[k]);
            if (!exists(found[k])) continue;
            if (number == INTER_NEAR) {
                const double distance = norm1(at(found[k]) - wanted);
                if (is_direction(found[k]) || !(distance < nearest)) continue;
                nearest = distance;
                build.point_pres = found[k];
            }
            answer = INTER_FOUND;
        }
        if (number != INTER_ALL && number != INTER_NEAR && out)
            for (std::size_t k : {0, 1}) out[k] = k < found.size() ? found[k] : no_crossing();
    }
    return answer;
}

}  // namespace tirva
