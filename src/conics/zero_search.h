// Narrowing a stretch of steps, at whose ends a value has different signs, down to where it is 0.
#pragma once

namespace tirva {

struct zero_search {
    double from, to;       // steps
    double before, after;  // the values there
    int side = 0;          // of the end that was replaced last

    double guess() const { return (from * after - to * before) / (after - before); }
    bool holds(double step) const { return step > from && step < to; }
    void narrow(double step, double value) {
        // An end that stays twice counts half, or it would stay for long.
        if ((value < 0) == (before < 0)) {
            from = step, before = value;
            if (side == 1) after /= 2;
            side = 1;
        } else {
            to = step, after = value;
            if (side == -1) before /= 2;
            side = -1;
        }
    }
};

}  // namespace tirva
