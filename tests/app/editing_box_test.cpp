// The box in which texts and numbers are typed, worked by keys and clicks.
#include "app/editing_box.h"

#include "app/document.h"
#include "base/screen.h"
#include "base/strings.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/management.h"
#include "interaction/choice.h"
#include "measures/state.h"
#include "platform/commands.h"
#include "platform/languages.h"
#include "platform/messages.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/runs.h"
#include "texts/text_view.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>

#include <functional>

namespace tirva {
namespace {

struct Typing : FigureInAPage {
    FigureView& figure = *page->figureView();
    EditingBox& box = *figure.textEditor;

    Typing() {
        loadLanguageFile(default_language);
        init_constructions_strings();
        run_deferred();
    }

    void send(QEvent::Type type, QPointF where, Qt::MouseButtons held) {
        QMouseEvent event(type, where, figure.mapToGlobal(where),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, {});
        QApplication::sendEvent(&figure, &event);
    }
    void drag(QPoint from, QPoint to) {
        send(QEvent::MouseMove, from, Qt::NoButton);
        send(QEvent::MouseButtonPress, from, Qt::LeftButton);
        if (to != from) send(QEvent::MouseMove, to, Qt::LeftButton);
        send(QEvent::MouseButtonRelease, to, Qt::NoButton);
    }
    void click(int x, int y) { drag({x, y}, {x, y}); }
    void press(int key, Qt::KeyboardModifiers held = {}, const QString& text = {}) {
        QKeyEvent event(QEvent::KeyPress, key, held, text);
        QApplication::sendEvent(&figure, &event);
    }
    // "<" is Backspace, "^" Up, "_" Down, "[" Left, "]" Right.
    void type(const QString& keys) {
        constexpr int named[] = {Qt::Key_Backspace, Qt::Key_Up, Qt::Key_Down, Qt::Key_Left,
                                 Qt::Key_Right};
        for (QChar c : keys)
            if (const auto n = QString("<^_[]").indexOf(c); n >= 0)
                press(named[n]);
            else
                press(0, {}, c);
    }
    void take(construct_class& construction) {
        const ViewLock lock(&figure);
        take_tool_of(&construction);
    }
    // Leaves its box open.
    object* write(construct_class& construction, int x, int y, const QString& keys) {
        take(construction);
        click(x, y);
        type(keys);
        return build.info->active_text;
    }
    void command(int number) { engine().commandeMenu(number); }
    std::string in_box() { return box.content().shown(0, box.content().size()).text; }
    QImage picture(const QRect& part) { return figure.grab(part).toImage(); }
};

TEST_F(Typing, ANumberBoxHoldsOnlyANumberOrItsBeginning) {
    lang.sep_milliers = ' ';
    const struct {
        const char *keys, *box, *stored;
    } cases[] = {
        {"-", "-", ""},
        {"-.5", "-.5", "-0.5"},
        {"−2,5", "-2.5", "-2.5"},
        {"1x2-", "12", "12"},
        {"1,5.2.", "1.52", "1.52"},
        {"3.", "3.", "3"},
        {"12345", "12 345", "12 345"},
        {"1234[[9", "12 934", "12 934"},
        {"2e3", "2E3", "2E3"},
        {"1e999", "1E99", "1E99"},
        {"inf", "", ""},
        {"999^", "1 000", "1 000"},
        {"1.25[^^", "1.45", "1.45"},
        {"^", "1", "1"},
        {"0__^", "-1", "-1"},
    };
    for (const auto& c : cases) {
        const object* number = write(classe_nombre, 100, 100, c.keys);
        EXPECT_EQ(in_box(), c.box) << c.keys;
        EXPECT_EQ(number->text()->text, c.stored) << c.keys;
        box.selectAll();
        type("<");
        press(Qt::Key_Return);
        EXPECT_EQ(build.info->count, 2u) << c.keys;
    }
    EXPECT_FALSE(build.info->modified);
}

// The ways by which a number comes to take keys.
TEST_F(Typing, ANumberAnswersTheKeysAlikeHoweverItCameToThem) {
    const temporary_folder folder;
    const auto select = [&](object* number, unsigned short part = 0) {
        command(CMD_POINTER);
        *build.info->selection = {{number, part}};
    };
    const auto paste = [&] {
        command(CMD_COPY);
        command(CMD_PASTE);
        return build.info->last;
    };
    const auto reopened = [&] {
        command(CMD_POINTER);
        EXPECT_TRUE(SaveToFile(&figure, SAVE_MODE_FIGURE, nullptr, folder / "number.fig"));
        page->document()->readFromFile(folder / "number.fig", "");
        return build.info->last;
    };
    const struct {
        const char* name;
        std::function<object*(object*)> take;  // it, from the figure where it was typed
    } ways[] = {
        {"in its box", [&](object* n) { return n; }},
        {"just made", [&](object* n) { return select(n), n; }},
        {"opened", [&](object*) { return select(reopened()), build.info->last; }},
        {"pasted", [&](object* n) { return select(n), select(paste()), build.info->last; }},
        {"undone",
         [&](object* n) {
             select(n);
             type("[^");
             command(CMD_UNDO);
             return select(build.info->last), build.info->last;
         }},
        {"in a text",
         [&](object* n) {
             object* text = write(classe_text, 100, 200, "a");
             click(108, 108);
             return select(text, PART_TEXT + 1), n;
         }},
        {"in a text, opened",
         [&](object*) {
             write(classe_text, 100, 200, "a");
             click(108, 108);
             object* text = reopened();
             return select(text, PART_TEXT + 1), text->included.at(0).object;
         }},
    };
    const struct {
        const char *number, *keys, *becomes;
    } cases[] = {
        {"3.25", "56", "3.2556"},   {"3.25", "5<", "3.25"},      {"3.25", "5<<<7", "3.7"},
        {"12", ".5", "12.5"},       {"12.5", "6<<", "12"},       {"12.55", "[^", "12.65"},
        {"12.55", "[^7", "12.75"},  {"12.55", "[[_", "11.55"},   {"12.55", "[[[_", "11.55"},
        {"12.5", "[[[^", "22.5"},   {"12.5", "[[[[^]^", "32.5"}, {"9.9", "^^", "10.1"},
        {"0.1", "__", "-0.1"},      {"-1.5", "[[[[^", "-0.5"},   {"1234.5", "[[[9", "12 394.5"},
        {"1234", "[[[[^", "2 234"}, {"123456", "7<<<", "1 234"}, {"-4", "[[1", "-4"},
        {"0.5", "[[3", "3.5"},
    };
    for (char point : {'.', ','}) {
        lang.pt_decimal = point;
        lang.sep_milliers = ' ';
        for (const auto& c : cases)
            for (const auto& way : ways) {
                command(CMD_POINTER);
                page->document()->newFigure();
                object* number = way.take(write(classe_nombre, 100, 100, c.number));
                type(c.keys);
                press(Qt::Key_Escape);
                std::string becomes = c.becomes;
                std::ranges::replace(becomes, '.', point);
                EXPECT_EQ(number->text()->text, becomes)
                    << c.number << " with " << c.keys << ", " << way.name;
            }
    }
}

TEST_F(Typing, ASelectedTextWithOneNumberTakesAUnit) {
    write(classe_nombre, 400, 100, "7");
    object* text = write(classe_text, 100, 100, "a");
    click(408, 108);
    command(CMD_POINTER);
    *build.info->selection = {{text}};
    install_qt_system().answers.push_back(calc.unites[6]);
    command(CMD_UNIT);
    EXPECT_EQ(text->included.at(0).object->text()->text, "7 cm");
}

TEST_F(Typing, AnOldNumberKeepsItsUnitAndLeftEmptyItsValue) {
    object* number = write(classe_nombre, 100, 100, "12");
    install_qt_system().answers.push_back(calc.unites[6]);
    command(CMD_UNIT);
    ASSERT_TRUE(box.is_open());
    type("5^");
    EXPECT_EQ(number->text()->text, "126 cm");
    EXPECT_EQ(number->values[0].info.rayon, 126 * screen.PixelPerCm);
    press(Qt::Key_Return);
    click(108, 108);
    press(Qt::Key_End);
    type("<<<-");
    press(Qt::Key_Escape);
    EXPECT_EQ(number->text()->text, "126 cm");
    EXPECT_EQ(number->values[0].info.rayon, 126 * screen.PixelPerCm);
}

TEST_F(Typing, OneEditingIsOneStepAndNothingTypedIsNone) {
    take(classe_point);
    click(50, 50);
    _undo_dirty(build.info);
    write(classe_text, 100, 100, "");
    write(classe_text, 100, 200, "a<");
    write(classe_formule, 100, 300, "");
    write(classe_label, 50, 50, "A<");
    press(Qt::Key_Escape);
    EXPECT_FALSE(build.info->modified);
    command(CMD_UNDO);
    EXPECT_EQ(build.info->count, 2u);  // the point

    write(classe_nombre, 300, 100, "7");
    write(classe_text, 100, 100, "a");
    click(308, 108);
    type("b");
    EXPECT_EQ(in_box(), "a7b");
    command(CMD_UNDO);
    ASSERT_EQ(build.info->count, 3u);
    EXPECT_FALSE(build.info->last->display_flags & DISPLAY_IN_TEXT);
    command(CMD_UNDO);
    EXPECT_EQ(build.info->last->text()->shown.text, "a7b");

    // The click that closes one box opens the next.
    write(classe_text, 100, 200, "first");
    click(100, 300);
    type("second");
    command(CMD_UNDO);
    EXPECT_EQ(build.info->last->text()->text, "first");
}

TEST_F(Typing, AValueGoesOnlyWholeAndStandsAloneAgainWhenItIsNeeded) {
    object* needed = write(classe_nombre, 300, 100, "123");
    write(classe_nombre, 300, 200, "456");
    take(classe_point);
    click(50, 50);
    build.info->last->param_color = param_color{.red = needed};
    object* text = write(classe_text, 100, 100, "x");
    click(308, 108);
    click(308, 208);
    type("$1$");
    EXPECT_EQ(text->text()->text, "x$1$$2$$1");
    type("<<<");
    EXPECT_EQ(in_box(), "x123456");  // selected first
    type("<<<");
    EXPECT_EQ(in_box(), "x");
    press(Qt::Key_Escape);
    EXPECT_FALSE(needed->display_flags & DISPLAY_IN_TEXT);
    EXPECT_EQ(number_of_type(TYPE_NUMBER), 1);
}

TEST_F(Typing, TooMuchIsRefusedAndLeavesAllAsItWas) {
    take(classe_point);
    click(50, 50);
    const struct {
        construct_class* tool;
        int x, y;
        const char* letter;
        int most;
    } cases[] = {{&classe_label, 50, 50, "é", 250},
                 {&classe_formule, 100, 200, "é", 999},
                 {&classe_text, 100, 300, "a ", 1 << 15}};
    for (const auto& c : cases) {
        write(*c.tool, c.x, c.y, "");
        EXPECT_TRUE(box.type(QString(c.letter).repeated(c.most).toStdString())) << c.letter;
        const std::string full = in_box();
        EXPECT_FALSE(box.type("1")) << c.letter;
        EXPECT_EQ(in_box(), full);
    }
    object* number = write(classe_nombre, 400, 100, "1");
    object* text = write(classe_text, 400, 250, "");
    const auto insert = [&](object* value) {
        return box.sendMessage(WM_CHAR, CHAR_OBJECT, reinterpret_cast<std::intptr_t>(value));
    };
    EXPECT_FALSE(insert(text));
    for (int i = 0; i < 100; ++i) EXPECT_EQ(insert(number), i < 99);
}

TEST_F(Typing, GripsResizeTheBoxAndInsertNothing) {
    write(classe_nombre, 400, 100, "7");
    const TErec& te = *write(classe_text, 100, 100, "one two three four five six")->text();
    click(408, 108);
    const std::string words = in_box();
    EXPECT_GT(te.size.height, LEAST_HEIGHT);
    const auto right_grip = [&] {
        return QPoint(box.geometry().right() + 4, box.geometry().center().y());
    };
    drag(right_grip(), right_grip());
    drag(right_grip(), {350, 0});
    EXPECT_EQ(box.geometry(), QRect(100, 100, 250, 21));
    EXPECT_EQ(in_box(), words);
    box.selectAll();
    type("i");
    drag({96, 96}, {500, 500});
    EXPECT_EQ(box.geometry(), QRect(320, 100, 30, 21));
    EXPECT_EQ(te.size.width, 30);
    {
        const ViewLock lock(&figure);
        const TMRECT seen = figure.intBounds();
        figure.SetOriginDD(seen.left + 20, seen.top - 10);
    }
    EXPECT_EQ(box.pos(), QPoint(300, 110));
}

TEST_F(Typing, LettersStayWhereTheyAreWhenTheBoxCloses) {
    for (construct_class* tool : {&classe_text, &classe_formule}) {
        const int y = tool == &classe_text ? 100 : 300;
        write(*tool, 100, y, "Wave (sin x) and more of it");
        press(Qt::Key_Home, Qt::ControlModifier);
        const QRect letters = box.geometry().adjusted(TEXT_MARGIN + 1, 0, 0, 0);  // but the caret
        const QImage open = picture(letters);
        press(Qt::Key_Escape);
        QEvent leave(QEvent::Leave);
        QApplication::sendEvent(&figure, &leave);
        EXPECT_EQ(picture(letters), open) << y;
    }
}

TEST_F(Typing, TheCaretMovesByLinesAndWordsAndKeysStayInTheBox) {
    write(classe_text, 100, 100, "ab cd");
    press(Qt::Key_Return);
    press(Qt::Key_Return);
    type("ab cd^^1");
    press(Qt::Key_Home);
    type("<<2");
    press(Qt::Key_Down);
    type("3");
    press(Qt::Key_End, Qt::ControlModifier);
    press(Qt::Key_Backspace, Qt::ControlModifier);
    press(Qt::Key_Left, Qt::ShiftModifier);
    press(Qt::Key_Delete);
    press(Qt::Key_Tab, {}, "\t");
    EXPECT_EQ(in_box(), "2ab cd1\r\n3\r\nab");
}

TEST_F(Typing, TheClipboardTakesStylesAndForOthersValuesAsWords) {
    write(classe_nombre, 400, 100, "7");
    const TErec& te = *write(classe_text, 100, 100, "a")->text();
    figure.sendCurrentToolAction(TEXT_COLOR_MENU << 16 | 1, 0x123456);
    type("b");
    click(408, 108);
    command(CMD_SELECT_ALL);
    figure.sendCurrentToolAction(TEXT_SIZE_MENU << 16 | 1, 0);
    command(CMD_COPY);
    EXPECT_EQ(sys->GetDataFromPasteboard(FLAVOUR_TEXT), "ab7");
    type("]");
    command(CMD_PASTE);
    EXPECT_EQ(te.text, "ab$1$ab$2$");
    EXPECT_EQ(run_at(te.source, 5).style.color, 0u);
    EXPECT_EQ(run_at(te.source, 6).style.color, 0x123456u);
    EXPECT_EQ(run_at(te.source, 6).style.size, 15);
    type("[[");
    command(CMD_CLEAR);
    press(Qt::Key_End, Qt::ShiftModifier);
    command(CMD_CUT);
    EXPECT_EQ(te.text, "ab$1$a");

    sys->AddDataToPasteboard({{FLAVOUR_TEXT, "x\n+\a1"}});
    const object* formula = write(classe_formule, 100, 300, "5");
    command(CMD_PASTE);
    EXPECT_EQ(formula->text()->text, "5*x +1");
}

TEST_F(Typing, TheCalculatorsLetterShowsAboveANumberInsideAText) {
    write(classe_nombre, 300, 100, "777");
    write(classe_text, 100, 200, "");
    click(308, 108);
    take(classe_calculate);
    const auto above_the_number = [&] {
        send(QEvent::MouseMove, {300, 20}, Qt::NoButton);
        install_qt_system().moveClock(300);
        return picture({100, 186, 30, 12});
    };
    const QImage blank = above_the_number();
    click(114, 208);
    ASSERT_EQ(build.info->constituents.size(), 1u);
    EXPECT_NE(above_the_number(), blank);
}

TEST_F(Typing, BoxAndCalculatorGoWithTheirPage) {
    take(classe_calculate);
    write(classe_text, 100, 100, "a");
    ASSERT_TRUE(calc.wcalculette);
    page->webPlugInDestroy();
    run_deferred();
    EXPECT_FALSE(windows.texteditwindow || calc.wcalculette || calc.items);
}

}  // namespace
}  // namespace tirva
