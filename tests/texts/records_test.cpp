// Text records, and the marks that stand for values.
#include "texts/records.h"

#include "figure/codes.h"
#include "figure/object.h"
#include "figure/types.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(TextRecords, MarksAreNumbersBetweenDollars) {
    const struct {
        const char* text;
        int number, length;
    } cases[] = {{"$12$ cm", 12, 4}, {"$12 cm", 0, 0}, {"$x$", 0, 0},          {"$0$", 0, 3},
                 {"$", 0, 0},        {"12$", 0, 0},    {"$99999999999$", 0, 0}};
    for (const auto& c : cases) {
        int length = -1;
        EXPECT_EQ(index_object_mark(c.text, length), c.number) << c.text;
        EXPECT_EQ(length, c.length) << c.text;
    }
}

TEST(TextRecords, MarkNumbersOnlyGrow) {
    object a, b;
    std::vector<insert_object> list;
    EXPECT_EQ(new_insert_object(&a, list), 1);
    list.push_back({.object = &a, .number = 4});
    list.push_back({.object = &b, .number = 2});
    EXPECT_EQ(new_insert_object(&b, list), 5);
    EXPECT_EQ(search_insert_obj(0, &b, list), &list[2]);
}

TEST(TextRecords, AHitInsideATextMayMeanWhatItShows) {
    object text, point, number;
    text.type = &text_type;
    point.type = &point_type;
    text.included = {{.object = &number, .number = 3}};
    EXPECT_EQ(included_object_selected(&text, PART_TEXT + 3), &number);
    EXPECT_EQ(included_object_selected(&text, PART_AS_LINE | (PART_TEXT + 3)), &number);
    EXPECT_EQ(included_object_selected(&text, PART_TEXT + 2), &text);
    EXPECT_EQ(included_object_selected(&text, PART_TEXT), &text);
    EXPECT_EQ(included_object_selected(&point, PART_TEXT + 3), &point);
}
