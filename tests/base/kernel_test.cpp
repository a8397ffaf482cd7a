// The kernel knows Qt and the windows only through the abstract classes of src/platform.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <string>

namespace {

using std::filesystem::path;

const char* const window_folders[] = {"platform/qt", "app", "panels", "plugin", "host"};

bool is_kernel(const path& file) {
    const std::string place = file.generic_string();
    for (const char* folder : window_folders)
        if (place.starts_with(std::string(folder) + "/")) return false;
    return true;
}

TEST(Kernel, IncludesNoQt) {
    const path source = path(PROJECT_DIR) / "src";
    const std::regex include(R"re(^\s*#\s*include\s*(?:<(Q.*)>|"(.*)").*)re");
    int files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
        const path file = entry.path().lexically_relative(source);
        if (!entry.is_regular_file() || !is_kernel(file)) continue;
        ++files;
        std::ifstream in(entry.path());
        std::smatch found;
        for (std::string line; std::getline(in, line);) {
            if (!std::regex_match(line, found, include)) continue;
            EXPECT_TRUE(!found[1].matched && is_kernel(found[2].str())) << file << ": " << line;
        }
    }
    EXPECT_GT(files, 200);
}

}  // namespace
