// What the construction in progress would make, drawn under the pointer into the moving layer.
//
// Each pass over the figure calls the preview of the class in hand with the pointer's place. The
// preview also leaves in build.val_default the first values of the object that a click would make
// now. With Shift down it may move the place to where the object keeps to whole directions.
#pragma once
#include "base/types.h"
#include "figure/settings.h"
#include "figure/valeur.h"

namespace tirva {

void fil_default(TMPOINT* pointer);  // shows nothing
void fil_prop(TMPOINT* pointer);     // frame of a result's text
void fil_button(TMPOINT* pointer);
void fil_seg(TMPOINT* pointer);
void fil_vect(TMPOINT* pointer);
void fil_report(TMPOINT* pointer);  // a number's length, from a point on
void fil_angle(TMPOINT* pointer);
void fil_dr(TMPOINT* pointer);
void fil_demidr(TMPOINT* pointer);
void fil_axe(TMPOINT* pointer);
void fil_cer(TMPOINT* pointer);
void fil_poly(TMPOINT* pointer);  // triangles too
void fil_polyreg(TMPOINT* pointer);
void fil_arc(TMPOINT* pointer);
void fil_spring(TMPOINT* pointer);

// The arc from the first point through the second to the third (mode 1), or the circle through them
// (mode 2).
void arc_en_cours(const valeur& p1, const valeur& p2, const valeur& p3, int mode,
                  const global_object_settings& look);

struct PreviewState {
    short maxn_local = 12;  // most sides a regular polygon may have; 30: stars too
    bool demarre = true;    // the arc hasn't left its first point
    bool demarre2 = true;   // nor the arc that its second point fixed
    TMPOINT factice;        // where it left its first point
    int transition = 0;     // steps done from there to the pointer
};
inline PreviewState previews;

}  // namespace tirva
