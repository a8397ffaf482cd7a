// A text while it is typed: caret, selection and live values.
#include "texts/draft.h"

#include "figure/object.h"
#include "texts/records.h"
#include "texts/runs.h"

#include <gtest/gtest.h>

using namespace tirva;

namespace {

object showing(const std::string& words) {
    object value;
    value.texts = {tenew(0, 0, 50, 20, words)};
    append(value.text()->shown, words, {});
    return value;
}

TEST(Draft, NeverCutsACharacterOrALineEnd) {
    Draft draft("aé\r\n𝛼", {});
    std::vector<int> forth, back;
    for (int at = 0; at < draft.size();) forth.push_back(at = draft.after(at));
    for (int at = draft.size(); at > 0;) back.push_back(at = draft.before(at));
    EXPECT_EQ(forth, (std::vector{1, 3, 5, 9}));
    EXPECT_EQ(back, (std::vector{5, 3, 1, 0}));
    draft.select(7, 2);
    draft.replace("");
    EXPECT_EQ(draft.text(), "a");
}

TEST(Draft, KnowsWhatAWordIs) {
    const struct {
        const char *text, *word;  // round the third character
    } cases[] = {{"a 3.14.", "3.14"},        {"a 1,5, b", "1,5"}, {"“word”", "word"},
                 {"l’angle droit", "angle"}, {"a x² + 1", "x²"},  {"a été.", "été"}};
    for (const auto& c : cases) {
        const Draft draft(c.text, {});
        const int at = draft.after(draft.after(draft.after(0)));
        const int start = draft.word_start(at), end = draft.word_end(at);
        EXPECT_EQ(draft.text().substr(start, end - start), c.word) << c.text;
    }
}

TEST(Draft, NumbersItsValuesAsTheyStandAndFindsThemInWhatIsShown) {
    object first = showing("12.5 cm"), second = showing("");
    object third = showing("7");
    Draft draft("a b c", {});
    for (auto [place, value] : {std::pair(5, &third), {1, &first}, {4, &second}}) {
        draft.select(place, place);
        draft.insert_value(value);
    }
    std::vector<insert_object> included;
    EXPECT_EQ(draft.source(included).text, "a$1$ b$2$ c$3$");
    EXPECT_EQ(draft.values(), (std::vector{&first, &second, &third}));
    EXPECT_EQ(draft.shown(0, draft.size()).text, "a12.5 cm b c7");
    EXPECT_EQ(draft.to_shown(2), 8);
    EXPECT_EQ(draft.from_shown(3), 1);  // the nearer end
    EXPECT_EQ(draft.from_shown(7), 2);
    EXPECT_EQ(draft.from_shown(13), draft.size());

    draft.select(1, 5);
    draft.replace("-");
    EXPECT_EQ(draft.source(included).text, "a- c$1$");
    EXPECT_EQ(included.at(0).object, &third);
}

TEST(Draft, KnowsLettersThatWouldBeTakenForAMark) {
    const struct {
        const char* before;
        bool sound;
    } cases[] = {{"$1$ ", false}, {"$01$", false}, {"$1", false}, {"$2$ ", true}, {"5 $", true}};
    object value = showing("7");
    for (const auto& c : cases) {
        Draft draft(c.before, {});
        EXPECT_TRUE(draft.reads_back());
        draft.insert_value(&value);
        EXPECT_EQ(draft.reads_back(), c.sound) << c.before;
    }
}

TEST(Draft, AStyleHoldsForTheSelectionElseForWhatIsTypedNext) {
    const auto lower = [](text_run& run) { run.level = -1; };
    const auto levels = [](const Draft& draft) {
        std::string all;
        for (int i = 0; i < draft.size(); ++i)
            all += "_-^"[run_at(draft.shown(0, draft.size()), i).level + 1];
        return all;
    };
    Draft draft("ABC", {});
    draft.restyle(lower);
    draft.replace("1");
    draft.replace("2");
    EXPECT_EQ(levels(draft), "---__");
    draft.select(1, 2);
    draft.restyle(lower);
    draft.select(3, 3);
    draft.replace("D");
    EXPECT_EQ(levels(draft), "-_--__");
}

TEST(Draft, TakesOnlyLettersFromOutside) {
    rich_text pasted;
    append(pasted, "a\x1F\x07\tb\n\xFF\uFFFCé\r\nc\r", {});
    EXPECT_EQ(typable(pasted, true).text, "a\tb\r\né\r\nc\r\n");
    EXPECT_EQ(typable(pasted, false).text, "a b é c");
}

}  // namespace
