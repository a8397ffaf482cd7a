#include "files/figure_files.h"

#include "figure/figure.h"
#include "figure/object.h"
#include "files/recognition.h"
#include "files/state.h"
#include "support/figure_fixture.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

struct FigureFiles : FigureTest {
    // Reads a figure; answers what saving it again writes.
    std::string reopened(const std::string& text) {
        EXPECT_TRUE(read_figure_from_file(text, ""));
        EXPECT_TRUE(mise_a_plat_figure());
        return files.file_octets;
    }
};

TEST_F(FigureFiles, SavedAgainIsTheSameText) {
    std::string text =
        "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
        "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\n"
        "Resolution: 38 ppc\r\n\r\n"
        "1: Pt, Val: 0 -0\r\ninvisible, \r\n\r\n"
        "2: Axes, Const: 1, cart, Val: 1 -0 0 1\r\ninvisible, \r\n\r\n"
        "3: Pt, Val: -4 3\r\n\r\n"
        "4: Pt, Val: 2 -1\r\n\r\n"
        "5: Seg, Const: 3,  4, \r\n\r\n";
    EXPECT_EQ(reopened(text), text);
    const object* a = build.info->first->next->next;
    EXPECT_EQ(a->values[0].h, -152);
    EXPECT_EQ(a->values[0].v, -114);
    EXPECT_EQ(build.info->count, 5u);
}

}  // namespace
}  // namespace tirva
