#include "base/files.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <map>

namespace tirva {
namespace fs = std::filesystem;
namespace {

struct descriptor {
    explicit descriptor(int opened) : number(opened) {}
    ~descriptor() {
        if (number >= 0) close(number);
    }
    descriptor(const descriptor&) = delete;
    const int number;
};

// All that a file holds from now on, on the disk when it answers true.
bool fill(int file, std::string_view bytes) {
    for (std::size_t done = 0; done < bytes.size();) {
        const ssize_t n = pwrite(file, &bytes[done], bytes.size() - done, off_t(done));
        if (n == 0 || (n < 0 && errno != EINTR)) return false;
        if (n > 0) done += std::size_t(n);
    }
    return ftruncate(file, off_t(bytes.size())) == 0 && fsync(file) == 0;
}

// A file of a new name, which goes again unless it is kept.
struct new_file {
    explicit new_file(const std::string& beginning, const std::string& end = {})
        : path(beginning + "XXXXXX" + end), out(mkstemps(path.data(), int(end.size()))) {}
    ~new_file() {
        if (out.number >= 0 && !kept) std::remove(path.c_str());
    }
    bool keep() { return kept = true; }

    std::string path;
    const descriptor out;

private:
    bool kept = false;
};

// Access lists and what else others have noted on a file.
std::map<std::string, std::string> attributes_of(const std::string& path) {
    const auto filled = [](auto read) {
        std::string text(std::size_t(std::max<ssize_t>(read(nullptr, 0), 0)), '\0');
        text.resize(std::size_t(std::max<ssize_t>(read(text.data(), text.size()), 0)));
        return text;
    };
    std::map<std::string, std::string> all;
    const std::string names =
        filled([&](char* to, std::size_t size) { return listxattr(path.c_str(), to, size); });
    for (std::size_t at = 0; at < names.size(); at = names.find('\0', at) + 1) {
        const char* name = &names[at];
        all[name] = filled(
            [&](char* to, std::size_t size) { return getxattr(path.c_str(), name, to, size); });
    }
    return all;
}

// Whose a file is and who may use it goes over to the one that will replace it. False where that
// can't be.
bool carry_over(const std::string& from, const struct stat& former, const std::string& to) {
    if (chown(to.c_str(), former.st_uid, former.st_gid) != 0) return false;
    const auto wanted = attributes_of(from), given = attributes_of(to);  // by the folder
    for (const auto& [name, value] : given)
        if (!wanted.contains(name)) removexattr(to.c_str(), name.c_str());
    for (const auto& [name, value] : wanted)
        if (const auto has = given.find(name); has == given.end() || has->second != value)
            setxattr(to.c_str(), name.c_str(), value.data(), value.size(), 0);
    struct stat now;
    return chmod(to.c_str(), former.st_mode & 07777) == 0 && stat(to.c_str(), &now) == 0 &&
           now.st_mode == former.st_mode && attributes_of(to) == wanted;
}

void give_usual_mode(int file) {
    const mode_t mask = umask(0);
    umask(mask);
    fchmod(file, 0666 & ~mask);
}

// Meanwhile a complete copy lies beside the file, or in the user's own folder. It stays when the
// program is killed, or the disk gives neither the new nor the old text back.
bool write_in_place(const fs::path& target, std::string_view bytes) {
    const descriptor out(open(target.c_str(), O_WRONLY | O_CLOEXEC));
    const auto former = read_file(target);
    if (out.number < 0 || !former) return false;
    const char* home = std::getenv("HOME");
    for (const fs::path& folder : {target.parent_path(), fs::path(home ? home : "")}) {
        new_file copy(folder / "Tirva-", target.extension());
        if (copy.out.number < 0) continue;
        if (!fill(copy.out.number, bytes)) return false;
        if (fill(out.number, bytes)) return true;
        if (!fill(out.number, *former)) copy.keep();
        return false;
    }
    return false;
}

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

file_stamp stamp_of(const std::string& path) {
    struct stat file;
    if (stat(path.c_str(), &file) != 0) return {};
    return {.time = file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec,
            .size = file.st_size,
            .device = file.st_dev,
            .inode = file.st_ino};
}

std::optional<std::string> read_file(const std::string& path) {
    constexpr off_t LARGEST = 512 << 20;  // some files of the system tell no size and never end
    // A pipe is opened without waiting for who writes into it.
    const descriptor in(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat about;
    if (in.number < 0 || fstat(in.number, &about) != 0) return {};
    if (!S_ISREG(about.st_mode) || about.st_size > LARGEST) {
        errno = S_ISREG(about.st_mode) ? EFBIG : S_ISDIR(about.st_mode) ? EISDIR : ENOTSUP;
        return {};
    }
    std::string bytes;
    char buffer[1 << 16];
    while (const ssize_t n = read(in.number, buffer, sizeof buffer)) {
        if (n < 0 && errno == EINTR) continue;
        if (n < 0) return {};
        bytes.append(buffer, std::size_t(n));
        if (off_t(bytes.size()) > LARGEST) {
            errno = EFBIG;
            return {};
        }
    }
    return bytes;
}

bool write_file(const std::string& path, std::string_view bytes) {
    std::error_code error;
    fs::path target = fs::weakly_canonical(path, error);
    if (error) target = path;
    if (fs::is_symlink(target, error))  // to a file that isn't there
        target = target.parent_path() / fs::read_symlink(target, error);
    struct stat former;
    const bool exists = stat(target.c_str(), &former) == 0;
    // Something else than a file, a device perhaps, is no place for one; nor is a protected file.
    if (exists && (!S_ISREG(former.st_mode) || access(target.c_str(), W_OK) != 0)) return false;

    if (new_file made(target.parent_path() / ".tirva."); made.out.number >= 0) {
        if (!exists) give_usual_mode(made.out.number);
        if (!exists || (former.st_nlink == 1 && carry_over(target, former, made.path))) {
            if (!fill(made.out.number, bytes)) return false;
            if (std::rename(made.path.c_str(), target.c_str()) == 0) return made.keep();
        }
    }
    return exists && write_in_place(target, bytes);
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
