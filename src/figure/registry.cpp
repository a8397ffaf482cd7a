#include "figure/registry.h"

#include "base/lists.h"
#include "figure/state.h"

namespace tirva {

void ajoute_construction(std::shared_ptr<construct_class> construction) {
    build.Tclasse.push_back(std::move(construction));
}

void ajoute_methode(construct_class* construction, std::shared_ptr<construct_method> method) {
    construction->methods.push_back(std::move(method));
}

void supprime_methode(construct_class* construction, std::size_t position) {
    if (construction && position < construction->methods.size())
        construction->methods.erase(construction->methods.begin() + std::ptrdiff_t(position));
}

const construct_method& method_of(const object* obj) {
    return *obj->construction->methods[std::size_t(obj->method)];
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
