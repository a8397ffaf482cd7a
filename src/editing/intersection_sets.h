// The hidden sets that number the crossings of two curves, and the points made of them.
// A set belongs to two curves, kept in ascending order of type. A number is i << 16 | j: i the
// side, axis or solution of the second curve, j the side or axis of the first. Files keep these
// numbers.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/object.h"

#include <cstdint>
#include <memory>
#include <utility>

namespace tirva {

// Computes a set: the place of each of its points. A point keeps to its crossing, whatever the
// numbers become. The set's values tell where the curves were, or the crossings of a locus: the
// next computation goes on from there.
void const_intersection(object* set);

// A macro's set is about to become the user's: its points stay at their crossings.
void keep_crossings_meant(object* set);

// A drag begins. Wherever it leads, when it comes back the moving sets' points are where they are.
void remember_crossings();

// The whole figure is being enlarged: its crossings will be found so much farther out.
void scale_crossings(object* set, double factor);

// Takes an intersection point's place from its set.
void const_pt_intersection(object* point);

// Draws nothing: a set is never seen.
void DrawTMIntersection(DisplayDevice* device, object* set);

// 0: a set is never hit.
int dist_intersection(object* set, TMPOINT where);

// The set of two curves, in either order, that belongs to a macro application or (null) to the
// user; built when there is none.
object* search_create_intersection(object* a, object* b,
                                   const std::shared_ptr<infomacro>& application = nullptr);

// Puts two curves into the order in which the user's set of them, if there is one, numbers their
// crossings.
void order_as_in_set(object*& a, object*& b);

// Adds a point to a set.
void accroit_nb_intersection(object* set, std::uint32_t number, const valeur& value, object* point);

// Puts a point of a locus that is being read on its crossing, and answers the number of that: the
// one at its place, or one that has vanished there. Earlier files have no place, and the number.
std::uint32_t settle_on_locus(object* point, const valeur* place);

// Where the crossing of a point with a locus is, or was when it vanished; null for all others.
const valeur* place_on_locus(const object* point);

// Takes a point out of a set. Without points the set's list is empty, and the caller deletes the
// set.
void supprime_pt_intersection(object* set, const object* point);

// One set gives way to another one of the same curves, and its points come along.
void take_over_crossings(object* set, object* from);

// A set of two curves that have an older one, or a point at a crossing that has an older one, and
// that older one; null when there is none.
std::pair<object*, object*> doubled_crossing();

// Moves an intersection point whose crossing is gone to the nearest one that has no point. False
// when there is none.
bool take_nearest_crossing(object* point, const valeur& former);

// Finds again the points that lie on both curves by construction; they stand first, under
// INTER_COMMON.
void point_commun(object* set);

// The first of those points, or null.
object* has_pt_commun(const object* set);

// Another numbered point of the set, or null.
object* other_pt_intersection(const object* set, const object* point);

// After a damaged or old file: gives points of one set that share a number different ones.
void check_valide_inter_index(object* point);

// Moves an intersection point to the other crossing when it lies on this object.
void correct_bug_third_object(object* point, object* other);

// Deletes intersection points of the current figure that double others.
void delete_muliple_pt_intersection();

// True when the object crosses another one of the list near the pointer.
bool inter_possible_pour_calcul_curseur(object* obj, const dyn_array_object& list, TMPOINT where,
                                        bool loci);

// The point at a crossing of two curves: one that is there already, which shows again if it was
// hidden, else a new one. Both are news.
object* point_at_crossing(object* a, object* b, const valeur& place, std::uint32_t number,
                          bool* news = nullptr);

}  // namespace tirva
