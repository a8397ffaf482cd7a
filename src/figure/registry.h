// The construction classes by name, and what is asked of them. catalogue/ defines their records.
#pragma once
#include "figure/construction.h"

#include <array>

namespace tirva {

extern construct_class classe_point, classe_ptsur, classe_intersection, classe_ptint, classe_droite,
    classe_segment, classe_demidroite, classe_vecteur, classe_triangle, classe_polygone,
    classe_polyreg, classe_cercle, classe_arc, classe_conic, classe_perpendiculaire,
    classe_parallele, classe_milieu, classe_mediatrice, classe_bissectrice, classe_compas3,
    classe_locus, classe_redef, classe_translation, classe_symetriquedr, classe_symetrique,
    classe_rotation, classe_dilatation, classe_inverse, classe_alignement, classe_parallelism,
    classe_perpendism, classe_equidistant, classe_membership, classe_length, classe_aire,
    classe_pente, classe_angleMes, classe_equation, classe_calculate, classe_calculate_2,
    classe_tabulate, classe_label, classe_text, classe_nombre, classe_formule, classe_angle,
    classe_axe, classe_grid, classe_button, classe_spring, classe_point_polyreg;

// The methods of the classes that have several, where they are asked for.
// clang-format off
enum : short { FROM_ONE_POINT, FROM_TWO_POINTS };       // line, ray, circle; the first also axes
enum : short { POLYREG_VERTEX, POLYREG_CARRIER };       // classe_point_polyreg
enum : short { TRANSFER_ALONG, TRANSFER_ON_CIRCLE, TRANSFER_FROM_POINT, TRANSFER_ON_POLYGON };  // classe_compas3
enum : short { DILATE_BY_NUMBER, DILATE_BY_POINTS };
enum : short { LENGTH_OF_OBJECT, LENGTH_BETWEEN };
enum : short { ANGLE_OF_POINTS, ANGLE_OF_MARK };
enum : short { OF_A_POINT, OF_A_CURVE };                // classe_equation
enum : short { APPLY_TO_NUMBERS, APPLY_TO_AXES };       // classe_calculate_2
// clang-format on

// A record of the program itself, which nobody frees.
template <typename Record>
std::shared_ptr<Record> not_owned(Record& record) {
    return {std::shared_ptr<void>(), &record};
}
void ajoute_construction(std::shared_ptr<construct_class> construction);
void ajoute_methode(construct_class* construction, std::shared_ptr<construct_method> method);
void supprime_methode(construct_class* construction, std::size_t position);
// Before a method goes: no figure keeps default initial objects for it.
void forget_default_objects(const construct_method* method);

// How an object was built.
const construct_method& method_of(const object* obj);

// Of an object that a macro made: its macro and the figure have no password, or they were given.
bool steps_are_open(const object* obj);
bool is_a_transformation(const construct_class* construction);

// The colour of each byte of an icon; 254 is the triangle on a button with a list.
extern const std::array<TMCOLOR, 256> ExtendedIconColor;

bool is_a_macro(const construct_class* construction);  // of the user
bool is_predef_macro(const construct_class* construction);

extern construct_class classe_compas, classe_sum2vect, classe_arcangle, classe_Angle_oriente,
    classe_Ratio;
extern construct_method graphmth;  // plots an expression on axes
extern construct_class* const predefmacro[5];

}  // namespace tirva
