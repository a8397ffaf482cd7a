// Opening, saving and describing figures of 1,000 and 10,000 objects, in our format and in others.
#include "base/files.h"
#include "catalogue/classes.h"
#include "editing/description.h"
#include "figure/file_codes.h"
#include "figure/state.h"
#include "files/exchange/exchange.h"
#include "files/figure_files.h"
#include "files/reading_back.h"
#include "files/recognition.h"

#include <benchmark/benchmark.h>

#include <memory>

namespace tirva {
namespace {

// Named points in a row, each with the segment, the midpoint and the circle that join it to the one
// before.
std::string row_of_points(int count) {
    std::string text =
        "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
        "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\nResolution: 38 "
        "ppc\r\n\r\n"
        "1: Pt, Val: 0 -0\r\ninvisible, \r\n\r\n"
        "2: Axes, Const: 1, cart, Val: 1 -0 0 1\r\ninvisible, \r\n\r\n";
    for (int n = 3, last = 1; n + 3 <= count; last = n, n += 4) {
        std::string point = std::to_string(n),
                    parents = "Const: " + std::to_string(last) + ",  " + point + ", \r\n\r\n";
        text += point + ": Pt, Val: " + std::to_string(n * 0.01) +
                " 1.5\r\ncolor:Bl, COLOR 255 0 0, \r\n\"P" + point +
                "\"\r\nTP:  1,  2, TS:  1,  0.5\r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n";
        text += std::to_string(n + 1) + ": Seg, " + parents;
        text += std::to_string(n + 2) + ": Mid, " + parents;
        text += std::to_string(n + 3) + ": Cir, " + parents;
    }
    return text;
}

struct opened_figure {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    explicit opened_figure(const std::string& text) {
        build.info = figure.get();
        if (!read_figure_from_file(text, "")) std::abort();
    }
    ~opened_figure() { build.info = nullptr; }
};

void open_figure(benchmark::State& state) {
    init_constructions_methods();
    std::string text = row_of_points(int(state.range(0)));
    for (auto _ : state) opened_figure figure(text);
}
BENCHMARK(open_figure)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void save_figure(benchmark::State& state) {
    init_constructions_methods();
    opened_figure figure(row_of_points(int(state.range(0))));
    for (auto _ : state) benchmark::DoNotOptimize(mise_a_plat_figure());
}
BENCHMARK(save_figure)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// What a save costs the user: at most five times the writing alone.
void save_and_read_back(benchmark::State& state) {
    init_constructions_methods();
    opened_figure figure(row_of_points(int(state.range(0))));
    for (auto _ : state)
        if (!opens_as_this_figure(mise_a_plat_figure())) std::abort();
}
BENCHMARK(save_and_read_back)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// What an open description costs after each change; words are made only for the lines in sight.
void describe(benchmark::State& state) {
    init_constructions_methods();
    opened_figure figure(row_of_points(int(state.range(0))));
    for (auto _ : state) benchmark::DoNotOptimize(describe_figure({}));
}
BENCHMARK(describe)->Arg(10000)->Unit(benchmark::kMillisecond);

// Other formats. A TI-92 variable holds 2,300 of these objects, a TI-83 Plus takes what fits.
std::string write_ti83() {
    return save_figure_TI83_v2("a");
}
std::string write_ti92() {
    return save_figure_TI92(SAVE_TI92, "a");
}

void export_figure(benchmark::State& state, std::string (*write)()) {
    init_constructions_methods();
    opened_figure figure(row_of_points(10000));
    for (auto _ : state) benchmark::DoNotOptimize(write());
}
BENCHMARK_CAPTURE(export_figure, ti83, write_ti83)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(export_figure, ti92, write_ti92)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(export_figure, previous, mise_a_plat_figure_tirvaZev)
    ->Unit(benchmark::kMillisecond);

void open_exported(benchmark::State& state, std::string (*write)(), int objects) {
    init_constructions_methods();
    std::string file;
    if (opened_figure figure(row_of_points(objects)); (file = write()).empty()) std::abort();
    for (auto _ : state) opened_figure figure(file);
    state.counters["bytes"] = double(file.size());
}
BENCHMARK_CAPTURE(open_exported, ti83, write_ti83, 1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_exported, ti92, write_ti92, 2300)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_exported, previous, mise_a_plat_figure_tirvaZev, 10000)
    ->Unit(benchmark::kMillisecond);

// The 20 records of a sample, fifty times.
void open_old_binary(benchmark::State& state, const char* family, std::size_t record) {
    init_constructions_methods();
    std::string file = read_file(PROJECT_DIR "/tests/files/exchange/samples/" +
                                 std::string(family) + "/circle.fig")
                           .value();
    const std::size_t header = file.size() - 20 * record;
    if (family == std::string("mac")) file.replace(header - 2, 2, "\x03\xE8");  // the count
    for (int i = 1; i < 50; i++) file += file.substr(header, 20 * record);
    for (auto _ : state) opened_figure figure(file);
}
BENCHMARK_CAPTURE(open_old_binary, dos, "dos", 84)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_old_binary, mac, "mac", 51)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tirva
