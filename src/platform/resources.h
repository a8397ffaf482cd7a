// The files that come with the program: languages, cursors, icons, templates.
#pragma once
#include <string>

namespace tirva {

// They lie in "resources" beside the library, or where TIRVA_RESOURCES says.
std::string resource_path(const std::string& name);

}  // namespace tirva
