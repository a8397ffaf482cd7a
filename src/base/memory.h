// Tagged blocks, for interfaces that hand raw memory across, and byte order of file fields.
// A block knows its size; a pointer without the tag is left alone. Only tests ask for blocks today,
// as no interface hands memory across; they are kept for the first that does.
#pragma once
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>

namespace tirva {

// A zeroed block; null when memory is short. The flags are ignored.
[[nodiscard]] void* GlobalAlloc(unsigned flags, std::size_t size);
std::size_t GlobalSize(const void* block);  // 0 for an untagged one
bool free_block(void* block);               // false: untagged, nothing freed

// Frees the block and clears the caller's pointer, unless the block has no tag.
template <typename T>
void free_special(T*& block) {
    if (block && free_block(block)) block = nullptr;
}

// Makes sure that a block holds count elements; it keeps its contents and never shrinks.
template <typename T>
[[nodiscard]] bool check_memory_size(T*& block, std::size_t count, std::size_t element_size) {
    std::size_t had = block ? GlobalSize(block) : 0;
    if (element_size && count > SIZE_MAX / element_size) return false;
    if (block && had >= count * element_size) return true;
    auto* grown = static_cast<T*>(GlobalAlloc(0, count * element_size));
    if (!grown) return false;
    if (had) std::memcpy(static_cast<void*>(grown), block, had);
    free_special(block);
    block = grown;
    return true;
}

// Whole numbers as files hold them, whatever the machine. The caller has checked the length.
template <typename T>
T little_endian(const void* bytes) {
    std::make_unsigned_t<T> v = 0;
    for (std::size_t i = sizeof(T); i-- > 0;)
        v = std::make_unsigned_t<T>(v << 8 | static_cast<const unsigned char*>(bytes)[i]);
    return T(v);
}
template <typename T>
T big_endian(const void* bytes) {
    std::make_unsigned_t<T> v = 0;
    for (std::size_t i = 0; i < sizeof(T); i++)
        v = std::make_unsigned_t<T>(v << 8 | static_cast<const unsigned char*>(bytes)[i]);
    return T(v);
}
template <typename T>
void append_little_endian(std::string& out, T v) {
    for (std::size_t i = 0; i < sizeof(T); i++) out += char(v >> 8 * i);
}
template <typename T>
void append_big_endian(std::string& out, T v) {
    for (std::size_t i = sizeof(T); i-- > 0;) out += char(v >> 8 * i);
}

}  // namespace tirva
