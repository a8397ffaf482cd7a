// Which objects the tool in hand can take: three lists of accepted types, filled whenever the tool
// changes, and the test that tells whether an object is designated at a place.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string>
#include <vector>

namespace tirva {

struct filtre_type {
    unsigned short type = 0;               // TYPE_, PARENT_SIDE or PARENT_STRAIGHT
    const std::string* message = nullptr;  // what the object would become; null for tools
    unsigned short method = 0;             // that would take it
};
using filtre = std::vector<filtre_type>;

struct FilterState {
    filtre filtre_obj;       // objects that can be taken as they are
    filtre filtre_pt_sur;    // objects on which a point can be made
    filtre filtre_pt_inter;  // objects whose crossing can be made a point
    // The tool's designation test; figure coordinates.
    int (*selection)(object*, TMPOINT) = nullptr;
    // The last match went through PARENT_SIDE or PARENT_STRAIGHT.
    bool as_bipoint_or_direction = false;
    bool select_included_object = false;  // a text matched through an object shown in it
    bool mask_object = true;              // chosen parents are marked and can't be chosen twice
};
inline FilterState filters;

// Prepares filters, cursors and settings for a construction; null for the tool that builds nothing.
void filtre_select(construct_class* construction);
void ajoute_filtre(filtre& list, unsigned short type, unsigned short method = 0,
                   const std::string* message = nullptr);
void ajoute_class_to_filtre(filtre& list, const construct_class& construction);

bool bon_type(const filtre& list, const object* obj);  // whether a filter accepts the object
bool bon_type_pt_sur(object* obj);                     // whether a point can be made on it
bool accepts_points();                                 // whether the tool takes points

// Designation tests: 1 when the object is designated at the place.
int select_object_classe(object* obj, TMPOINT where);
// A locus may show and have no curve, as that of circles one inside the other.
bool has_place_for_points(object* obj);
int select_object_ptsur(object* obj, TMPOINT where);
int select_object_text(object* obj, TMPOINT where);
int select_object_report(object* obj, TMPOINT where);
int select_object_calculate(object* obj, TMPOINT where);
int select_object_calculate_2(object* obj, TMPOINT where);
int select_object_redef(object* obj, TMPOINT where);
int select_object_graph(object* obj, TMPOINT where);
int select_object_hide(object* obj, TMPOINT where);
int select_object_sticky(object* obj, TMPOINT where);

object* exist_circle_go_through(object* point);  // the one circle through a point, else null

}  // namespace tirva
