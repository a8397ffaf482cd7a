// Telling from its first bytes what wrote a file.
#include "files/recognition.h"

#include "figure/file_codes.h"
#include "figure/reading.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

TEST(Recognition, TellsKindAndOrigin) {
    struct {
        std::string bytes;
        int kind, version, system;
        bool ours;
        double edition;
    } const cases[] = {
        {"Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n", FILE_FIGURE, VERSION_CURRENT,
         OS_WINDOWS, true, 1.4},
        {"FIGURE TirvaZev vers. MS-Windows 1.0\r\n", FILE_FIGURE, VERSION_OLD_TEXT, OS_WINDOWS,
         false, 1},
        {"Macro Tirva Vexa vers. MacOS 1.2\r\n", FILE_MACRO, VERSION_CURRENT, OS_MAC, false, 1.2},
        {"Figure Tirva Vexa vers. MS-Windows 1.5\r\n", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS,
         false, 1.5},
        {"Figure Tirva Vexa vers. 1.0\r\n", FILE_FIGURE, VERSION_CURRENT, OS_MAC, false, 1},
        {"Figure Tirva Vexa vers. 1.2\r\n", FILE_UNKNOWN, VERSION_CURRENT, OS_MAC, false, 1.2},
        {"Menus Tirva Zev vers. DOS 1.0\r\n", FILE_MENUS, VERSION_OLD_TEXT, OS_DOS, false, 1},
        {"Situations Tirva Zev vers. MS-Windows 1.0\r\n", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS,
         false, 0},
        {"Figure Tirva Vexa vers. MS-Windows", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS, false, 0},
        {"Figure Tirva", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS, false, 0},
        {std::string(99, 'x') + "figure version 1.7\r\nabc", FILE_FIGURE, VERSION_OLD_BINARY,
         OS_DOS, false, 1},
        {std::string(100, 'x') + "figure version 1.7\r\nabc", FILE_UNKNOWN, VERSION_CURRENT,
         OS_WINDOWS, false, 0},
        {"Prefs Tirva Vexa vers. MS-Windows 1.0\r\n", FILE_PREFERENCES, VERSION_OLD_TEXT,
         OS_WINDOWS, false, 1},
        {"<html>a page of the server</html>", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS, false, 0},
        {"", FILE_UNKNOWN, VERSION_CURRENT, OS_WINDOWS, false, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.bytes);
        EXPECT_EQ(which_file_type(c.bytes), c.kind);
        EXPECT_EQ(reading.file_version, c.version);
        EXPECT_EQ(reading.file_OS, c.system);
        EXPECT_EQ(reading.file_OS_MAC, c.ours);
        EXPECT_EQ(reading.file_version_nb, c.edition);
    }
}

}  // namespace
}  // namespace tirva
