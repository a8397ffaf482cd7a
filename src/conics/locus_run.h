// Running a locus's driving point along its path.
#pragma once
#include "conics/loci.h"
#include "conics/locus_work.h"
#include "figure/object.h"

#include <cmath>
#include <memory>
#include <vector>

namespace tirva {

// What can be told of a locus without running it.
object* traced_by(const object* locus);
bool is_envelope(const object* locus);
// The traced object describes one curve; otherwise the locus is the family of its places.
bool is_curve(const object* locus);

// While one exists the objects between the driving point and the traced object are moved and
// computed. Then all of them are as they were, flags of values included.
class locus_run {
public:
    // What lies on the locus or crosses it has samples, to which it keeps when its work is spent.
    explicit locus_run(object* locus, std::shared_ptr<const locus_samples> samples = nullptr);
    ~locus_run();
    locus_run(const locus_run&) = delete;

    // The driving point can run. It does from step 0 to step last; every whole step is a sample.
    explicit operator bool() const { return last > 0; }
    double last = 0;
    bool closed = false;  // the last step is where the first one is
    bool jumps = false;   // from node to node of a grid: there is nothing between two steps

    // The step of the next sample, each of which takes so many computations of the traced object;
    // beyond the last one at the end. Steps are left out where the work would pass its bound.
    int after(int step, int computations) const;
    locus_work work;

    // Computes the traced object at a step. False when it is undefined there or at infinity.
    bool go(double step);
    // Places of the curve at a step: the traced point, or the points where the traced line, circle
    // or conic touches its envelope, each branch at its own place. Answers which are defined, as
    // bits.
    unsigned places(double step, RPoint out[4]);
    // Where a conic becomes two lines its equation changes its sign, which leads its envelope
    // astray. Crossings are counted with that, and files hold their numbers; all else passes.
    bool passes_lines = false;
    // Within a closed path again, where a step leads over its end.
    double round_the_end(double step) const {
        return closed ? step - last * std::floor(step / last) : step;
    }
    // The place of one branch, if need be on the chord between two samples. False when undefined.
    bool place(unsigned branch, double step, RPoint& out);

    // Intersection sets on the way whose points change their numbers, and these at every whole
    // step.
    std::vector<std::vector<crossing_numbers>> numbers;

private:
    bool move(double step);  // the driving point; false when it is undefined there
    void compute();          // the others
    void find_numbers();
    void keep(int step);
    void restore(int step);

    object* locus;
    int steps = 0;                            // on the path, as the driving point counts them
    std::int64_t computed = 0, prepared = 0;  // how often the traced object was; work before that
    std::int64_t each_step = 0;               // what one takes
    std::shared_ptr<const locus_samples> samples;
    std::vector<object> former;  // none where the samples do
    std::vector<object*> sets;
};

}  // namespace tirva
