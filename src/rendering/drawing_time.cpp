#include "rendering/drawing_time.h"

#include "base/strings.h"
#include "figure/state.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/layers_state.h"

namespace tirva {

drawing_time::drawing_time(std::uint32_t most) {
    if (layers.drawings++) return;
    layers.time_given = most;
    layers.drawing_began = sys->processorTime();
    layers.time_was_up = false;
}

drawing_time::~drawing_time() {
    const bool of_front = windows.FrontHwnd && windows.FrontHwnd->info() == build.info;
    if (!--layers.drawings && layers.time_was_up && of_front) app->displayHelp(too_heavy_str);
}

bool drawing_time::is_up() {
    if (layers.drawings && !layers.time_was_up)
        layers.time_was_up = sys->processorTime() - layers.drawing_began > layers.time_given;
    return was_up();
}

bool drawing_time::was_up() {
    return layers.drawings && layers.time_was_up;
}

}  // namespace tirva
