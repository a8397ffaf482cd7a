// The bound on the work that loci cause, counted in computations of a simple object. A drawing, hit
// test or recomputation of a whole figure has one budget, in equal shares for its loci and for what
// is built on them. Ordinary figures need a small part of it.
#pragma once
#include <cstdint>

namespace tirva {

// While one lives a locus is worked on. The outermost has a share of the budget, each one inside it
// what the one around it grants.
class locus_work {
public:
    locus_work();
    ~locus_work();
    locus_work(const locus_work&) = delete;

    void count(std::int64_t work);
    void grant_inner(std::int64_t parts);  // each of those inside gets one of so many
    std::int64_t done() const;             // by this one and those inside
    std::int64_t left() const { return allowed - done(); }
    // Fewer samples were not enough, and twice the share is spent: nothing more is computed.
    bool exhausted() const;

private:
    std::int64_t allowed, began;
};

}  // namespace tirva
