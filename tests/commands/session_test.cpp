// Work sessions: recorded, read and printed.
#include "commands/session.h"

#include "base/files.h"
#include "base/meanwhile.h"
#include "base/palette.h"
#include "commands/session_printing.h"
#include "editing/session.h"
#include "editing/undo.h"
#include "files/state.h"
#include "interaction/choice.h"
#include "interaction/loops.h"
#include "support/other_programs.h"
#include "support/pull.h"
#include "support/user_at_pages.h"
#include "tools/designation.h"

#include <QImage>

namespace tirva {
namespace {

struct Sessions : UserAtPages {
    std::string step(int number) const {
        return folder / "Pupil" / ("Pupil_" + std::to_string(number) + ".fig");
    }
    // What the header line of each step adds.
    std::vector<std::string> recorded() const {
        std::vector<std::string> lines;
        for (int n = 1; auto text = read_file(step(n)); n++) {
            text->resize(text->find("\r\n\r\nWindow center"));
            lines.push_back(text->substr(text->find(", ") + 2));
        }
        return lines;
    }
    void report(int operation, unsigned after_ms = 0) {
        asking->moveClock(after_ms);
        save_file_step_session(build.info, operation);
    }
    // Step n holds n - 1 points.
    void record(int steps) {
        command(CMD_RECORD_SESSION, {folder / "Pupil"});
        for (int i = 1; i < steps; i++) point(20 * i, 0), report(STEP_CREATION);
        command(CMD_STOP_RECORDING);
    }
    static std::string shown() { return build.info->name; }
};

TEST_F(Sessions, RecordWhatWasDoneAndWhen) {
    asking->moveClock(0);
    build.info->images_beside = true;
    command(CMD_RECORD_SESSION, {folder / "Pupil.fig"});
    report(STEP_TRANSLATE, 1999);
    report(STEP_TRANSLATE, 1);
    for (int i = 0; i < 3; i++) report(STEP_MOVE, 19000);
    report(STEP_MOVE_END);
    session.start_session_time -= 3546'000;
    report(STEP_CONSTRUCTION);
    build.default_const = &classe_segment;
    report(STEP_CONSTRUCTION, 120'000);
    pages[0]->resize(500, 400);
    run_deferred();
    command(CMD_RECORD_SESSION);
    EXPECT_EQ(told(), std::vector{endsessionsavestr});
    report(STEP_DELETE);
    EXPECT_EQ(recorded(),
              (std::vector<std::string>{
                  "translate window, t=0s", "translate window, t=2s", "move object, t=21s",
                  "move object fin, t=59s", "construction, t=1h 5s",
                  "construction: Segment, t=1h 2m 5s", "resize, t=1h 2m 5s"}));
    EXPECT_TRUE(build.info->images_beside && !build.info->modified && build.info->path.empty());

    command(CMD_RECORD_SESSION, {folder / "Pupil"});
    EXPECT_EQ(told(), std::vector{filewritefailedstr});
    EXPECT_FALSE(can_be_chosen(CMD_STOP_RECORDING));
    EXPECT_EQ(recorded().size(), 7u);
}

TEST_F(Sessions, AreFoldersOfTheirWholeNames) {
    files.last_path = folder / "a.fig";
    std::filesystem::create_directory(folder / "Session 1");
    struct : QtSystem {
        std::string proposed;
        std::optional<chosen_file> askFile(const file_question& question) override {
            proposed = question.name;
            return chosen_file{question.folder + "Anna 3.15"};
        }
    } user;
    user.unattended = true;
    {
        const meanwhile answering(sys, &user);
        start_session_recording();
        stop_session_recording();
    }
    EXPECT_EQ(user.proposed, "Session 2");
    EXPECT_TRUE(read_file(folder / "Anna 3.15" / "Anna 3.15_1.fig"));
}

TEST_F(Sessions, LeaveNoGapWhereAStepWasLost) {
    command(CMD_RECORD_SESSION, {folder / "Pupil"});
    std::filesystem::create_directory(step(2));
    report(STEP_NAME);
    std::filesystem::remove(step(2));
    report(STEP_DELETE);
    command(CMD_STOP_RECORDING);
    EXPECT_EQ(told(), std::vector{filewritefailedstr});
    ASSERT_EQ(recorded().size(), 2u);
    EXPECT_TRUE(recorded()[1].starts_with("Suppression"));
}

TEST_F(Sessions, AreReadInAPageOfTheirOwn) {
    record(3);
    const tirva_win_info* own = build.info;
    create_new_figure_window(step(2));
    EXPECT_EQ(build.info->count, 3u) << "an ordinary figure";
    command(CMD_NEXT_STEP, {OKstr, step(2)});
    EXPECT_EQ(pages.size(), 3u);
    EXPECT_FALSE(build.info->has_file);

    pages[0]->activate();
    command(CMD_RECORD_SESSION, {folder / "Teacher"});
    for (auto [order, number] : {std::pair(CMD_NEXT_STEP, 3u),
                                 {CMD_NEXT_STEP, 3},
                                 {CMD_PREVIOUS_STEP, 2},
                                 {CMD_PREVIOUS_STEP, 1},
                                 {CMD_PREVIOUS_STEP, 1},
                                 {CMD_NEXT_STEP, 2}}) {
        command(order);
        EXPECT_EQ(shown(), "Pupil_" + std::to_string(number) + ".fig");
        EXPECT_EQ(build.info->count, number + 1);
        EXPECT_TRUE(told().empty());
    }
    EXPECT_EQ(pages[0]->figureView()->info(), own);
    EXPECT_EQ(recorded().size(), 3u);

    command(CMD_READ_SESSION, {OKstr});
    EXPECT_EQ(told(), (std::vector{endsessionsavestr, endsessionreadstr}));
    EXPECT_EQ(pages.size(), 2u);
    command(CMD_READ_SESSION, {step(1)});
    command(CMD_CLOSE);
    EXPECT_TRUE(told().empty());
    command(CMD_NEXT_STEP);
    EXPECT_EQ(told(), std::vector{nosessionreadstr});
}

TEST_F(Sessions, AskBeforeAChangedStepMakesRoom) {
    record(3);
    command(CMD_READ_SESSION, {step(2)});
    point(50, 50);
    for (int order : {CMD_NEXT_STEP, CMD_PREVIOUS_STEP}) {
        command(order, {"Cancel"});
        EXPECT_EQ(shown(), "Pupil_2.fig");
        EXPECT_EQ(build.info->count, 4u);
    }
    command(CMD_NEXT_STEP, {"OK", folder / "mine.fig"});
    EXPECT_EQ(shown(), "Pupil_3.fig");
    EXPECT_TRUE(read_file(folder / "mine.fig"));

    point(50, 50);
    command(CMD_NEXT_STEP);
    EXPECT_TRUE(told().empty()) << "after the last step nothing is lost";
    command(CMD_PREVIOUS_STEP, {"No"});
    EXPECT_EQ(shown(), "Pupil_2.fig");
    EXPECT_EQ(build.info->count, 3u);
}

TEST_F(Sessions, AskOnlyAboutWork) {
    record(3);
    const auto drag = [] { pull(build.info->last, {{20, 0}, {40, 30}}); };
    const auto begin_segment = [] {
        take_tool_of(&classe_segment);
        tir_EventRecord click{.what = EV_PRESS, .where = {100, 100}};
        curseur_select(click.where);
        object_construction_loop(click);
    };
    const auto build_point = [&] { MaJ_UNDO(), point(50, 50); };
    const struct {
        const char* name;
        std::vector<std::function<void()>> done;
        bool asks;
    } cases[] = {
        {"dragged", {drag}, false},
        {"dragged, taken back", {drag, Undo1}, false},
        {"zoomed", {[&] { commandeMenu(CMD_ZOOM_IN); }}, false},
        {"begun", {drag, begin_segment}, false},
        {"begun and given up", {drag, begin_segment, [] { choix_menu(BACK_TO_POINTER); }}, false},
        {"built, taken back", {drag, build_point, Undo1}, false},
        {"built, taken back, done again", {build_point, Undo1, Undo1}, true},
        {"built before a drag", {build_point, drag, Undo1}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        command(CMD_READ_SESSION, {step(2)});
        for (const auto& act : c.done) act();
        EXPECT_TRUE(build.info->modified) << "closing the window asks";
        command(CMD_NEXT_STEP, {"Cancel"});
        EXPECT_EQ(shown(), c.asks ? "Pupil_2.fig" : "Pupil_3.fig");
        command(CMD_READ_SESSION);
    }
}

TEST_F(Sessions, StopAtWhatIsNoStep) {
    record(3);
    const std::string last = *read_file(step(3));
    command(CMD_READ_SESSION, {step(2)});
    for (const char* text : {"", "a letter", "Macro Tirva Vexa vers. MS-Windows 1.0\r\n",
                             "Figure Tirva Vexa vers. MS-Windows 1.0\r\n"}) {
        ASSERT_TRUE(write_file(step(3), text));
        command(CMD_NEXT_STEP);
        EXPECT_EQ(shown(), "Pupil_2.fig") << text;
        EXPECT_TRUE(told().empty());
    }
    ASSERT_TRUE(write_file(step(3), last + "9: Mid, Const: 77 78\r\n"));
    command(CMD_NEXT_STEP);
    EXPECT_EQ(build.info->count, 4u);
    EXPECT_EQ(told().size(), 1u) << "damaged";
    command(CMD_READ_SESSION);

    std::filesystem::create_directory(folder / "a_1");
    for (const char* name : {"a_2.fig", "a_1/b_1.fig", "a_1/b_0.fig"})
        ASSERT_TRUE(write_file(folder / name, last));
    for (const char* name : {"a_1/alone.fig", "a_1/b_.fig", "a_1/b_4294967296.fig"}) {
        ASSERT_TRUE(write_file(folder / name, last));
        command(CMD_READ_SESSION, {folder / name});
        command(CMD_NEXT_STEP);
        EXPECT_EQ("a_1/" + shown(), name);
        command(CMD_READ_SESSION);
    }
    ASSERT_TRUE(write_file(step(1), "a letter"));
    command(CMD_READ_SESSION, {step(1)});
    EXPECT_EQ(told().size(), 1u);
    EXPECT_EQ(pages.size(), 1u);
}

TEST_F(Sessions, ArePrintedInGridsFromTheChosenStepOn) {
    asking->moveClock(0);
    record(10);
    const std::string pdf = folder / "steps.pdf";
    struct Case {
        bool landscape;
        int entry, pages;
        bool shaded;
    };
    for (const Case& c : {Case{false, 0, 9, false},
                          {false, 1, 5, true},
                          {false, 2, 2, false},
                          {true, 0, 9, true},
                          {true, 1, 3, false},
                          {true, 2, 1, true}}) {
        SCOPED_TRACE(c.pages);
        sys->setLandscape(c.landscape);
        asking->printer_file = pdf;
        work = [&](Form& form) {
            form.setDlgItemInt(SESSION_GRID, c.entry);
            form.setDlgItemInt(SESSION_FRAMES, c.shaded);
            return push(form, IDOK);
        };
        command(CMD_PRINT_SESSION, {step(2)});
        EXPECT_TRUE(told().empty());
        EXPECT_EQ(pages.size(), 1u);

        const QByteArray text = output_of("pdftotext", {"-layout", pdf.c_str(), "-"});
        ASSERT_EQ(text.count('\f'), c.pages);
        EXPECT_EQ(text.count(", creation, t=0s"), 9);
        const QByteArray last = text.split('\f')[c.pages - 1].simplified();
        EXPECT_TRUE(last.startsWith("Pupil " + QByteArray::number(c.pages) + " ")) << last.data();
        EXPECT_TRUE(last.contains("10, creation")) << last.data();

        const QImage sheet =
            QImage::fromData(output_of("pdftoppm", {"-r", "150", "-l", "1", pdf.c_str()}));
        int red = 0, grey = 0;
        for (int y = 0; y < sheet.height(); ++y)
            for (int x = 0; x < sheet.width(); ++x) {
                red += qRed(sheet.pixel(x, y)) > qGreen(sheet.pixel(x, y)) + 50;
                grey += sheet.pixel(x, y) == 0xFFC0C0C0;
            }
        EXPECT_GT(red, 0) << "the points";
        EXPECT_EQ(grey > 20000, c.shaded);
    }
}

TEST_F(Sessions, ArePrintedWithPointsOnOpaqueFillings) {
    command(CMD_RECORD_SESSION, {folder / "Pupil"});
    point(0, 0)->settings.Color = BLEU;
    object* cover = make(classe_polygone, {point(-99, 99), point(99, 99), point(0, -99)});
    cover->settings.FillColor = JAUNE;
    cover->settings.opaque = 1;
    report(STEP_CREATION);
    command(CMD_STOP_RECORDING);
    const std::string pdf = folder / "steps.pdf";
    asking->printer_file = pdf;
    work = [](Form& form) { return push(form, IDOK); };
    command(CMD_PRINT_SESSION, {step(2)});
    const QImage sheet = QImage::fromData(output_of("pdftoppm", {"-r", "150", pdf.c_str()}));
    int blue = 0;
    for (int y = 0; y < sheet.height(); ++y)
        for (int x = 0; x < sheet.width(); ++x) blue += sheet.pixel(x, y) == 0xFF0000FF;
    EXPECT_GT(blue, 0);
}

TEST_F(Sessions, EndTheirReadingWhenNothingIsPrinted) {
    record(1);
    for (bool confirmed : {false, true}) {  // then the printer's dialog is cancelled
        work = [=](Form&) { return confirmed; };
        command(CMD_PRINT_SESSION, {step(1)});
        EXPECT_EQ(pages.size(), 1u);
        EXPECT_FALSE(can_be_chosen(CMD_STOP_RECORDING));
    }
}

}  // namespace
}  // namespace tirva
