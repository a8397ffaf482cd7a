// Gives a variable another value until the end of the block.
#pragma once
#include <type_traits>
#include <utility>

namespace tirva {

template <class T>
struct meanwhile {
    meanwhile(T& variable, std::type_identity_t<T> value)
        : place(variable), former(std::exchange(variable, std::move(value))) {}
    ~meanwhile() { place = std::move(former); }
    meanwhile(const meanwhile&) = delete;

private:
    T& place;
    T former;
};

}  // namespace tirva
