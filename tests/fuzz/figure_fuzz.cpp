// Figures from anywhere: whatever the bytes, reading and drawing end, saving what was read works,
// and the result reads again.
//   cmake -B build-fuzz -DTIRVA_FUZZ=ON -DCMAKE_CXX_COMPILER=clang++-19 &&
//   build-fuzz/bin/figure_fuzz -dict=tests/fuzz/figure.dict tests/fuzz/corpus
// .ci/fuzz adds the limits of time and memory, and the seeds in hostile/.
#include "catalogue/classes.h"
#include "editing/redraw.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "files/copied_objects.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "qt/qt_system.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "toolbox/menus.h"

#include <QApplication>

#include <algorithm>
#include <clocale>
#include <memory>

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

std::size_t built_in_classes = 0;

void forget_macros() {
    dispos_tools_menus();
    while (build.Tclasse.size() > built_in_classes)
        supprime_construction(build.Tclasse.back().get());
}

// Loci are computed when they are drawn.
void draw() {
    const auto device = NewDisplayDevice();
    device->portRect = {-100, -100, 100, 100};
    if (AddHDC2DisplayDevice(device.get())) draw_all_object(device.get(), LAYER_ALL);
}

}  // namespace

// Fontconfig keeps offsets in the place of pointers, so its settings look lost.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig.so";
}

// Images are unpacked and texts laid out by Qt.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    new QApplication(*argc, *argv);
    std::setlocale(LC_NUMERIC, "C");
    install_qt_system();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    if (build.Tclasse.empty()) {
        init_constructions_methods();
        built_in_classes = build.Tclasse.size();
    }
    std::string text(reinterpret_cast<const char*>(data), size);
    if (text.starts_with("**TI")) return -1;
    {
        figure_scope scope;
        [[maybe_unused]] bool whole = read_figure_from_file(text, "");
        paste_both_ways(text);
        draw();
        text = mise_a_plat_figure();
    }
    forget_macros();
    figure_scope scope;
    // With what was pasted it may be more than one file can ask for.
    if (!text.empty() && !read_figure_from_file(text, "") && reading.allowance.holds_objects())
        __builtin_trap();
    forget_macros();
    return 0;
}
