#include "conics/locus_work.h"

#include "conics/state.h"
#include "figure/state.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace tirva {

// It changes rarely while a figure grows, and not at all while there are few.
std::int64_t locus_work::share() {
    constexpr std::uint32_t few = 16;
    const std::uint32_t all = build.info ? build.info->loci : 0;
    return loci.budget / (all > few ? 2 * std::bit_ceil(all) : few);
}

locus_work::locus_work(std::size_t parts)
    : allowed(loci.depth ? std::min(loci.granted, loci.end - loci.done)
                         : share() / std::int64_t(parts)),
      began(loci.done),
      granted_before(loci.granted),
      end_before(loci.end) {
    if (loci.depth++ == 0) loci.stop_at = began + 2 * share();
    loci.granted = allowed;
    loci.end = began + allowed;
}

locus_work::~locus_work() {
    --loci.depth;
    loci.granted = granted_before;
    loci.end = end_before;
}

void locus_work::count(std::int64_t work) {
    loci.done += work;
}

void locus_work::grant_inner(std::int64_t work) {
    loci.granted = work;
    loci.end = std::numeric_limits<std::int64_t>::max();
}

std::int64_t locus_work::done() const {
    return loci.done - began;
}

void locus_work::need(std::int64_t work) {
    loci.stop_at = std::max(loci.stop_at, loci.done + work);
}

bool locus_work::exhausted() const {
    return loci.done > loci.stop_at;
}

}  // namespace tirva
