// The construction classes of the program, in the order whose numbers files and menus keep.
#pragma once

namespace tirva {

// Fills build.Tclasse and the default settings; once, at start.
void init_constructions_methods();

// Names and help of kinds and classes; again after each change of language.
void init_constructions_strings();

}  // namespace tirva
