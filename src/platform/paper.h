// Paper as the kernel prints on it. Lengths are points, 72 to the inch.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <functional>
#include <string>
#include <string_view>

namespace tirva {

// clang-format off
struct page_setup {                                  // at first A4, upright, with margins of 15 mm
    double width = 595.28, height = 841.89;          // of the sheet as it is turned
    double left = 42.52, top = 42.52, right = 42.52, bottom = 42.52;
    bool landscape = false;

    double calculatePrintWidth() const { return width - left - right; }
    double calculatePrintHeight() const { return height - top - bottom; }
};

inline constexpr double LEAST_PRINTED = 28;          // margins that leave less, a centimetre, leave no room

struct paper_area { double x = 0, y = 0, width = 0, height = 0; };
enum class text_end { left, right };                 // the end of a line of text that stands at the place given

// Places count from the top left corner inside the margins, y downwards. The margins can be printed on too.
struct Paper {
    virtual ~Paper() = default;
    virtual page_setup setup() const = 0;            // as the user left it in the print dialog
    virtual void drawImage(const TMUniversalBitmap&, const paper_area&) = 0;  // without loss; covers what is below
    virtual void drawBox(const paper_area&, TMCOLOR fill) = 0;                // in a thin black frame
    // Real text, one line, black; cut with an ellipsis when wider than `room`.
    virtual void drawString(RPoint baseline, std::string_view text, double size, double room, text_end = text_end::left) = 0;
};

struct print_job {
    std::string name;                                // for the printer's queue, and for the file when there is one
    int pages = 1;
    std::function<void(Paper&, int /*page, from 0*/)> draw;  // each page once, in order
};
enum class print_result { cancelled, printed, no_room, file_failed, printer_failed, too_heavy };
// clang-format on

}  // namespace tirva
