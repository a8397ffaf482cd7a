// A figure with the built-in constructions, for measurements without a window.
#pragma once
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "figure/registry.h"
#include "figure/state.h"

#include <memory>
#include <utility>

namespace tirva {

struct bench_scene {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    bench_scene() {
        init_constructions_methods();
        build.info = figure.get();
        construct_axe_invisible();
    }
    ~bench_scene() { build.info = nullptr; }

    object* make(construct_class& construction, dyn_array_object parents, short method = 0) {
        build.default_const = &construction;
        build.info->constituents = std::move(parents);
        return construct_object({.method = method, .always_new = true});
    }
    object* point(double x, double y) {
        build.val_default[0] = {x, y};
        return make(classe_point, {});
    }
};

}  // namespace tirva
