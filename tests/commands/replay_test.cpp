// The construction shown again, step by step.
#include "commands/replay.h"

#include "figure/macro_state.h"
#include "macros/definition.h"
#include "macros/execution.h"
#include "support/user_at_pages.h"
#include "texts/records.h"

namespace tirva {
namespace {

struct Replay : UserAtPages {
    // The numbers of the objects that these items lead to, from the last one.
    std::vector<std::uint32_t> steps(std::vector<int> items, std::deque<std::string> answers = {}) {
        std::vector<std::uint32_t> reached;
        work = [&](Form& form) {
            for (int item : items) {
                if (item == REPLAY_MACRO_STEPS) form.setDlgItemInt(item, 1);
                push(form, item);
                reached.push_back(macros.obj_en_replay->index);
            }
            return false;
        };
        command(CMD_REPLAY, std::move(answers));
        EXPECT_FALSE(build.info->last->flags & FLAG_MOVING);
        return reached;
    }
    using at = std::vector<std::uint32_t>;
    static constexpr int FIRST = REPLAY_FIRST, BACK = REPLAY_BACK, ON = REPLAY_FORWARD,
                         INSIDE = REPLAY_MACRO_STEPS;

    object *a = point(0, 0), *b = point(100, 0);  // 3 and 4
};

TEST_F(Replay, PassesOverWhatIsHiddenAndStopsAtTheEnds) {
    make(classe_milieu, {a, b})->settings.visible = false;
    make(classe_segment, {a, b});
    EXPECT_EQ(steps({ON, BACK, BACK, BACK, ON, ON, FIRST, REPLAY_LAST}),
              (at{6, 4, 3, 3, 4, 6, 3, 6}));
    a->settings.visible = false;
    a->prev->settings.visible = true;  // the axes are no step
    EXPECT_EQ(steps({BACK, BACK, ON}), (at{4, 4, 6}));
    sendCurrentToolAction(0x8A0001);  // Hide/Show
    EXPECT_EQ(steps({BACK, BACK, BACK}), (at{5, 4, 3}));
}

TEST_F(Replay, ShowsTheStepsOfMacrosAfterThePasswords) {
    object* quarter = make(classe_milieu, {a, make(classe_milieu, {a, b})});
    build.info->initial_objects = {{a}, {b}};
    build.info->final_objects = {{quarter}};
    construct_class* macro = define_macro([](construct_class& named) {
        named.name = "Quarter";
        named.password = "tool";
        return macro_naming::named;
    });
    build.info->constituents = {{point(0, 50)}, {b}};
    build.default_const = macro;
    ASSERT_EQ(executer_macro(0, true)->index, 9u);

    EXPECT_EQ(steps({BACK}), at{7});
    EXPECT_EQ(steps({INSIDE, BACK, ON, BACK}, {"wrong"}), (at{9, 7, 9, 7}));
    EXPECT_TRUE(told().empty()) << "asked once";
    macro->password_state = PASSWORD_NOT_ASKED;
    EXPECT_EQ(steps({INSIDE, BACK}, {"tool"}), (at{9, 8}));
    EXPECT_EQ(steps({BACK}), at{7}) << "each replay begins without them";

    build.info->password = "__sealed_entirely__";
    EXPECT_EQ(steps({INSIDE, BACK}), (at{9, 7}));
    EXPECT_TRUE(told().empty());
    build.info->password = "figure";
    EXPECT_EQ(steps({INSIDE, BACK}, {"tool"}), (at{9, 7}));
    EXPECT_EQ(steps({INSIDE, BACK}, {"figure"}), (at{9, 8}));
}

TEST_F(Replay, DescribesAStepInOneLine) {
    a->texts = {tenew(0, 0, 0, 0, "αβγδεζηθι")};
    b->texts = {tenew(0, 0, 0, 0, "B")};
    object* half = make(classe_milieu, {a, b});
    build.nb_needed_val = 6;
    object* polygon = make(classe_polygone, {b, half, point(1, 9), point(9, 9), point(9, 5)});
    EXPECT_EQ(build_string_for_obj(a), "αβγδ...:Point  (first step)");
    EXPECT_EQ(build_string_for_obj(half), "Midpoint αβγδεζηθ..., B");
    EXPECT_EQ(build_string_for_obj(polygon), "Polygon B, point _, point _, point _... (last step)");
}

}  // namespace
}  // namespace tirva
