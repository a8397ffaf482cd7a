#include "base/state.h"

#include "base/screen.h"
#include "commands/state.h"
#include "conics/state.h"
#include "figure/state.h"
#include "files/state.h"
#include "interaction/springs.h"
#include "interaction/state.h"
#include "kinds/hit_state.h"
#include "macros/state.h"
#include "measures/state.h"
#include "platform/application.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"
#include "rendering/raster_state.h"
#include "texts/state.h"
#include "tools/filters.h"
#include "tools/matching.h"
#include "tools/previews.h"
#include "tools/state.h"

namespace tirva {

void reset_all_state() {
    // Last started, first reset: what comes later may refer to what stands below it.
    session = {};
    macros = {};
    files = {};
    reading = {};
    bars = {};
    tool = {};
    view = {};
    springs = {};
    drag = {};
    previews = {};
    matching = {};
    filters = {};
    choice = {};
    pointer = {};
    textedit = {};
    calc = {};
    curves = {};
    conique = {};
    fonts = {};
    raster = {};
    layers = {};
    hit = {};
    alerts = {};
    mouse = {};
    windows = {};
    defaults = {};
    build = {};
    lang = {};
    screen = {};
    app = &no_application;
    sys = &no_system;
}

}  // namespace tirva
