// The figure as a picture for other programs.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <memory>
#include <optional>
#include <string>

namespace tirva {

// What a view shows of its figure, drawn anew, one pixel for each window point. With an area, in
// figure coordinates, the part of it that lies in the view, unless there is none. Null for a view
// of no size, and when its time is up before the figure is drawn whole.
std::shared_ptr<TMUniversalBitmap> figure_picture(TMFigureView* view,
                                                  const std::optional<TMRECT>& area = {});

std::string picture_as_tiff(const TMUniversalBitmap& picture);  // uncompressed

}  // namespace tirva
