// Documents: figures that are opened, saved and closed.
#include "app/document.h"

#include "base/files.h"
#include "base/screen.h"
#include "figure/store.h"
#include "files/management.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"

namespace tirva {
namespace {

struct Documents : FigureInAPage {
    temporary_folder folder;

    std::string saved() {
        EXPECT_TRUE(page->save(folder / "saved.fig"));
        return read_file(folder / "saved.fig").value_or("");
    }
};

const std::string heading =
    "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
    "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\n"
    "Resolution: 38 ppc\r\n\r\n";

// Numbers, formulas and coordinates are written as the new language does.
TEST_F(Documents, SurviveAChangeOfLanguage) {
    const std::string place =
        "\r\nTP:  0,  0, TS:  1,  1\r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n";
    ASSERT_TRUE(write_file(
        folder / "a.fig",
        heading + "1: Num, Val: 0 0 1.5, nA, nP, \r\nNbD:2, nFD, WU, \r\n1.5" + place +
            "2: Formula, Const: 1, Val: 0 0 3.75, nA, nP, \r\nNbD:2, nFD, WU, \r\n2.5*min(a,2.5)" +
            place + "3: Exp_num, Val: 0 0 0, nA, nP, \r\n\"1.5*x\"" + place +
            "4: Text, inc.elmts: 1,  1, Val: 0 0 0, nA, nP, \r\n\"(\"#,\"#)\"" + place));
    auto speak = [](char point, char separator) {
        lang.pt_decimal = point;
        lang.sep_coord = separator;
    };
    speak(',', ';');
    ASSERT_EQ(page->document()->readFromFile(folder / "a.fig", ""), "");
    const std::string text = saved();
    EXPECT_NE(text.find("2.5*min(a,2.5)"), std::string::npos);
    page->document()->convertUSproc();
    speak('.', ',');
    page->document()->convertLanguageproc();
    EXPECT_EQ(page->figureView()->info()->last->text()->text, "($1$,$2$)");
    EXPECT_EQ(saved(), text);
}

TEST_F(Documents, AreSavedUnderNamesOfFigures) {
    auto& answers = static_cast<QtSystem&>(*sys).answers;
    const std::string photo = folder / "photo.png";
    ASSERT_TRUE(write_file(photo, "precious"));
    answers = {photo, "OK"};  // the second to the message
    EXPECT_FALSE(page->document()->saveDocumentAs());
    EXPECT_EQ(read_file(photo), "precious");
    for (const char* name : {"figure", "figure 2.1", "a.b.fig", "all.env"}) {
        answers = {folder / name};
        EXPECT_TRUE(page->document()->saveDocumentAs());
    }
    EXPECT_TRUE(read_file(folder / "figure.fig"));
    EXPECT_TRUE(read_file(folder / "figure 2.1.fig"));
}

TEST_F(Documents, GoOnAWebPage) {
    _do_dirty(page->figureView()->info());
    const std::string path = folder / "a<b #1%2.html";
    ASSERT_TRUE(SaveToFile(page->figureView(), SAVE_MODE_HTML, nullptr, path));
    EXPECT_TRUE(read_file(folder / "a<b #1%2.fig")->starts_with("Figure Tirva"));
    EXPECT_TRUE(read_file(folder / "a<b #1%2.png")->starts_with("\x89PNG"));
    const std::string html = read_file(path).value();
    EXPECT_NE(html.find("<title>a&#60;b #1%2</title>"), std::string::npos);
    EXPECT_NE(html.find("data=\"./a%3Cb%20%231%252.fig\""), std::string::npos);
    EXPECT_TRUE(page->modified());
}

TEST_F(Documents, OfLaterEditionsAreNotSavedInPlace) {
    std::string text = heading + "1: Pt, Val: 1 1\r\n\r\n";
    text.replace(text.find("1.40"), 4, "1.50");
    ASSERT_TRUE(write_file(folder / "a.fig", text));
    EXPECT_EQ(page->document()->readFromFile(folder / "a.fig", ""), "");
    EXPECT_EQ(page->title(), "a.fig");
    EXPECT_FALSE(page->figureView()->info()->has_file);
}

// Whatever they are called.
TEST_F(Documents, OfCalculatorsAndOldProgramsAreNotReplacedBySave) {
    auto& answers = static_cast<QtSystem&>(*sys).answers;
    for (auto [sample, replaced] : {std::pair{"ti92/kinds.92a", false},
                                    {"ti83_2/kinds.8xv", false},
                                    {"ti83_1/kinds.8xv", false},
                                    {"dos/circle.fig", false},
                                    {"mac/circle.fig", false},
                                    {"previous/table.fig", true}}) {
        const std::string bytes =
            read_file(TESTS_DIR "/files/exchange/samples/" + std::string(sample)).value();
        const std::string path = folder / "a.env", other = folder / "b.fig";
        ASSERT_TRUE(write_file(path, bytes));
        ASSERT_EQ(page->document()->readFromFile(path, ""), "");
        answers = {other};
        EXPECT_TRUE(page->document()->saveDocument());
        EXPECT_EQ(read_file(path) != bytes, replaced) << sample;
        EXPECT_TRUE(read_file(replaced ? path : other)->starts_with("Figure Tirva Vexa"));
        std::remove(other.c_str());
    }
    answers.clear();
}

TEST_F(Documents, OfAnUnknownMacVersionGiveItsWordsAndNoFigure) {
    ASSERT_TRUE(
        write_file(folder / "old", std::string("Tirva-mestrane version 9.0\0\0\0\0\0\0\0", 33)));
    const tirva_win_info* former = page->figureView()->info();
    EXPECT_EQ(page->document()->readFromFile(folder / "old", ""), "old\nVieux Fichier");
    EXPECT_EQ(page->figureView()->info(), former);
}

TEST_F(Documents, GoBackToTheirFile) {
    auto& answers = static_cast<QtSystem&>(*sys).answers;
    const std::string path = folder / "a.fig", text = heading + "1: Pt, Val: 1 1\r\n\r\n";
    ASSERT_TRUE(write_file(path, text));
    ASSERT_EQ(page->document()->readFromFile(path, ""), "");
    auto change = [&] {
        page->figureView()->info()->first->values[0].h = 0;
        _do_dirty(page->figureView()->info());
    };
    change();
    ASSERT_TRUE(write_file(path, text + "2: Damaged\r\n"));
    answers = {"OK", "OK"};  // to the question and to the message
    page->document()->revertDocumentToSaved();
    EXPECT_TRUE(page->modified());
    EXPECT_EQ(page->figureView()->info()->first->values[0].h, 0);

    ASSERT_TRUE(write_file(path, text));
    answers = {"OK"};
    page->document()->revertDocumentToSaved();
    EXPECT_FALSE(page->modified());
    EXPECT_EQ(page->figureView()->info()->first->values[0].h, 38);
}

// Scrolled away in its page, a figure covers nothing of what is there.
TEST_F(Documents, AreSeenWhereThePageShowsThem) {
    const QRect frame(0, 0, 600, 500);
    auto seen = [&](const QRect& clip) {
        page->setClip(frame, clip);
        return page->mask().isEmpty() ? frame : (page->mask() & frame).boundingRect();
    };
    EXPECT_EQ(seen({100, 50, 500, 450}), QRect(100, 50, 500, 450));
    EXPECT_TRUE(seen({0, 0, 0, 0}).isEmpty());
    EXPECT_EQ(seen(frame), frame);
}

// Its figure would have nothing to build on and could not be saved.
TEST_F(Documents, NeedAnObject) {
    ASSERT_TRUE(write_file(folder / "a.fig", heading));
    const std::string title = page->title();
    EXPECT_NE(page->document()->readFromFile(folder / "a.fig", ""), "");
    EXPECT_EQ(page->title(), title) << "the figure that was open stays";
}

}  // namespace
}  // namespace tirva
