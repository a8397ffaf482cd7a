#include "base/files.h"

#include <dlfcn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace tirva {
namespace fs = std::filesystem;
namespace {

struct closer {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using file = std::unique_ptr<std::FILE, closer>;

// The folder of the program or plug-in that this code is part of.
fs::path own_folder() {
    Dl_info info;
    std::error_code none;
    fs::path binary;
    if (dladdr(reinterpret_cast<void*>(&own_folder), &info)) binary = info.dli_fname;
    // A program names itself as it was started, perhaps without its folder.
    if (binary.extension() != ".so") binary = "/proc/self/exe";
    return fs::canonical(binary, none).parent_path();
}

std::string GetApplicationPackagePathFromBundle() {
    const char* chosen = std::getenv("TIRVA_RESOURCES");
    fs::path folder = chosen ? fs::path(chosen) : own_folder() / "resources";
    std::error_code none;
    if (!chosen && !fs::exists(folder, none))  // installed in lib/tirva
        folder = own_folder().parent_path().parent_path() / "share/tirva/resources";
    return fs::is_directory(folder, none) ? folder.string() : std::string();
}

}  // namespace

std::optional<std::string> read_file(const std::string& path) {
    file in(std::fopen(path.c_str(), "rb"));
    if (!in) return {};
    std::string bytes;
    char buffer[1 << 16];
    while (std::size_t n = std::fread(buffer, 1, sizeof buffer, in.get())) bytes.append(buffer, n);
    if (std::ferror(in.get())) return {};  // a folder opens, but can't be read
    return bytes;
}

bool write_file(const std::string& path, std::string_view bytes) {
    std::error_code error;
    fs::path target = fs::weakly_canonical(path, error);
    if (error) target = path;
    if (fs::is_symlink(target, error))  // to a file that isn't there
        target = target.parent_path() / fs::read_symlink(target, error);
    // Something else than a file, a device perhaps, is no place for one; nor is a protected file.
    if (fs::exists(target, error) &&
        (!fs::is_regular_file(target, error) || access(target.c_str(), W_OK) != 0))
        return false;
    std::string part = target.parent_path() / ".tirva.XXXXXX";
    const int descriptor = mkstemp(part.data());
    if (descriptor < 0) return false;
    struct stat old;
    const mode_t mask = umask(0);
    umask(mask);
    fchmod(descriptor, stat(target.c_str(), &old) == 0 ? old.st_mode & 0777 : 0666 & ~mask);
    std::FILE* out = fdopen(descriptor, "wb");
    bool written = std::fwrite(bytes.data(), 1, bytes.size(), out) == bytes.size();
    written = std::fflush(out) == 0 && fsync(descriptor) == 0 && written;
    written = std::fclose(out) == 0 && written;
    if (written && std::rename(part.c_str(), target.c_str()) == 0) return true;
    std::remove(part.c_str());
    return false;
}

std::string addApplicationPath(const std::string& name) {
    std::string folder = GetApplicationPackagePathFromBundle();
    return folder.empty() ? folder : folder + "/" + name;
}

std::string getVersion(const std::string& key) {
    const std::string text = read_file(addApplicationPath("version.plist")).value_or("");
    const std::string before = "<string>", after = "</string>";
    std::size_t at = text.find("<key>" + key + "</key>");
    std::size_t start = text.find(before, at), end = text.find(after, start);
    if (at == std::string::npos || end == std::string::npos) return {};
    start += before.size();
    return text.substr(start, end - start);
}

HANDLE CreateFile(const std::string& path, unsigned access) {
    const char* mode = access == GENERIC_READ                     ? "rb"
                       : access == GENERIC_WRITE                  ? "wb"
                       : access == (GENERIC_READ | GENERIC_WRITE) ? "w+b"
                                                                  : nullptr;
    HANDLE file = mode ? std::fopen(path.c_str(), mode) : nullptr;
    return file ? file : INVALID_HANDLE_VALUE;
}

bool CloseHandle(HANDLE file) {
    return file && std::fclose(file) == 0;
}

std::int64_t GetFileSize(HANDLE file) {
    if (!file) return -1;
    const off_t place = ftello(file);
    if (fseeko(file, 0, SEEK_END) != 0) return -1;
    const off_t size = ftello(file);
    return fseeko(file, place, SEEK_SET) == 0 ? size : -1;
}

bool ReadFile(HANDLE file, void* buffer, std::size_t count, std::size_t* done) {
    if (!file || !done) return false;
    return count == 0 || (*done = std::fread(buffer, 1, count, file)) > 0;
}

bool WriteFile(HANDLE file, const void* buffer, std::size_t count, std::size_t* done) {
    if (!file || !done) return false;
    return count == 0 || (*done = std::fwrite(buffer, 1, count, file)) > 0;
}

void PathAppend(std::string& path, std::string_view more) {
    if (!path.ends_with('/')) path += '/';
    if (more.starts_with('/')) more.remove_prefix(1);
    path += more;
}

}  // namespace tirva
