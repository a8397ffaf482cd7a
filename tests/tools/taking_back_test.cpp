// Backspace takes back the last click of a tool, and nothing else.
#include "app/document.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/object.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/figure_files.h"
#include "interaction/choice.h"
#include "platform/commands.h"
#include "platform/languages.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>

#include <fstream>
#include <map>

namespace tirva {
namespace {

struct TakingBack : FigureInAPage {
    FigureView& figure = *page->figureView();
    const temporary_folder folder;
    // Letters stand for what lies on the page; others for empty places.
    const std::map<char, QPoint> places = {{'A', {100, 100}}, {'B', {200, 120}}, {'C', {300, 100}},
                                           {'D', {150, 200}}, {'s', {150, 310}}, {'l', {155, 415}},
                                           {'c', {450, 360}}, {'p', {510, 300}}, {'t', {515, 71}},
                                           {'v', {330, 225}}, {'2', {404, 27}},  {'3', {404, 57}},
                                           {'f', {404, 87}},  {'x', {560, 400}}, {'m', {95, 202}},
                                           {'r', {90, 304}},  {'y', {340, 350}}, {'z', {250, 250}}};

    TakingBack() {
        loadLanguageFile(default_language);
        init_constructions_strings();
        run_deferred();
    }
    void take(construct_class& construction) {
        const ViewLock lock(&figure);
        take_tool_of(&construction);
    }
    void click(QPoint where) {
        const auto send = [&](QEvent::Type type, Qt::MouseButtons held) {
            QMouseEvent event(type, where, figure.mapToGlobal(where),
                              type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, {});
            QApplication::sendEvent(&figure, &event);
        };
        send(QEvent::MouseMove, Qt::NoButton);
        send(QEvent::MouseButtonPress, Qt::LeftButton);
        send(QEvent::MouseButtonRelease, Qt::NoButton);
    }
    void click(const std::string& clicks) {
        for (char c : clicks) click(places.at(c));
    }
    void type(const QString& letters) {
        for (QChar c : letters) press(0, c);
    }
    void press(int key, const QString& text = {}) {
        QKeyEvent event(QEvent::KeyPress, key, {}, text);
        QApplication::sendEvent(&figure, &event);
    }
    std::string written() {
        engine().commandeMenu(CMD_POINTER);
        return mise_a_plat_figure();
    }
    void begin() {
        engine().commandeMenu(CMD_POINTER);
        page->document()->readFromFile(folder / "begin.fig", "");
    }
};

TEST_F(TakingBack, TheLastClickAloneGoes) {
    const struct {
        construct_class* tool;
        std::vector<QPoint> clicks;
        const char* letters = "";
    } objects[] = {{&classe_point, {{100, 100}, {200, 120}, {300, 100}, {150, 200}, {510, 300}}},
                   {&classe_segment, {{50, 300}, {250, 320}}},
                   {&classe_ptsur, {{90, 304}}},
                   {&classe_milieu, {{100, 100}, {90, 304}}},
                   {&classe_droite, {{60, 400}, {250, 430}}},
                   {&classe_cercle, {{450, 300}, {510, 300}}},
                   {&classe_triangle, {{450, 60}, {580, 82}, {520, 170}}},
                   {&classe_vecteur, {{300, 250}, {360, 200}}},
                   {&classe_nombre, {{400, 20}}, "2"},
                   {&classe_nombre, {{400, 50}}, "3"},
                   {&classe_formule, {{400, 80}}, "a*x"}};
    for (const auto& o : objects) {
        take(*o.tool);
        for (QPoint p : o.clicks) click(p);
        type(o.letters);
    }
    std::ofstream(folder / "begin.fig") << written();

    const struct {
        construct_class* tool;
        std::vector<std::string> series;
    } cases[] = {
        {&classe_segment, {"Ax", "xy"}},
        {&classe_droite, {"AB", "xA"}},
        {&classe_demidroite, {"AB", "xA"}},
        {&classe_vecteur, {"Ax"}},
        {&classe_triangle, {"AxB"}},
        {&classe_polygone, {"ABxDA"}},
        {&classe_polyreg, {"Axy"}},
        {&classe_cercle, {"AB", "xy"}},
        {&classe_arc, {"ABx"}},
        {&classe_conic, {"ABCDx"}},
        {&classe_perpendiculaire, {"As", "sx"}},
        {&classe_parallele, {"As", "lx"}},
        {&classe_milieu, {"Ax"}},
        {&classe_mediatrice, {"xA"}},
        {&classe_bissectrice, {"ABx"}},
        {&classe_sum2vect, {"vvx"}},
        {&classe_compas, {"ABx", "sx"}},
        {&classe_compas3, {"p2", "2p", "2Ax", "A2x", "c2p"}},
        {&classe_locus, {"mr", "rm"}},
        {&classe_spring, {"Ax", "Av"}},
        {&classe_translation, {"Av", "tv"}},
        {&classe_symetriquedr, {"As", "ts"}},
        {&classe_symetrique, {"AB", "tx"}},
        {&classe_rotation, {"AB2", "tx2", "2xA"}},
        {&classe_dilatation, {"AB2", "tx2"}},
        {&classe_inverse, {"Ac", "xc"}},
        {&classe_alignement, {"ABxy"}},
        {&classe_parallelism, {"sly"}},
        {&classe_perpendism, {"sly"}},
        {&classe_equidistant, {"ABCy"}},
        {&classe_membership, {"Asy"}},
        {&classe_length, {"AB"}},
        {&classe_angleMes, {"ABC"}},
        {&classe_angle, {"ABC"}},
        {&classe_axe, {"Axy", "ABx", "xyA", "xAB"}},
        {&classe_calculate_2, {"f23y"}},
        {&classe_intersection, {"sl", "lc"}},
    };
    for (const auto& c : cases)
        for (const std::string& clicks : c.series) {
            begin();
            take(*c.tool);
            click(clicks);
            const std::string straight = written();
            for (std::size_t before = 0; before < clicks.size(); ++before)
                for (char wrong : std::string("AcBpt2xz")) {
                    begin();
                    take(*c.tool);
                    click(clicks.substr(0, before));
                    const auto state = [] {
                        return std::tuple(build.info->constituents.size(), choice.text_en_cours,
                                          choice.axe_en_cours);
                    };
                    const auto waiting = state();
                    click(std::string(1, wrong));
                    if (state() == waiting || state() == std::tuple(0, false, false))
                        continue;  // it took nothing, or built something
                    press(Qt::Key_Backspace);
                    click(clicks.substr(before));
                    EXPECT_TRUE(written() == straight)
                        << c.tool->short_name << " " << clicks.substr(0, before) << "[" << wrong
                        << "]" << clicks.substr(before);
                }
        }
}

// The second corner was there, hidden and with a name, which isn't taken back.
TEST_F(TakingBack, LettersGoBeforeTheClickThatMadeTheirPoint) {
    page->document()->newFigure();
    take(classe_segment);
    click("AzCD");
    take(classe_intersection);
    click(QPoint(180, 180));
    type("Q");
    object* crossing = build.info->last;
    ASSERT_EQ(crossing->construction, &classe_ptint);
    crossing->settings.visible = 0;

    take(classe_polygone);
    click("x");
    type("Aé");
    click(QPoint(180, 180));
    type("X");
    const auto corners = [] {
        std::string names;
        for (const picked& p : build.info->constituents)
            names += (p.obj->text() ? p.obj->text()->text : "") + ",";
        return names;
    };
    ASSERT_EQ(corners(), "Aé,QX,");
    for (const char* left : {"Aé,Q,", "Aé,", "A,", ",", ""}) {
        press(Qt::Key_Backspace);
        EXPECT_EQ(corners(), left);
    }
    EXPECT_EQ(crossing->text()->text, "Q");
}

// Each click is a step of its own for Undo, so that the button stays in hand.
TEST_F(TakingBack, AButtonLosesWhatItWasGivenLast) {
    for (const char* corners : {"xC", "Cx"}) {
        page->document()->newFigure();
        take(classe_point);
        click("ABD");
        take(classe_button);
        click("z");
        press(Qt::Key_Backspace);
        click(corners);
        const object* button = build.info->last;
        ASSERT_EQ(button->construction, &classe_button);
        const TErec& frame = *button->text();
        EXPECT_EQ(frame.size.width, 260);
        EXPECT_EQ(frame.size.height, 300);
        const auto shown = [&] { return build.info->last->button_objects.size(); };
        click("ABD");
        press(Qt::Key_Backspace);
        EXPECT_EQ(shown(), 2u);
        engine().commandeMenu(CMD_POINTER);
        take(classe_button);
        click(QPoint(430, 250));  // chosen again
        click("D");
        EXPECT_EQ(shown(), 3u);
        press(Qt::Key_Backspace);
        press(Qt::Key_Backspace);  // the button itself
        press(Qt::Key_Backspace);
        click("D");
        EXPECT_EQ(shown(), 2u);
        EXPECT_EQ(build.info->last->button_objects[0], build.info->first->next->next);
    }
}

}  // namespace
}  // namespace tirva
