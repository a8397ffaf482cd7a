// Building figures: time for 1,000 and 10,000 objects, memory for each.
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "figure/registry.h"
#include "figure/store.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

#include <memory>

namespace tirva {
namespace {

object* make(construct_class& construction, dyn_array_object parents) {
    build.default_const = &construction;
    build.info->constituents = std::move(parents);
    return construct_object();
}

object* make_point(double x, double y) {
    build.val_default[0] = {x, y};
    return make(classe_point, {});
}

struct empty_figure {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    empty_figure() {
        build.info = figure.get();
        construct_axe_invisible();
    }
    ~empty_figure() { build.info = nullptr; }
};

// A strip: each point with a segment to the one before, its midpoint, and a segment from one hub.
void strip(std::int64_t count) {
    object* hub = make_point(0, 0);
    object* last = hub;
    while (build.info->count < count) {
        object* next = make_point(double(build.info->count), 100);
        make(classe_segment, {{last}, {next}});
        make(classe_milieu, {{last}, {next}});
        make(classe_segment, {{hub}, {next}});
        last = next;
    }
}

void build_figure(benchmark::State& state) {
    init_constructions_methods();
    for (auto _ : state) {
        empty_figure figure;
        strip(state.range(0));
        state.PauseTiming();  // freeing it is not part of it
        figure.figure.reset();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(build_figure)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void delete_figure(benchmark::State& state) {
    init_constructions_methods();
    for (auto _ : state) {
        state.PauseTiming();
        {
            empty_figure figure;
            strip(state.range(0));
            object* hub = ind2ptr(3);
            state.ResumeTiming();
            supp_select_object(hub);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK(delete_figure)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void bytes_per_point(benchmark::State& state) {
    init_constructions_methods();
    constexpr int count = 10000;
    double bytes = 0;
    for (auto _ : state) {
        empty_figure figure;
        const std::size_t before = mallinfo2().uordblks;
        for (int i = 0; i < count; ++i) make_point(i, i);
        bytes = double(mallinfo2().uordblks - before) / count;
    }
    state.counters["bytes"] = bytes;
}
BENCHMARK(bytes_per_point)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tirva
