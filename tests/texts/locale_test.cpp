// Separators and function names in the user's language.
#include "texts/locale.h"

#include "base/screen.h"
#include "figure/file_codes.h"
#include "figure/reading.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

TEST(Locale, SeparatorsChangeOnlyWhereTheyBelongToNumbers) {
    lang.pt_decimal = ',';
    auto changed = [](void (*change)(std::string&), std::string text) {
        change(text);
        return text;
    };
    EXPECT_EQ(changed(nombre_fromUS2Lang, "3.14"), "3,14");
    EXPECT_EQ(changed(nombre_fromUS2Lang, ".5 a.b"), ",5 a.b");
    EXPECT_EQ(changed(nombre_fromLang2US, "-3,14"), "-3.14");
    EXPECT_EQ(changed(formula_fromUS2Lang, "3.14÷a"), "3,14/a");
    EXPECT_EQ(changed(formula_fromUS2Lang, ".5+min(2,5)"), ".5+min(2;5)");
}

TEST(Locale, TextsOfOtherSystemsBecomeUtf8) {
    struct {
        int system;
        const char *bytes, *text;
    } const cases[] = {
        {OS_WINDOWS, "caf\xE9 \xE6 \x80", "café pi €"},
        {OS_DOS, "caf\x82 \x91", "café pi"},
        {OS_MAC, "caf\x8E \xB9", "café π"},
    };
    for (const auto& c : cases) {
        reading.file_OS = c.system;
        EXPECT_EQ(string_fromXwithPI2Local_system_wo_PI(c.bytes), c.text);
    }
    reading.file_OS = OS_WINDOWS;
    reading.file_OS_MAC = true;
    EXPECT_EQ(string_fromXwithPI2Local_system_wo_PI("α"), "α");
}

}  // namespace
}  // namespace tirva
