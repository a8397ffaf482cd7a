// Lists of any kind.
#pragma once
#include <algorithm>
#include <iterator>

namespace tirva {

template <typename List, typename Value>
bool contains(const List& list, const Value& value) {
    return std::find(std::begin(list), std::end(list), value) != std::end(list);
}

}  // namespace tirva
