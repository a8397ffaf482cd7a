#include "catalogue/reset.h"

#include "base/screen.h"
#include "commands/page_layout.h"
#include "commands/printing.h"
#include "conics/state.h"
#include "editing/constructor.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/springs.h"
#include "editing/undo.h"
#include "figure/hit_state.h"
#include "figure/macro_state.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "files/state.h"
#include "measures/state.h"
#include "platform/application.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"
#include "rendering/raster_state.h"
#include "texts/state.h"
#include "toolbox/state.h"
#include "tools/filters.h"
#include "tools/matching.h"
#include "tools/previews.h"

namespace tirva {

void reset_all_state() {
    // Last started, first reset: what comes later may refer to what stands below it.
    overview = {};
    printing = {};
    session = {};
    macros = {};
    files = {};
    reading = {};
    bars = {};
    tool = {};
    undo = {};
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
    conique = {};
    loci = {};
    fonts = {};
    raster = {};
    layers = {};
    hit = {};
    alerts = {};
    mouse = {};
    windows = {};
    defaults = {};
    for (const auto& construction : build.Tclasse) deselect_class_constits(construction.get());
    build = {};
    lang = {};
    screen = {};
    app = &no_application;
    sys = &no_system;
}

}  // namespace tirva
