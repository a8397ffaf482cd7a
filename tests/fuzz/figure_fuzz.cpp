// Figures from anywhere: whatever the bytes, reading ends, saving what was read works, and the
// result reads again.
//   cmake -B build-fuzz -DTIRVA_FUZZ=ON -DCMAKE_CXX_COMPILER=clang++-19 &&
//   build-fuzz/bin/figure_fuzz -dict=tests/fuzz/figure.dict tests/fuzz/corpus
#include "catalogue/classes.h"
#include "figure/state.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "files/state.h"
#include "toolbox/menus.h"
#include "files/copied_objects.h"

#include <memory>
#include <algorithm>

using namespace tirva;

namespace {

struct figure_scope {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    figure_scope() { build.info = figure.get(); }
    ~figure_scope() { build.info = nullptr; }
};

// The input's records as another program could offer them, then every other object of the figure.
void paste_both_ways(std::string_view text) {
    (void)paste_records(text.substr(std::min(text.find("1: "), text.size())), 5);
    for (object* obj = build.info->first; obj; obj = obj->next)
        if ((obj->index + text.size()) % 2) build.info->selection->push_back({obj});
    (void)paste_records(selection_to_records(), 10);
}

void forget_macros() {
    dispos_tools_menus();
    while (build.Tclasse.size() > 53) supprime_construction(build.Tclasse.back().get());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    if (build.Tclasse.empty()) init_constructions_methods();
    std::string text(reinterpret_cast<const char*>(data), size);
    if (text.starts_with("**TI")) return -1;
    {
        figure_scope scope;
        [[maybe_unused]] bool whole = read_figure_from_file(text, "");
        paste_both_ways(text);
        if (!mise_a_plat_figure()) return 0;
        text = files.file_octets;
    }
    forget_macros();
    figure_scope scope;
    if (!text.empty() && !read_figure_from_file(text, "")) __builtin_trap();
    forget_macros();
    return 0;
}
