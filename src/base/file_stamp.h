// By which a file is known again: another program may write into it, or put a new one in its place.
#pragma once
#include <cstdint>

namespace tirva {

struct file_stamp {
    std::int64_t time = 0, size = -1;  // of the last change, in nanoseconds; no size: no file
    std::uint64_t device = 0, inode = 0;
    bool operator==(const file_stamp&) const = default;
};

}  // namespace tirva
