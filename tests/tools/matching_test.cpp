// Finding the method that fits the clicks so far.
#include "tools/matching.h"

#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/state.h"

#include <gtest/gtest.h>

using namespace tirva;

namespace {

using types = std::vector<unsigned short>;

struct pick {
    unsigned short type;
    short first, last;  // complete methods after this pick
};
struct matching_case {
    const char* name;
    std::vector<types> methods;
    std::vector<pick> picks;
};

}  // namespace

TEST(Matching, EveryPickIsOfferedToAllMethods) {
    const matching_case cases[] = {
        {"two points", {{1, 1}}, {{1, -1, -1}, {1, 0, 0}}},
        {"a line rules out two points", {{1, 7}, {1, 1}}, {{1, -1, -1}, {7, 0, 0}, {1, -1, -1}}},
        {"a group takes one object",
         {{PARENT_ONE_OF | 2, 7, 8, 1}},
         {{7, -1, -1}, {8, -1, -1}, {1, -1, -1}}},
        {"a group and another place", {{PARENT_ONE_OF | 2, 7, 8, 8}}, {{8, -1, -1}, {8, 0, 0}}},
        {"any number",
         {{PARENT_ANY_NUMBER, 17}},
         {{17, 0, 0}, {17, 0, 0}, {1, -1, -1}, {17, -1, -1}}},
        {"any straight object, any side",
         {{PARENT_STRAIGHT}, {PARENT_SIDE}, {10}},
         {{TYPE_SEGMENT, 0, 1}}},
        {"lines are no sides", {{PARENT_STRAIGHT}, {PARENT_SIDE}}, {{TYPE_LINE, 0, 0}}},
        {"any order", {{1, 10}}, {{10, -1, -1}, {1, 0, 0}}},
    };
    for (const auto& c : cases)
        for (bool first : {true, false}) {
            SCOPED_TRACE(std::string(c.name) + (first ? ", first" : ", last"));
            construct_class construction;
            for (const types& t : c.methods)
                construction.methods.push_back(
                    std::make_shared<construct_method>(construct_method{.types = t}));
            for (const pick& p : c.picks) {
                object_type type{.number = p.type};
                object obj;
                obj.type = &type;
                EXPECT_EQ(search_method(&construction, &obj, 0, first, false),
                          first ? p.first : p.last);
            }
        }
}

TEST(Matching, RemembersWhatFilledThePlaces) {
    tirva_win_info figure;
    build.info = &figure;
    object_type point{.number = TYPE_POINT}, line{.number = TYPE_LINE};
    object a, b;
    a.type = &line;
    b.type = &point;
    construct_class construction;
    construction.methods.push_back(
        std::make_shared<construct_method>(construct_method{.types = {1, 7}}));
    search_method(&construction, &a, 3, true, true);
    search_method(&construction, &b, 0, true, true);
    const auto& slots = figure.method_slots.at(construction.methods[0].get());
    ASSERT_EQ(slots.size(), 2u);
    EXPECT_EQ(slots[0].obj, &b);
    EXPECT_EQ(slots[1].obj, &a);
    EXPECT_EQ(slots[1].part, 3);
}
