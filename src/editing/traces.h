// The ground a figure stands on, and the traces that moving objects leave on it.
// Traces are drawn on a picture of the ground, so that they look as their objects do.
#pragma once
#include "base/palette.h"
#include "figure/device.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace tirva {

// What a figure stands on.
struct figure_ground {
    TMCOLOR color = BLANC;
    std::shared_ptr<TMUniversalBitmap> image{};  // centred on the origin
    double scale = 1;                            // of the image
    bool operator==(const figure_ground&) const = default;
};
struct TracesDevice : DisplayDevice {  // the ground, and what marked objects left on it
    figure_ground ground;
    std::shared_ptr<TMUniversalBitmap> bare;  // the ground alone
};

void fill_background(DisplayDevice* device);    // with the traces; a layer of the view
void draw_clean_ground(DisplayDevice* device);  // the same on a device of any size and scale

// As large as the static layer.
void InitTracedObjectOffscreen(tirva_win_info* figure);  // unless there is one
void initTraceBitamapDisplay(TracesDevice* traces);  // the layer has another size; keeps the traces
void FreeTracedObjectOffscreen(tirva_win_info* figure);

// Made before a change: afterwards what looks otherwise leaves its trace in the static layer and in
// the figure's traces. What stands still leaves none.
class before_a_trace {
public:
    before_a_trace();
    void draw_marked_object() const;

private:
    std::vector<std::pair<object*, std::uint64_t>> marked;  // and how they looked
};

}  // namespace tirva
