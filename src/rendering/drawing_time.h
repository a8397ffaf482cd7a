// The time that a drawing may take. Figures come from anywhere, and may ask for far more than
// anyone would wait for.
#pragma once
#include <cstdint>

namespace tirva {

// While one lives all that is drawn shares its time; one inside another gives no more. The user is
// told when that was too little. Nothing that is computed may depend on it.
class drawing_time {
public:
    enum : std::uint32_t { ON_SCREEN = 2000, ON_PAPER = 30000 };  // milliseconds of work

    explicit drawing_time(std::uint32_t most = ON_SCREEN);
    ~drawing_time();
    drawing_time(const drawing_time&) = delete;

    // Asked before each object and each member of a family: nothing more is drawn.
    static bool is_up();
    static bool was_up();  // something is missing in what was drawn so far
};

}  // namespace tirva
