// What follows a change of the figure. Whoever changed values or parents calls one of these when it
// is done, and nothing else. A change that would make objects need each other is refused before
// anything is touched: ask depends_on.
#pragma once
#include "figure/dependence.h"

namespace tirva {

// Values: what is computed from these objects or shows them is computed anew and drawn.
void values_changed(object_set changed);

// Another kind of coordinates, for axes, a grid, an equation or a coordinate: those of a point
// change together. Answers what changed, for values_changed.
object_set change_systeme_coord_of(object* obj, int system);

// Parents, or what texts show: the objects stand in order again, each locus finds its way from its
// point to its traced object, all is computed and drawn. A locus that no longer depends on its
// point goes.
void parents_changed();

}  // namespace tirva
