#include "files/reading_back.h"

#include "base/meanwhile.h"
#include "conics/state.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "figure/file_codes.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/comparison.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "files/state.h"
#include "measures/state.h"
#include "platform/application.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/state.h"
#include "tools/matching.h"

#include <algorithm>

namespace tirva {

namespace {

// Nothing that the last tool left behind, as when the program has just started.
BuildState with_same_classes() {
    BuildState fresh;
    fresh.Tclasse = build.Tclasse;
    return fresh;
}

// What reading changes beside the figure is as it was at the end of the block. Meanwhile there is
// no window to draw in and nobody to ask.
struct behind_the_scenes {
    meanwhile<System*> nobody{sys, &no_system};
    meanwhile<Application*> nowhere{app, &no_application};
    meanwhile<WindowsState> no_window{windows, {}};
    meanwhile<LayersState> no_layer{layers, {}};
    meanwhile<ReadingState> read{reading, {}};
    meanwhile<BuildState> built{build, with_same_classes()};
    meanwhile<DefaultsState> looks{defaults, defaults};
    meanwhile<ViewState> undo{view, view};
    meanwhile<PointerState> pointed{pointer, pointer};
    meanwhile<MatchingState> matched{matching, matching};
    meanwhile<CalcState> calculated{calc, calc};
    meanwhile<TextEditState> typed{textedit, textedit};
    meanwhile<LociState> worked{loci, loci};
};

}  // namespace

bool opens_as_this_figure() {
    const tirva_win_info& written = *build.info;
    const behind_the_scenes unseen;
    reading.unseen = true;
    tirva_win_info read;
    build.info = &read;
    const int kind = which_file_type();
    if (kind == FILE_FIGURE)  // which brings its macros along
        std::erase_if(build.Tclasse, [](const auto& c) { return is_a_macro(c.get()); });
    const bool whole = kind == FILE_SITUATION ? read_situation_fromStr(files.file_octets, "")
                                              : read_figure_from_file(files.file_octets, "");
    return whole && first_difference(written, read, false).empty();
}

}  // namespace tirva
