#include "platform/resources.h"

#include <cstdlib>
#include <filesystem>

#include <dlfcn.h>

namespace tirva {

std::string resource_path(const std::string& name) {
    static const std::filesystem::path folder = [] {
        if (auto* named = std::getenv("TIRVA_RESOURCES")) return std::filesystem::path(named);
        Dl_info here{};
        dladdr(reinterpret_cast<void*>(&resource_path), &here);
        return std::filesystem::canonical(here.dli_fname).parent_path() / "resources";
    }();
    return (folder / name).string();
}

}  // namespace tirva
