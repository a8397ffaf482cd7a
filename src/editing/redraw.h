// Drawing objects and whole figures into the layers, as the tool in hand wants them.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <array>
#include <vector>

namespace tirva {

// Draws an object with its label and pin as the tool in hand wants it. No device: the front
// window's.
void DrawTMObjet(DisplayDevice* device, object* obj);
void draw_plain(DisplayDevice* device, object* obj);  // for small pictures: thin, without its image

void draw_all_object(DisplayDevice* device, int layer);  // those of a layer, LAYER_
// The two halves of draw_all_object: the objects of a layer, the lowest first; and one of them.
struct drawn_object;
std::vector<drawn_object> drawing_order(int layer);
void draw(DisplayDevice* device, const drawn_object& drawn);

// What drawing settles and files hold: the ends of lines cut to their points, the frames of texts.
// Of all objects, whether or not there was time to draw them.
void settle_ends_and_frames();

// Background, traces and objects of the current figure on a device of any size and scale. Nothing
// shows of the tool in hand, the selection or the view.
void draw_clean_figure(DisplayDevice* device);

// Draws the static layer anew, or its background alone, and copies it into the moving one.
void update_offscreen(bool objects = true);
void redraw_list_only();  // draws what moves and shows it
void show_anew();         // the front view, if any, draws its figure at the next paint

// The marker in the bottom left corner that opens the construction replay: a triangle, or a square
// while the spring palette belongs to this window. Window points. It is drawn on the screen picture
// alone, so that no layer, print or export has it.
std::array<TMPOINT, 5> InitDisplayTriangle(TMFigureView* window);
void DisplayTRiangle(TMFigureView* window, TMGrafPort& port);

bool replay_is_offered(const tirva_win_info* figure);  // something was built in it
bool can_be_shown_replay(const object* obj);           // counts as a step

}  // namespace tirva
