// The whole drawing page as a small picture.
#pragma once
#include "platform/fwd.h"

#include <memory>

namespace tirva {

struct page_picture {
    std::shared_ptr<TMUniversalBitmap> image;  // 300 pixels high; null without a figure
    double ratio = 0;                          // pixels for each unit of the page
};

// The current figure as it will be printed: zoom 1 shows it at its own size on the page.
page_picture do_MacShowPageCanvas(double zoom);

}  // namespace tirva
