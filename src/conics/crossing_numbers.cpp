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

std::uint32_t number_of(const numbered_crossing& crossing) {
    return std::uint32_t(crossing.info.rayon);
}

}  // namespace

std::map<std::uint32_t, std::uint32_t> continued(const crossings& before, crossings now,
                                                 double other_sense) {
    struct step {
        double distance;
        std::uint32_t from, to;
    };
    auto distance = [=](const valeur& a, const valeur& b) {
        // Two crossings that met are told apart by their senses.
        return norm1(at(a) - at(b)) + (a.info.entier == b.info.entier ? 0 : other_sense);
    };
    auto can_become = [](const valeur& a, const valeur& b) {
        // One that doesn't exist now waits where it is, unless the curves come along slowly.
        if (!exists(a) && !exists(b) && norm1(at(a) - at(b)) > 100) return false;
        return (number_of(a) ^ number_of(b)) % 0x10000 == 0 &&
               (a.info.entier == CROSSING_COMMON) == (b.info.entier == CROSSING_COMMON);
    };
    partners became;
    std::set<std::uint32_t> taken;
    std::ranges::sort(now, {}, &valeur::h);
    // The nearest ones first; few are left for the wider rounds.
    for (double reach = 50; reach < 1e9 && became.size() < before.size(); reach *= 10) {
        std::vector<step> steps;
        for (const valeur& a : before) {
            if (became.count(number_of(a))) continue;
            auto b = std::ranges::lower_bound(now, a.h - reach, {}, &valeur::h);
            for (; b != now.end() && b->h <= a.h + reach; ++b)
                if (can_become(a, *b) && distance(a, *b) <= reach && !taken.count(number_of(*b)))
                    steps.push_back({distance(a, *b), number_of(a), number_of(*b)});
        }
        std::ranges::sort(steps, {}, &step::distance);
        for (const auto& [distance, from, to] : steps)
            if (!became.count(from) && taken.insert(to).second) became[from] = to;
    }
    return became;
}

valeur with_number(const crossings& all, std::uint32_t number) {
    const auto found = std::find_if(all.begin(), all.end(),
                                    [&](const valeur& v) { return number_of(v) == number; });
    return found == all.end() ? no_crossing() : *found;
}

}  // namespace tirva
