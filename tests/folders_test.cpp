// The folders of src/ are a stack: each includes only itself and those before it, and the kernel
// knows no Qt.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <string>

namespace {

using std::filesystem::path;

const std::string folders[] = {
    "base",     "platform",  "figure",  "rendering", "texts",  "kinds",       "conics",
    "measures", "editing",   "toolbox", "tools",     "macros", "interaction", "files",
    "commands", "catalogue", "qt",      "panels",    "app",    "plugin",      "host"};

// Loops that are real; docs/ARCHITECTURE.md says why.
const std::set<std::pair<path, path>> loops = {{"editing/attributes.cpp", "interaction/drag.h"},
                                               {"tools/calculator.cpp", "interaction/choice.h"},
                                               {"tools/text_handlers.cpp", "interaction/choice.h"}};

const std::string* folder_of(const path& file) {
    return std::ranges::find(folders, file.begin()->string());
}

TEST(Folders, IncludeOnlyWhatStandsBeforeThem) {
    const path source = path(PROJECT_DIR) / "src";
    const std::regex include(R"re(^\s*#\s*include\s*(?:<(Q.*)>|"(.*)").*)re");
    auto not_seen = loops;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
        if (!entry.is_regular_file()) continue;
        const path file = entry.path().lexically_relative(source);
        EXPECT_NE(folder_of(file), std::end(folders)) << file << ": its folder has no place";
        std::ifstream in(entry.path());
        std::smatch found;
        int number = 1;
        for (std::string line; std::getline(in, line); ++number) {
            if (!line.starts_with('#') || !std::regex_match(line, found, include)) continue;
            const path header = found[1].matched ? "qt" : found[2].str();
            if (folder_of(header) > folder_of(file) && !not_seen.erase({file, header}))
                ADD_FAILURE() << file.string() << ':' << number << ": " << line;
        }
    }
    for (const auto& [file, header] : not_seen)
        ADD_FAILURE() << file << " no longer includes " << header << ": take it off the list";
}

}  // namespace
