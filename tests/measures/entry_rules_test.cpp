// What may be typed as a number or an expression.
#include "measures/entry_rules.h"

#include "base/screen.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(EntryRules, SteppingFollowsTheSelectedDigits) {
    lang.pt_decimal = '.';
    lang.sep_milliers = ' ';
    const struct {
        const char* text;
        int start, end;
        bool down;
        const char* result;
        int new_start, new_end;
    } cases[] = {
        {"12.50", 4, 4, false, "12.60", 3, 4},
        {"9", 0, 1, false, "10", 1, 2},
        {"10", 1, 2, true, "9", 0, 1},
        {"0.5", 2, 3, true, "0.4", 2, 3},
        {"-0.1", 3, 4, false, "0.0", 2, 3},
        {"0", 0, 1, true, "-1", 1, 2},
        {"123", 1, 3, false, "134", 1, 3},
        {"", 0, 0, false, "1", 0, 1},
        {"-5", 0, 0, false, "-4", 1, 2},
        {"12 345.5", 1, 2, false, "13 345.5", 1, 2},
        {"9 999", 4, 5, false, "10 000", 5, 6},
        {"1 000", 4, 5, true, "999", 2, 3},
        {"12345678901234567", 0, 1, false, "22345678901234500", 0, 1},
    };
    for (const auto& c : cases) {
        std::string text = c.text;
        int start = c.start, end = c.end;
        TraitementNombre(text, start, end, c.down);
        EXPECT_EQ(text, c.result) << c.text;
        EXPECT_EQ(start, c.new_start) << c.text;
        EXPECT_EQ(end, c.new_end) << c.text;
    }
}

TEST(EntryRules, ProductsNeedNoSign) {
    const struct {
        const char* formula;
        char next;
        bool sign;
    } cases[] = {{"2", 'x', true},  {"2", '(', true},   {")", '(', true},      {")", 'x', true},
                 {"2", 'e', false}, {"2", 'E', false},  {"x", 'y', true},      {"x", '2', true},
                 {"e", '2', false}, {"E", '2', false},  {"log10", '(', false}, {"s", 'i', false},
                 {"", 'x', false},  {"2+", 'x', false}, {"é", 'x', false}};
    for (const auto& c : cases)
        EXPECT_EQ(_must_insert_multiply_Mac(c.formula, 99, c.next), c.sign) << c.formula << c.next;
}
