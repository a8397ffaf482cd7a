#include "files/reading_back.h"

#include "base/interface_text.h"
#include "base/meanwhile.h"
#include "base/strings.h"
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
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/messages.h"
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
// no window to draw in, and nothing to tell.
struct behind_the_scenes {
    meanwhile<Application*> nowhere{app, &no_application};
    meanwhile<WindowsState> no_window{windows, {}};
    meanwhile<LayersState> no_layer{layers, {}};
    meanwhile<ReadingState> read{reading, {}};
    meanwhile<BuildState> built{build, with_same_classes()};
    meanwhile<DefaultsState> looks{defaults, defaults};
    meanwhile<ViewState> seen{view, view};
    meanwhile<PointerState> pointed{pointer, pointer};
    meanwhile<MatchingState> matched{matching, matching};
    meanwhile<CalcState> calculated{calc, calc};
    meanwhile<TextEditState> typed{textedit, textedit};
    meanwhile<LociState> worked{loci, loci};
};

// Reads a file into an empty figure. False when a part can't be read.
bool read_unseen(const std::string& file, tirva_win_info& read) {
    const behind_the_scenes unseen;
    reading.unseen = true;
    build.info = &read;
    const int kind = which_file_type(file);
    if (kind == FILE_FIGURE)  // which brings its macros along
        std::erase_if(build.Tclasse, [](const auto& c) { return is_a_macro(c.get()); });
    return kind == FILE_SITUATION ? read_situation_fromStr(file, "")
                                  : read_figure_from_file(file, "");
}

// Whether a file opens whole, and as it should.
template <typename Test>
bool opens(const std::string& file, Test is_right) {
    const meanwhile<System*> without_layout(sys, &no_system);  // of texts, which takes time
    tirva_win_info read;
    return read_unseen(file, read) && is_right(read);
}

}  // namespace

bool opens_as_this_figure(const std::string& file) {
    return opens(file, [](const tirva_win_info& read) {
        return first_difference(*build.info, read, false).empty();
    });
}

std::string accepted_export(std::string file, const std::vector<const object*>* written) {
    const auto is_right = [=](const tirva_win_info& read) {
        return !written || first_difference(*written, read).empty();
    };
    if (opens(file, is_right)) return file;
    ++files.taken_apart_at_saving;
    if (CautionAlert(ALERT_OK_NO, opens_otherwise_str) != ANSWER_OK) file.clear();
    return file;
}

std::unique_ptr<tirva_win_info> reopened_figure() {
    auto read = std::make_unique<tirva_win_info>();
    if (!read_unseen(mise_a_plat_situation(), *read) ||
        !first_difference(*build.info, *read, false).empty())
        return nullptr;
    const auto exact = recorded_objects(*build.info), rounded = recorded_objects(*read);
    for (std::size_t i = 0; i < exact.size(); ++i) rounded[i]->values = exact[i]->values;
    return read;
}

}  // namespace tirva
