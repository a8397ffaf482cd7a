#include "conics/crossing_numbers.h"

#include "base/lists.h"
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

// Those with the same side, axis or line of the first curve.
crossings row_of(const crossings& all, std::uint32_t number) {
    crossings row;
    for (const valeur& v : all)
        if ((number_of(v) ^ number) % 0x10000 == 0) row.push_back(v);
    return row;
}

double distance(const numbered_crossing& a, const numbered_crossing& b) {
    constexpr double far = 1e6, turned = 50;
    if (is_direction(a) != is_direction(b)) return far;
    // The senses tell apart two crossings that met. They only change when a whole curve turns over.
    return norm1(at(a) - at(b)) + (a.info.entier == b.info.entier ? 0 : turned);
}

// Each crossing goes on as the nearest one.
void pair_up(const crossings& before, const crossings& now, partners& became, partners& was) {
    struct step {
        double distance;
        std::uint32_t from, to;
    };
    std::vector<step> steps;
    for (const valeur& a : before)
        for (const valeur& b : now)
            if ((a.info.entier == CROSSING_COMMON) == (b.info.entier == CROSSING_COMMON))
                steps.push_back({distance(a, b), number_of(a), number_of(b)});
    std::sort(steps.begin(), steps.end(),
              [](const step& a, const step& b) { return a.distance < b.distance; });
    for (const auto& [distance, from, to] : steps)
        if (!became.count(from) && !was.count(to)) became[from] = to, was[to] = from;
}

// The numbers in a row without a partner: first those of crossings, then as many others as asked.
std::vector<std::uint32_t> left_over(const crossings& row, const partners& paired,
                                     std::uint32_t others, std::uint32_t j) {
    std::vector<std::uint32_t> left, used;
    for (const valeur& v : row) {
        used.push_back(number_of(v));
        if (!paired.count(number_of(v))) left.push_back(number_of(v));
    }
    std::sort(left.begin(), left.end());
    for (std::uint32_t number = j; others > 0; number += 0x10000)
        if (!contains(used, number)) left.push_back(number), --others;
    return left;
}

}  // namespace

std::uint32_t following(const crossings& before, const crossings& now, std::uint32_t number) {
    constexpr std::size_t most = 30;  // more wouldn't be told apart
    const crossings old_row = row_of(before, number), row = row_of(now, number);
    const std::uint32_t i = number >> 16, j = number % 0x10000;
    if (old_row.empty() || std::max(old_row.size(), row.size()) > most || i > 2 * most)
        return number;
    partners became, was;
    pair_up(old_row, row, became, was);
    if (const auto found = became.find(number); found != became.end()) return found->second;
    const auto from = left_over(old_row, became, i + 1, j),
               to = left_over(row, was, i + 1 + std::uint32_t(most), j);
    return to[std::size_t(std::find(from.begin(), from.end(), number) - from.begin())];
}

std::map<std::uint32_t, std::uint32_t> continued(const crossings& before, crossings now) {
    struct step {
        double distance;
        std::uint32_t from, to;
    };
    auto distance = [](const valeur& a, const valeur& b) {
        // Two crossings that met are told apart by their senses.
        return norm1(at(a) - at(b)) + (a.info.entier == b.info.entier ? 0 : 5000);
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
