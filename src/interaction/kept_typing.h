// What is being typed, while a command puts text and tool down.
#pragma once
#include "base/types.h"
#include "figure/text_record.h"
#include "texts/draft.h"
#include "tools/calculator.h"

#include <cstdint>
#include <optional>

namespace tirva {

// Stands in the command. At its end typing goes on, unless an Undo took the text away.
class kept_typing {
public:
    kept_typing();
    ~kept_typing();
    kept_typing(const kept_typing&) = delete;

private:
    object* new_text() const;

    std::uint32_t text = 0;  // the object's identity; 0 when nothing is being typed
    const tirva_win_info* figure = nullptr;
    const construct_class* construction = nullptr;
    std::uint32_t in_hand = 0;      // the tool
    std::optional<TMPOINT> corner;  // of its box; a name may be typed without one
    TErec words;
    Draft draft;
};

// Also the calculator's formula, for commands that leave the figure as it is.
struct kept_entry {
    kept_typing typing;
    kept_formula calculation;
};

}  // namespace tirva
