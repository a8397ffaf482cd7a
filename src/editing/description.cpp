#include "editing/description.h"

#include "base/lists.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "platform/application.h"

namespace tirva {
namespace {

// The classes whose name says more than the kind of the object.
const construct_class* const telling_classes[] = {
    &classe_point_polyreg,   &classe_ptsur,       &classe_intersection, &classe_ptint,
    &classe_polyreg,         &classe_milieu,      &classe_mediatrice,   &classe_parallele,
    &classe_perpendiculaire, &classe_bissectrice, &classe_compas3,      &classe_translation,
    &classe_symetriquedr,    &classe_symetrique,  &classe_rotation,     &classe_dilatation,
    &classe_inverse,         &classe_length,      &classe_aire,         &classe_pente,
    &classe_angleMes,        &classe_equation,    &classe_alignement,   &classe_parallelism,
    &classe_perpendism,      &classe_equidistant, &classe_membership,   &classe_calculate,
    &classe_calculate_2,     &classe_formule};

// The number that a text shows alone, or as the coordinates of one point; else null.
const object* only_number_of(const object* text) {
    const object* number = nullptr;
    for (const insert_object& shown : text->included)
        if (shown.object && shown.object->type->number == TYPE_NUMBER && !number)
            number = shown.object;
    if (!number) return nullptr;
    const bool coordinate = number->construction == &classe_equation;
    for (const insert_object& shown : text->included)
        if (shown.object != number &&
            !(coordinate && shown.object && shown.object->construction == &classe_equation &&
              shown.object->parents[0] == number->parents[0]))
            return nullptr;
    return number;
}

std::string construction_name(const object* obj) {
    if (obj->macro_application && obj->macro_application->macro)
        return obj->macro_application->macro->name;
    if (obj->construction == &classe_ptint) return classe_intersection.name;
    if (const object* number = only_number_of(obj)) return number->construction->name;
    const bool telling = contains(telling_classes, obj->construction);
    return telling ? obj->construction->name : std::string();
}

}  // namespace

void update_figure_description(TMFigureView*) {
    app->descriptionChanged();
}

std::string type_construction_str(const object* obj) {
    // "This point": the words after the article.
    std::string text = obj->type->type_text;
    if (const auto blank = text.find(' '); blank + 1 < text.size()) text.erase(0, blank + 1);
    const bool accent = text.starts_with('\xC3');  // the letter is in the byte behind
    char& letter = text[accent];
    if (accent ? static_cast<unsigned char>(letter) >= 0xA0 : letter >= 'a' && letter <= 'z')
        letter -= 'a' - 'A';
    const std::string construction = construction_name(obj);
    const bool same = std::ranges::equal(construction, text, {}, small_letter, small_letter);
    return construction.empty() || same ? text : text + " (" + construction + ")";
}

}  // namespace tirva
