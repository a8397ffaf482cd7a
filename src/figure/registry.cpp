#include "figure/registry.h"

#include "base/lists.h"
#include "figure/figure.h"
#include "figure/state.h"
#include "platform/application.h"
#include "platform/figure_view.h"

namespace tirva {

void ajoute_construction(std::shared_ptr<construct_class> construction) {
    build.Tclasse.push_back(std::move(construction));
}

void ajoute_methode(construct_class* construction, std::shared_ptr<construct_method> method) {
    construction->methods.push_back(std::move(method));
}

void supprime_methode(construct_class* construction, std::size_t position) {
    if (!construction || position >= construction->methods.size()) return;
    forget_default_objects(construction->methods[position].get());
    construction->methods.erase(construction->methods.begin() + std::ptrdiff_t(position));
}

void forget_default_objects(const construct_method* method) {
    auto forget = [&](tirva_win_info* figure) {
        if (!figure) return;
        for (auto* copy : {figure, figure->undo_copy.get(), figure->before_construction.get()})
            if (copy) copy->method_slots.erase(method);
    };
    forget(build.info);
    app->enumChildWindows([&](TMFigureView* view) {
        forget(view->info());
        return true;
    });
}

const construct_method& method_of(const object* obj) {
    return *obj->construction->methods[std::size_t(obj->method)];
}

bool steps_are_open(const object* obj) {
    const auto* macro = obj->macro_application ? obj->macro_application->macro.get() : nullptr;
    return macro && (macro->password.empty() || macro->password_state == PASSWORD_GIVEN) &&
           (build.info->password.empty() || build.info->password_given);
}

bool is_a_transformation(const construct_class* c) {
    return c == &classe_translation || c == &classe_symetrique || c == &classe_symetriquedr ||
           c == &classe_rotation || c == &classe_dilatation;
}

bool is_a_macro(const construct_class* construction) {
    return construction && !construction->methods.empty() && construction->methods[0]->definition &&
           !is_predef_macro(construction);
}

bool is_predef_macro(const construct_class* construction) {
    return contains(predefmacro, construction);
}

}  // namespace tirva
