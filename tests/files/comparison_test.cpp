// A figure beside the one that its file opens as.
#include "files/comparison.h"

#include "editing/deletion.h"
#include "figure/reading.h"
#include "files/macro_files.h"
#include "support/figure_fixture.h"

namespace tirva {
namespace {

struct Comparison : FigureTest {
    // Points 3 to 5, a circle from the compass with its hidden steps, and a segment.
    std::unique_ptr<tirva_win_info> drawn() {
        auto drawn = std::make_unique<tirva_win_info>();
        build.info = drawn.get();
        construct_axe_invisible();
        object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100);
        EXPECT_TRUE(apply_macro(&classe_compas, {{a}, {b}, {c}}));
        reading.obj_dep_macro = nullptr;
        init_indice();
        make(classe_segment, {a, b});
        build.info = figure.get();
        return drawn;
    }
};

TEST_F(Comparison, TellsTheFirstDifference) {
    const struct {
        const char* expected;
        std::function<void(tirva_win_info&)> change;
    } cases[] = {
        {"", [](tirva_win_info& f) { f.first->settings.Color = 7; }},
        {"", [](tirva_win_info& f) { f.last->values[0].h += 0.001; }},
        // Only the second cell of a circle has a radius.
        {"", [](tirva_win_info& f) { f.last->prev->values[0].info.rayon = 5; }},
        {"Pt 3 is elsewhere", [](tirva_win_info& f) { f.first->next->next->values[0].h++; }},
        {"Pt 3 is elsewhere",
         [](tirva_win_info& f) { f.first->next->next->flags = FLAG_UNDEFINED; }},
        {"Seg 9 is missing", [](tirva_win_info& f) { supp_select_object(f.last); }},
        {"Seg 9 is built otherwise", [](tirva_win_info& f) { set_parent(f.last, 1, f.first); }},
        // A hidden step.
        {"Cir 8 is built otherwise",
         [](tirva_win_info& f) { set_parent(f.last->prev->prev, 1, f.first); }},
    };
    for (const auto& [expected, change] : cases) {
        const auto was = drawn(), is = drawn();
        {
            const current_figure_guard current(is.get());
            change(*is);
        }
        EXPECT_EQ(first_difference(*was, *is, true), expected);
    }
}

}  // namespace
}  // namespace tirva
