// Numbers that stay with the crossings of loci while the figure moves. For those of other curves
// see moving_curves.h.
#pragma once
#include "figure/valeur.h"

#include <cstdint>
#include <map>
#include <vector>

namespace tirva {

// Which way a curve crosses the other one. Where two crossings meet they differ; common: stands
// apart from the others, at a point that lies on both curves anyway.
enum { CROSSING_FALLS = 1, CROSSING_RISES, CROSSING_COMMON };

struct numbered_crossing {
    valeur place;  // or where it vanished, marked as undefined
    std::uint32_t number;
    int sense;  // CROSSING_

    numbered_crossing(const valeur& found, std::uint32_t number);  // found: as cross answers it

    // An intersection set remembers the crossings of a locus in its values: the number in
    // info.rayon, the sense in info.entier.
    explicit numbered_crossing(const valeur& remembered);
    explicit operator valeur() const;
};

// Crossings of a locus are counted along it, and far ones come and go when the figure moves. Each
// goes on as the nearest one now; one in the other sense counts as so many pixels farther away.
// Answers what the numbers have become.
std::map<std::uint32_t, std::uint32_t> continued(const std::vector<numbered_crossing>& before,
                                                 std::vector<numbered_crossing> now,
                                                 double other_sense = 5000);

// How many of them that takes to compare.
std::size_t pairs_to_compare(const std::vector<numbered_crossing>& before,
                             std::vector<numbered_crossing> now);

// The crossing with this number, or one that doesn't exist.
numbered_crossing with_number(const std::vector<numbered_crossing>& crossings,
                              std::uint32_t number);

}  // namespace tirva
