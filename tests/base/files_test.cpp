// Files are written whole or not at all; the program finds its own.
#include "base/files.h"

#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>
#include <tuple>
#include <vector>

// All of the program's calls that change a file come through here, so that one can fail.
namespace {

enum fault { KILLED, FAILS_ONCE, DISK_IS_FULL };
struct {
    fault what;
    int calls_before = -1;  // none to come
    bool has_struck = false;
    bool strikes() {
        if (calls_before < 0 || calls_before-- > 0) return false;
        has_struck = true;
        if (what == KILLED) _exit(1);
        if (what == DISK_IS_FULL) calls_before = 0;
        errno = what == DISK_IS_FULL ? ENOSPC : EIO;
        return true;
    }
} disk;

}  // namespace

extern "C" {
ssize_t pwrite(int file, const void* bytes, std::size_t count, off_t at) {
    if (disk.strikes()) return -1;
    if (disk.calls_before >= 0) count = std::min<std::size_t>(count, 2000);  // it may take a part
    return syscall(SYS_pwrite64, file, bytes, count, at);
}
int ftruncate(int file, off_t size) noexcept {
    return disk.strikes() ? -1 : int(syscall(SYS_ftruncate, file, size));
}
int fsync(int file) {
    if (disk.strikes()) return -1;
    return disk.calls_before < 0 ? int(syscall(SYS_fsync, file)) : 0;  // which takes time
}
int rename(const char* from, const char* to) noexcept {
    return disk.strikes() ? -1 : int(syscall(SYS_rename, from, to));
}
}

namespace tirva {
namespace {

namespace fs = std::filesystem;

struct Files : testing::Test {
    temporary_folder folder;
    std::size_t entries() const {
        return std::size_t(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }
};

TEST_F(Files, AreReplacedWholeOrNotAtAll) {
    const std::string path = folder / "a.fig", link = folder / "link.fig";
    ASSERT_TRUE(write_file(path, "first"));
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("a.fig", link);
    ASSERT_TRUE(write_file(link, std::string("se\0cond", 7)));
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(read_file(path), std::string("se\0cond", 7));
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    fs::permissions(path, fs::perms::owner_read);
    EXPECT_EQ(write_file(path, "third"), geteuid() == 0) << "but by who may do anything";

    fs::remove(path);
    EXPECT_TRUE(write_file(link, "fourth"));
    EXPECT_TRUE(fs::is_symlink(link) && fs::exists(path));

    EXPECT_FALSE(write_file(folder / "missing" / "b.fig", "x"));
    fs::create_directory(folder / "c.fig");
    EXPECT_FALSE(write_file(folder / "c.fig", "x"));
    EXPECT_EQ(read_file(folder / "c.fig"), std::nullopt);
    EXPECT_EQ(entries(), 3u) << "nothing half written stays";

    const std::string pipe = folder / "pipe", longest = folder / std::string(255, 'a');
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_FALSE(write_file(pipe, "x"));
    EXPECT_TRUE(fs::is_fifo(pipe)) << "only files are replaced";
    EXPECT_TRUE(write_file(longest, "x"));
}

// A user saves a file that others can write, too.
struct SharedFile : Files {
    static constexpr uid_t USER = 12345;  // where the tests run as root, who may do all
    const fs::path place = folder / "place", home = folder / "home", path = place / "a.fig";
    const std::string before = std::string(3000, 'o'), after = std::string(5000, 'n');

    void put_before() {
        for (const fs::path& made : {place, home}) {
            fs::remove_all(made);
            fs::create_directory(made);
            fs::permissions(made, fs::perms::all);
        }
        std::ofstream(path) << before;
        fs::permissions(path, fs::perms(0666));
    }
    void give_to_user() { EXPECT_TRUE(geteuid() != 0 || chown(path.c_str(), USER, USER) == 0); }

