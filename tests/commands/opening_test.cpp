// File > Open: what it takes, and what it refuses.
#include "app/document.h"
#include "base/files.h"
#include "support/user_at_pages.h"

#include <sys/stat.h>

namespace tirva {
namespace {

struct Opening : UserAtPages {};

TEST_F(Opening, TriesAFigureOfALaterEdition) {
    ASSERT_TRUE(write_file(folder / "later.fig",
                           "Figure Tirva Vexa vers. MS-Windows (MAC 1.50)\r\n\r\n"
                           "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\n"
                           "Resolution: 38 ppc\r\n\r\n1: Pt, Val: 1 1\r\n\r\n"));
    command(CMD_OPEN, {folder / "later.fig"});
    EXPECT_TRUE(told().empty());
    EXPECT_EQ(build.info->name, "later.fig");
}

// A figure or a page, which the program opens in a tab, is left alone.
TEST_F(Opening, TakesToolsFromTheCommandLine) {
    const std::string samples = TESTS_DIR "/files/exchange/samples/previous/";
    ASSERT_TRUE(write_file(folder / "cut.mac", read_file(samples + "height.mac")->substr(0, 400)));
    ASSERT_TRUE(write_file(folder / "page.html", "<p>"));
    const struct {
        std::string path;
        bool taken = false;
        std::size_t messages = 0;
    } cases[] = {{samples + "height.mac", true},
                 {folder / "cut.mac", true, 1},
                 {samples + "all_kinds.fig"},
                 {folder / "page.html"},
                 {folder / "none.mac"}};
    for (const auto& [path, taken, messages] : cases) {
        asking->unanswered.clear();
        EXPECT_EQ(openTools(path), taken) << path;
        EXPECT_EQ(told().size(), messages) << path;
    }
    EXPECT_NE(place_of_tool("Hauteur"), 0u);
    EXPECT_EQ(pages.size(), 1u);
}

// A pipe would keep the program waiting, and the other would fill its memory.
TEST_F(Opening, RefusesWhatIsNoFile) {
    ASSERT_EQ(mkfifo((folder / "pipe.fig").c_str(), 0600), 0);
    std::filesystem::create_symlink("/dev/zero", folder / "endless.fig");
    for (const char* name : {"pipe.fig", "endless.fig"})
        for (int order : {CMD_OPEN, CMD_READ_SESSION}) {
            command(order, {folder / name});
            EXPECT_EQ(told().size(), 1u) << name;
            EXPECT_NE(pages[0]->document()->readFromFile(folder / name, ""), "");
        }
    EXPECT_EQ(pages.size(), 1u);
}

}  // namespace
}  // namespace tirva
