// What a pointer move costs in a figure of 1,000 objects: designation, hint, preview.
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/device.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "platform/cursors.h"
#include "platform/state.h"
#include "qt/qt_graf_port.h"
#include "rendering/layers_state.h"
#include "tools/designation.h"
#include "tools/filters.h"

#include <benchmark/benchmark.h>

namespace tirva {
namespace {

object* make(construct_class& construction, dyn_array_object parents, short method = 0) {
    build.default_const = &construction;
    build.info->constituents = std::move(parents);
    return construct_object({.method = method});
}

void designate(benchmark::State& state) {
    init_constructions_methods();
    tirva_win_info figure;
    build.info = &figure;
    construct_axe_invisible();
    object* last = nullptr;
    for (int i = 0; figure.count < 1000; ++i) {
        build.val_default[0] = {double(i * 37 % 1280), double(i * 53 % 800)};
        object* next = make(classe_point, {});
        if (last) make(classe_segment, {{last}, {next}});
        if (last) make(classe_cercle, {{last}, {next}}, 1);
        last = next;
    }
    figure.constituents.clear();
    init_flag(FLAG_TRANSIENT);

    DisplayDevice layer;
    layer.portRect = {0, 0, 1280, 800};
    layer.picture = QtBitmap::create(1280, 800);
    layer.dc = layer.picture->port();
    layers.movingdisplaydevice = &layer;
    defaults.manage_ptsur = true;
    TMCursor finger;  // over what it could drag, the pointer looks different
    mouse.cursor_finger = &finger;
    build.default_const = state.range(0) ? &classe_segment : nullptr;
    filtre_select(build.default_const);
    int x = 0;
    for (auto _ : state) {
        x = (x + 7) % 1280;
        curseur_select({x, x * 3 % 800});
    }
    layers.movingdisplaydevice = nullptr;
    mouse.cursor_finger = nullptr;
    build.default_const = nullptr;
    build.info = nullptr;
}
BENCHMARK(designate)->ArgName("building")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tirva