    // In a process of its own; answers how that ended.
    enum { SAVED = 2, STRUCK = 4 };
    int save(fault what = KILLED, int calls_before = -1) {
        const pid_t child = fork();
        if (child == 0) {
            setenv("HOME", home.c_str(), 1);
            if (geteuid() == 0 && (setgid(USER) != 0 || setuid(USER) != 0)) _exit(0);
            disk = {what, calls_before};
            const bool saved = write_file(path, after);
            _exit((saved ? SAVED : 0) | (disk.has_struck ? STRUCK : 0));
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WEXITSTATUS(status);
    }
    std::multiset<std::string> texts() const {
        std::multiset<std::string> all;
        for (const fs::path& searched : {place, home})
            for (const auto& file : fs::directory_iterator(searched))
                all.insert(read_file(file.path()).value_or(""));
        return all;
    }

    struct road {
        const char* name;
        std::function<void()> prepare;
        bool takes_its_place;
    };
    const std::vector<road> roads{
        {"the user's own", [&] { give_to_user(); }, true},
        {"somebody else's", [] {}, geteuid() != 0},
        {"with a second name", [&] { give_to_user(), fs::create_hard_link(path, home / "b"); },
         false},
        {"in a folder for reading", [&] { fs::permissions(place, fs::perms(0555)); }, false},
    };
};

TEST_F(SharedFile, StaysWhoseItIs) {
    for (const auto& [name, prepare, takes_its_place] : roads) {
        SCOPED_TRACE(name);
        put_before();
        prepare();
        const bool notes = setxattr(path.c_str(), "user.note", "mine", 4, 0) == 0;
        struct stat was, is;
        ASSERT_EQ(stat(path.c_str(), &was), 0);
        EXPECT_EQ(save(), SAVED);
        ASSERT_EQ(stat(path.c_str(), &is), 0);
        EXPECT_EQ(read_file(path), after);
        EXPECT_EQ(std::tuple(is.st_uid, is.st_gid, is.st_mode, is.st_nlink),
                  std::tuple(was.st_uid, was.st_gid, was.st_mode, was.st_nlink));
        EXPECT_EQ(is.st_ino != was.st_ino, takes_its_place);
        char note[4];
        EXPECT_EQ(getxattr(path.c_str(), "user.note", note, 4), notes ? 4 : -1);
        EXPECT_EQ(texts().size(), is.st_nlink) << "no copy stays";
    }
}

TEST_F(SharedFile, IsWholeAfterAFaultAtAnyMoment) {
    for (const auto& [name, prepare, takes_its_place] : roads)
        for (const fault what : {KILLED, FAILS_ONCE, DISK_IS_FULL})
            for (int call = 0, ended = STRUCK; ended != SAVED; ++call) {
                SCOPED_TRACE(testing::Message() << name << ", fault " << what << ", call " << call);
                put_before();
                prepare();
                const auto former = texts();
                ended = save(what, call);
                const std::string now = read_file(path).value();
                const auto left = texts();
                EXPECT_TRUE(left.contains(before) || left.contains(after));
                if (what == FAILS_ONCE) {
                    EXPECT_EQ(now, ended & SAVED ? after : before);
                    EXPECT_EQ(left.size(), former.size()) << "no copy stays";
                }
                ASSERT_LT(call, 100);
            }
}

TEST_F(Files, StreamsKeepTheirWin32Manners) {
    const std::string path = folder / "stream";
    EXPECT_EQ(CreateFile(path, 0), INVALID_HANDLE_VALUE);
    EXPECT_EQ(CreateFile(path, GENERIC_READ), INVALID_HANDLE_VALUE);
    HANDLE file = CreateFile(path, GENERIC_READ | GENERIC_WRITE);
    std::size_t done = 42;
    EXPECT_TRUE(ReadFile(file, nullptr, 0, &done));
    EXPECT_EQ(done, 42u);
    EXPECT_TRUE(WriteFile(file, "abc", 3, &done));
    EXPECT_EQ(GetFileSize(file), 3);
    char c;
    EXPECT_FALSE(ReadFile(file, &c, 1, &done)) << "stands at the end";
    EXPECT_TRUE(CloseHandle(file));
    for (auto [a, b] : {std::pair("a", "b"), std::pair("a/", "/b"), std::pair("a/", "b")}) {
        std::string joined = a;
        PathAppend(joined, b);
        EXPECT_EQ(joined, "a/b");
    }
}

TEST_F(Files, OfTheProgramAreFoundBesideIt) {
    EXPECT_TRUE(fs::exists(addApplicationPath("version.plist")));
    EXPECT_FALSE(getVersion("BuildVersion").empty());
    EXPECT_EQ(getVersion("Nothing"), "");
}

}  // namespace
}  // namespace tirva
