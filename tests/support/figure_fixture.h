// An empty figure with its two hidden objects, factory settings, and short ways to build objects.
#pragma once
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/registry.h"
#include "figure/store.h"

#include <gtest/gtest.h>

#include <memory>

namespace tirva {

// Builds in the current figure.
struct FigureBuilder {
    // An object of a class from its parents, each alone or with the part chosen of it. Identical
    // constructions give the existing object; `created` tells.
    object* make(construct_class& construction, dyn_array_object parents, short method = 0) {
        build.default_const = &construction;
        build.info->constituents = std::move(parents);
        object* made = construct_object({.method = method, .created = &created});
        build.info->constituents.clear();
        build.default_const = nullptr;
        init_flag(FLAG_ON_THE_FLY);
        return made;
    }
    object* make(construct_class& construction, std::initializer_list<object*> parents,
                 short method = 0) {
        dyn_array_object list;
        for (object* parent : parents) list.push_back({parent});
        return make(construction, std::move(list), method);
    }
    object* point(double x, double y) {
        build.val_default[0] = {x, y};
        return make(classe_point, {});
    }

    bool created = false;
};

struct FigureTest : testing::Test, FigureBuilder {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();

    FigureTest() {
        init_constructions_methods();
        build.info = figure.get();
        construct_axe_invisible();
    }
    ~FigureTest() override { build.info = nullptr; }

    // Moves a free point; everything built on it follows.
    void move(object* point, double x, double y) {
        point->values[0].h = x;
        point->values[0].v = y;
        compute();
    }
    void compute() {
        for (object* o = figure->first; o; o = o->next) const_obj(o);
    }
};

}  // namespace tirva
