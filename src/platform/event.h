// Mouse and key events as the kernel's loops take them.
#pragma once
#include "base/types.h"

#include <cstdint>

namespace tirva {

// clang-format off
struct tir_EventRecord {
    unsigned short what = 0, modifiers = 0;          // EV_, MOD_
    std::uint32_t message = 0;                       // character or KEY_
    TMPOINT where{};                                 // window point
};
// clang-format on

}  // namespace tirva
