// The current figure, the construction in progress, and what new objects look like.
#pragma once
#include "figure/construction.h"
#include "figure/figure.h"
#include "figure/settings.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

namespace tirva {

struct BuildState {
    tirva_win_info* info = nullptr;                         // the figure all calls work on, or null
    std::vector<std::shared_ptr<construct_class>> Tclasse;  // every class, in order of registration
    construct_class* default_const = nullptr;               // the class being built, or null
    std::uint32_t objects_made = 0;                         // in all figures
    std::array<valeur, 5> val_default;                      // first values of the next object
    unsigned short nb_needed_val = 0;                       // how many values it has
    std::optional<point_param> info_suppl_spring;           // where the next spring holds
    std::optional<formula_choices> made_with;               // the next formula, where not as usual
    std::optional<double> line_reach;  // of the next line cut to its one point, beyond it, cm

    bool drag_en_cours = false;       // a drag or animation runs
    object* liste_deplace = nullptr;  // first object that moves, null when none does
    TMRECT FullDrawingPage{-2000, -2000, 2000, 2000};
    int lieu_en_cours = 0;  // above 0 while loci are computed: no texts, no snapping
    valeur point_pres;      // place for INTER_NEAR
};
inline BuildState build;

struct DefaultsState {
    std::array<global_object_settings, 17> def_sett;  // SETT_: what new objects look like
    global_object_settings def_button_sett;
    global_object_settings* current_settings = nullptr;  // the slot the tool uses
    global_object_settings current_settings_tool{
        // the attribute palette's own; it begins with a light fill and with dots
        .settings = {.FillColor = 0xF0E68C, .dot_style = {5, 8}}};
    std::array<dot, 3> predef_dotted_style{{{1, 1}, {5, 8}, {8, 14}}};
    short TOLERANCE = 7;           // hit tolerance, pixels
    bool manage_infinity = false;  // points at infinity count
    bool manage_ptsur = false;     // clicks make points on objects
    bool bitmap_copy = false;      // copying puts a picture on the clipboard too
    car_info cursor_font, menu_font;
};
inline DefaultsState defaults;

}  // namespace tirva
