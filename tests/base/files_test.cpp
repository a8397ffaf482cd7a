// Files are written whole or not at all; the program finds its own.
#include "base/files.h"

#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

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
