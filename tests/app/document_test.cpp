// Documents: figures that are opened, saved and closed.
#include "app/document.h"

#include "base/files.h"
#include "base/screen.h"
#include "figure/construction.h"
#include "figure/state.h"
#include "figure/store.h"
#include "files/management.h"
#include "files/web_page.h"
#include "platform/languages.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"

#include <algorithm>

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

// Only a situation that the user opens as a file brings its tools.
TEST_F(Documents, FromElsewhereLeaveTheToolsAlone) {
    const std::string macro =
        "Twice, no name\r\nMth: 0\r\nCN:2, ON:1, FN:1, PO:0\r\nCT:\r\npoint, CS 0, \r\n"
        "point, CS 0, \r\nConst:\r\nSym, Mth:0, 1, CN:2, VN:1, Const: 1 2\r\n\r\n";
    const std::string situation =
        "Situations Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\nUsed macro\r\n\r\n" + macro +
        "Menu bar description:\r\n\r\nPassword: secret\r\n\r\nPointer\r\n\r\n"
        "Figure description:\r\n\r\n" +
        heading.substr(heading.find("Window center")) +
        "1: Pt, Val: 0 0\r\n\r\n2: Pt, Val: 1 1\r\n\r\n"
        "Ma: Twice, Const: 1 i: 0 2 i: 0\r\n3: Ma R, F No1, \r\n\r\n";
    ASSERT_TRUE(write_file(folder / "a.env", situation));
    const std::size_t menus = bars.tools_menus.size();
    EXPECT_EQ(page->document()->readFromFile("http://localhost/a.env", folder / "a.env"), "");
    EXPECT_EQ(page->figureView()->info()->count, 3u);
    EXPECT_GE(bars.tools_menus.size(), menus);
    EXPECT_EQ(bars.menu_password, "");

    EXPECT_EQ(page->document()->readFromFile(folder / "a.env", ""), "");
    EXPECT_LT(bars.tools_menus.size(), menus);
    EXPECT_EQ(bars.menu_password, "secret");
}

// The password of a figure is for the macros that it brings.
TEST_F(Documents, ProtectTheirOwnMacrosAlone) {
    const std::string macro =
        ", no name\r\nMth: 0\r\nCN:2, ON:1, FN:1, PO:0\r\nCT:\r\npoint, CS 0, \r\n"
        "point, CS 0, \r\nConst:\r\nSym, Mth:0, 1, CN:2, VN:1, Const: ";
    const auto figure = [&](const std::string& name, const char* parents, const char* password) {
        std::string text = heading + "1: Pt, Val: 0 0\r\n\r\n";
        text.insert(text.rfind("\r\n1:"), password);
        return text.insert(
            text.find("Window center"),
            "Used macro\r\n\r\n" + name + macro + parents + "\r\n\r\nFigure description:\r\n\r\n");
    };
    ASSERT_TRUE(write_file(folder / "a.fig", figure("Mine", "1 2", "")));
    ASSERT_TRUE(write_file(folder / "b.fig", figure("Theirs", "2 1", "Password:secret\r\n")));
    for (const char* name : {"a.fig", "b.fig"})
        ASSERT_EQ(page->document()->readFromFile(folder / name, ""), "");
    const auto password = [](const char* name) {
        return std::ranges::find(build.Tclasse, name, &construct_class::name)->get()->password;
    };
    EXPECT_EQ(password("Mine"), "");
    EXPECT_EQ(password("Theirs"), "secret");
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
    EXPECT_NE(html.find("<html lang=\"en\">"), std::string::npos);
    lang.name = "French";
    EXPECT_EQ(language_code(), "fr");
    EXPECT_TRUE(is_web_page("PAGE.HTML"));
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
