// The bound on the work that loci cause, counted in computations of a simple object. The loci of a
// figure have equal shares: of one for taking the samples of each, of another for all that lies on
// it or crosses it. Ordinary figures need a small part of them.
// Fewer samples may change what the numbers of crossings mean that files hold: the bound stays.
#pragma once
#include <cstddef>
#include <cstdint>

namespace tirva {

// While one lives a locus is worked on. The outermost has a locus's share, or one of several parts
// of it, each one inside it what the one around it grants and has left.
class locus_work {
public:
    explicit locus_work(std::size_t parts = 1);
    ~locus_work();
    locus_work(const locus_work&) = delete;

    void count(std::int64_t work);
    void grant_inner(std::int64_t work);  // to each of those inside, whatever is left
    std::int64_t done() const;            // by this one and those inside
    std::int64_t left() const { return allowed - done(); }
    // Fewer samples were not enough, and twice the share is spent: nothing more is computed.
    bool exhausted() const;
    void need(std::int64_t work);  // not before this is done

    static std::int64_t share();  // of each locus in the current figure

private:
    std::int64_t allowed, began, granted_before, end_before;
};

}  // namespace tirva
