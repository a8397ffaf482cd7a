// Whatever takes window messages: figure views, panels, controls, the application.
#pragma once
#include "platform/fwd.h"

#include <cstdint>
#include <memory>

namespace tirva {

// clang-format off
// A reference that reads null once its target is gone. Posted messages and timers hold these.
using weak_target = std::weak_ptr<MessageTarget*>;

struct MessageTarget {
    MessageTarget() : alive(std::make_shared<MessageTarget*>(this)) {}
    MessageTarget(const MessageTarget&) = delete;
    virtual ~MessageTarget() = default;

    // Parameters may carry pointers.
    virtual std::intptr_t sendMessage(unsigned /*message*/, std::intptr_t /*wparam*/, std::intptr_t /*lparam*/) { return 0; }

    weak_target weak() const { return alive; }

private:
    std::shared_ptr<MessageTarget*> alive;
};
// clang-format on

}  // namespace tirva
