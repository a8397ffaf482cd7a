// An empty folder that goes with the test.
#pragma once
#include <unistd.h>

#include <filesystem>
#include <string>

namespace tirva {

struct temporary_folder : std::filesystem::path {
    temporary_folder()
        : path(std::filesystem::temp_directory_path() / ("tirva_" + std::to_string(getpid()))) {
        std::filesystem::create_directory(*this);
    }
    ~temporary_folder() { std::filesystem::remove_all(*this); }
    temporary_folder(const temporary_folder&) = delete;
};

}  // namespace tirva
