#include "base/memory.h"

#include <cstdlib>

namespace tirva {
namespace {

struct alignas(std::max_align_t) header {
    std::uint32_t size, magic;
};
constexpr std::uint32_t MAGIC = 0x1F67B38E;

header* header_of(const void* block) {
    auto* found = static_cast<header*>(const_cast<void*>(block)) - 1;
    return found->magic == MAGIC ? found : nullptr;
}

}  // namespace

void* GlobalAlloc(unsigned, std::size_t size) {
    if (size > UINT32_MAX - sizeof(header)) return nullptr;
    auto* block = static_cast<header*>(std::calloc(1, sizeof(header) + size));
    if (!block) return nullptr;
    *block = {std::uint32_t(size), MAGIC};
    return block + 1;
}

std::size_t GlobalSize(const void* block) {
    const header* found = header_of(block);
    return found ? found->size : 0;
}

bool free_block(void* block) {
    header* found = header_of(block);
    if (!found) return false;
    found->magic = 0;  // a second call finds no tag as long as the memory isn't used again
    std::free(found);
    return true;
}

}  // namespace tirva
