#include "conics/locus_work.h"

#include "conics/state.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/state.h"

#include <algorithm>

namespace tirva {

namespace {

// Loci, the points on them and their sets of crossings; counted anew when the figure has changed.
std::int64_t sharers() {
    const tirva_win_info* figure = build.info;
    if (!figure || (loci.counted_in == figure && loci.counted_among == figure->count))
        return loci.sharers;
    loci.counted_in = figure;
    loci.counted_among = figure->count;
    loci.sharers = 0;
    for (const object* obj = figure->first; obj; obj = obj->next)
        if (obj->type->number == TYPE_LOCUS)
            loci.sharers += 1 + std::ranges::count_if(obj->children, [](const object* child) {
                                return child->type->number != TYPE_LOCUS;
                            });
    return loci.sharers;
}

}  // namespace

locus_work::locus_work() : allowed(loci.granted), began(loci.done) {
    if (loci.depth++) return;
    allowed = loci.granted = loci.budget / std::max<std::int64_t>(sharers(), 1);
    loci.stop_at = began + 2 * allowed;
}

locus_work::~locus_work() {
    --loci.depth;
    loci.granted = allowed;
}

void locus_work::count(std::int64_t work) {
    loci.done += work;
}

void locus_work::grant_inner(std::int64_t parts) {
    loci.granted = allowed / parts;
}

std::int64_t locus_work::done() const {
    return loci.done - began;
}

bool locus_work::exhausted() const {
    return loci.done > loci.stop_at;
}

}  // namespace tirva
