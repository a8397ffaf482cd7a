// The kinds of objects by name. catalogue/ defines their rows.
#pragma once
#include "figure/object_type.h"

#include <array>

namespace tirva {

extern object_type point_type, segment_type, vecteur_type, triangle_type, polygone_type,
    polyreg_type, droite_type, demidroite_type, axe_type, cercle_type, arc_type, conic_type,
    grid_type, locus_type, angle_type, text_type, nombre_type, propriete_type, equation_type,
    table_type, spring_type, formule_type, droitefin_type, intersection_type, button_type;

// The kinds that files and interface texts number; intersection sets and buttons are not among
// them.
extern const std::array<object_type*, 23> Ttype;

}  // namespace tirva
