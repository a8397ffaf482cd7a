// Writers of single pixels and runs, for devices with a pixel bitmap, which only tests make.
// Two positions are kept, so that a circle draws both halves of a row at once: the right-hand one
// (off_set) and the left-hand one (off_set_cer). Pixels outside the bitmap are passed over.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "rendering/raster_state.h"

namespace tirva {

inline constexpr dot base_dotted_style[] = {{1, 1}, {1, 2}};  // solid, dotted
inline constexpr dot dotted_for_ants = {3, 8};
inline constexpr dot dotted_for_hide = {1, 4};  // hidden objects while they are shown

constexpr bool is_solid(dot style) {
    return style.lg >= style.cycle;
}

// True when strokes on this device are written pixel by pixel.
bool has_pixels(const DisplayDevice* device);

// Starts a pattern, unless one is open. The next stroke takes it and ends it.
void open_dotted(dot style);

void INITIALISE(DisplayDevice* device, int x, int y, TMCOLOR colour);  // a figure point
// Both positions on one row of a circle, dx beside its centre and dy above. side: 0 right, 1 left,
// 2 both; a position that isn't on its side waits just outside the row.
void INITIALISE_cercle(DisplayDevice* device, double cx, double cy, int dx, int dy, int side);

void afficher();  // one pixel at the right-hand position; gaps of a pattern are written white
void afficher_pate_horizontal();  // runs across the stroke, 2t + 1 pixels
void afficher_pate_vertical();

// The writers of circles: right, left, both; of each thin, horizontal run, vertical run.
using pixel_writer = void (*)();
extern const pixel_writer affich_tab[9];

// clang-format off
inline void AVANCEDROITE() { ++raster.off_set.x; }
inline void AVANCEGAUCHE() { --raster.off_set.x; }
inline void AVANCEBAS() { ++raster.off_set.y; }
inline void AVANCEHAUT() { --raster.off_set.y; }
inline void AVANCEDROITE_gauche() { ++raster.off_set_cer.x; }
inline void AVANCEGAUCHE_gauche() { --raster.off_set_cer.x; }
inline void AVANCEDROITE_two() { AVANCEDROITE(); AVANCEGAUCHE_gauche(); }  // the halves move apart
inline void AVANCEGAUCHE_two() { AVANCEGAUCHE(); AVANCEDROITE_gauche(); }
// clang-format on
void AVANCEBAS_two();  // fills the row first while fill_circle is set

}  // namespace tirva
