// A formula evaluated, and what a measure costs when it moved and when it didn't.
#include "bench/scene.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/store.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "qt/qt_system.h"
#include "texts/records.h"

#include <benchmark/benchmark.h>

namespace tirva {
namespace {

using Fixture = bench_scene;

void evaluate_formula(benchmark::State& state) {
    Fixture f;
    object* length = f.make(classe_length, {{f.point(0, 0)}, {f.point(100, 50)}}, 1);
    object* area = f.make(classe_calculate, {{length}, {length}});
    copy_formule_in_compilable_formule("2*a*b+sqrt(a^2+b^2)*a", area);
    Calculette(calc.formule_str, nullptr);
    traiter_unite();
    area->exe_form = calc.exe_form;
    area->settings.unite = calc.unite_formule;
    double value = 0;
    for (auto _ : state) benchmark::DoNotOptimize(rpparse(area, value));
}
BENCHMARK(evaluate_formula);

// A length and the text beside its segment that shows it. 0: nothing moved; 1: one end did.
void compute_length(benchmark::State& state) {
    install_qt_system();
    Fixture f;
    object* end = f.point(100, 50);
    object* segment = f.make(classe_segment, {{f.point(0, 0)}, {end}});
    object* length = f.make(classe_length, {{segment}});
    length->display_flags |= DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT;
    build.nb_needed_val = 3;
    object* text = f.make(classe_text, {{segment}});
    text->text()->text = mark_object_str(new_insert_object(length, text->included));
    for (auto _ : state) {
        end->values[0].h += double(state.range(0));
        for (object* o : {segment, length, text}) const_obj(o);
    }
    sys = &no_system;
}
BENCHMARK(compute_length)->Arg(0)->Arg(1);

void compute_equation(benchmark::State& state) {
    Fixture f;
    object* line = f.make(classe_droite, {{f.point(0, 0)}, {f.point(100, 50)}}, 1);
    object* equation = f.make(classe_equation, {{line}, {ind2ptr(2)}}, 1);
    for (auto _ : state) const_obj(equation);
}
BENCHMARK(compute_equation);

}  // namespace
}  // namespace tirva
