// A place in the bytes of a binary file. Past the end it answers 0 and stays failed: a reader takes
// a whole record and then asks once.
#pragma once
#include "base/memory.h"

#include <string_view>

namespace tirva {

struct byte_cursor {
    std::string_view bytes;
    bool failed = false;

    std::size_t left() const { return bytes.size(); }
    std::string_view take(std::size_t count) {
        failed |= count > left();
        const std::string_view taken = failed ? std::string_view() : bytes.substr(0, count);
        bytes.remove_prefix(failed ? left() : count);
        return taken;
    }
    template <typename T>
    T big() {
        const std::string_view field = take(sizeof(T));
        return failed ? 0 : big_endian<T>(field.data());
    }
    template <typename T>
    T little() {
        const std::string_view field = take(sizeof(T));
        return failed ? 0 : little_endian<T>(field.data());
    }
    unsigned char byte() { return big<unsigned char>(); }

    // Up to a NUL, which is passed over.
    std::string_view string() {
        const std::string_view text = take(bytes.find('\0'));
        take(1);
        return text;
    }
    // A field of fixed size, up to its first NUL.
    std::string_view string(std::size_t size) {
        const std::string_view field = take(size);
        return field.substr(0, field.find('\0'));
    }
    // Passes over this string and its NUL when they stand here.
    bool take_string(std::string_view word) {
        const bool here = left() > word.size() && bytes.starts_with(word) && !bytes[word.size()];
        if (here) take(word.size() + 1);
        return here;
    }
};

// The checksum of calculator files.
inline std::uint16_t sum_of(std::string_view bytes) {
    std::uint16_t sum = 0;
    for (unsigned char byte : bytes) sum = std::uint16_t(sum + byte);
    return sum;
}

}  // namespace tirva
