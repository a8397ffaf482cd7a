#include "conics/crossing_numbers.h"

#include "base/vectors.h"
#include "figure/geometry.h"
#include "kinds/rows.h"

#include <algorithm>
#include <set>

namespace tirva {

namespace {

using crossings = std::vector<numbered_crossing>;
using partners = std::map<std::uint32_t, std::uint32_t>;

// Pixels. Free to tune: files hold the numbers that come out.
constexpr double FIRST_REACH = 50, LAST_REACH = 1e9;
constexpr double SLOWLY = 100;

double horizontal(const numbered_crossing& crossing) {
    return crossing.place.h;
}

}  // namespace

numbered_crossing::numbered_crossing(const valeur& found, std::uint32_t number)
    : place{found.h, found.v, {}, found.infini_inexist_indetermine},
      number(number),
      sense(found.info.entier) {}

numbered_crossing::numbered_crossing(const valeur& remembered)
    : numbered_crossing(remembered, std::uint32_t(remembered.info.rayon)) {}

numbered_crossing::operator valeur() const {
    return {place.h, place.v, {double(number), sense}, place.infini_inexist_indetermine};
}

std::map<std::uint32_t, std::uint32_t> continued(const crossings& before, crossings now,
                                                 double other_sense) {
    struct step {
        double distance;
        std::uint32_t from, to;
    };
    auto apart = [](const numbered_crossing& a, const numbered_crossing& b) {
        return norm1(at(a.place) - at(b.place));
    };
    auto distance = [=](const numbered_crossing& a, const numbered_crossing& b) {
        // Two crossings that met are told apart by their senses.
        return apart(a, b) + (a.sense == b.sense ? 0 : other_sense);
    };
    auto can_become = [=](const numbered_crossing& a, const numbered_crossing& b) {
        // One that doesn't exist now waits where it is, unless the curves come along slowly.
        if (!exists(a.place) && !exists(b.place) && apart(a, b) > SLOWLY) return false;
        return (a.number ^ b.number) % 0x10000 == 0 &&
               (a.sense == CROSSING_COMMON) == (b.sense == CROSSING_COMMON);
    };
    partners became;
    std::set<std::uint32_t> taken;
    std::ranges::sort(now, {}, horizontal);
    // The nearest ones first; few are left for the wider rounds.
    for (double reach = FIRST_REACH; reach < LAST_REACH && became.size() < before.size();
         reach *= 10) {
        std::vector<step> steps;
        for (const numbered_crossing& a : before) {
            if (became.count(a.number)) continue;
            auto b = std::ranges::lower_bound(now, a.place.h - reach, {}, horizontal);
            for (; b != now.end() && b->place.h <= a.place.h + reach; ++b)
                if (can_become(a, *b) && distance(a, *b) <= reach && !taken.count(b->number))
                    steps.push_back({distance(a, *b), a.number, b->number});
        }
        std::ranges::sort(steps, {}, &step::distance);
        for (const auto& [distance, from, to] : steps)
            if (!became.count(from) && taken.insert(to).second) became[from] = to;
    }
    return became;
}

std::size_t pairs_to_compare(const crossings& before, crossings now) {
    std::ranges::sort(now, {}, horizontal);
    std::ptrdiff_t pairs = 0;
    for (const numbered_crossing& a : before)
        pairs += std::ranges::upper_bound(now, a.place.h + FIRST_REACH, {}, horizontal) -
                 std::ranges::lower_bound(now, a.place.h - FIRST_REACH, {}, horizontal);
    return std::size_t(pairs);
}

numbered_crossing with_number(const crossings& all, std::uint32_t number) {
    const auto found = std::ranges::find(all, number, &numbered_crossing::number);
    return found == all.end() ? numbered_crossing(no_crossing()) : *found;
}

}  // namespace tirva
