// The panel that tells about the program.
#include "panels/about_panel.h"

#include "base/strings.h"
#include "platform/languages.h"
#include "support/figure_in_a_page.h"

#include <QDesktopServices>
#include <QKeyEvent>
#include <QLabel>
#include <QTextBrowser>

#include <algorithm>

namespace tirva {
namespace {

struct About : FigureInAPage {
    About() {
        loadLanguageFile(default_language);
        wait(0);
    }
    void wait(unsigned ms) {
        static_cast<QtSystem*>(sys)->moveClock(ms);
        run_deferred();
    }
    QWidget* panel() { return page->findChild<QWidget*>("About"); }
    QLabel& field(int tag) {
        const auto labels = panel()->findChildren<QLabel*>();
        return **std::ranges::find(labels, tag,
                                   [](QLabel* l) { return l->property("tag").toInt(); });
    }
    int opacity(int tag) { return field(tag).palette().color(QPalette::WindowText).alpha(); }
    void send(QEvent::Type type, QWidget& on) {
        const QPoint place = on.rect().center();
        const bool press = type == QEvent::MouseButtonPress;
        QMouseEvent event(type, place, on.mapToGlobal(place), Qt::LeftButton,
                          press ? Qt::LeftButton : Qt::NoButton, {});
        QCoreApplication::sendEvent(&on, &event);
        run_deferred();  // between press and release the program goes on
    }
    void press(QWidget& on) { send(QEvent::MouseButtonPress, on); }
    void click(QPointer<QWidget> on) {
        press(*on);
        if (on) send(QEvent::MouseButtonRelease, *on);
    }
};

TEST_F(About, CreditsFadeIntoEachOtherAndComeRound) {
    engine().commandeMenu(TIRVA_ABOUT);
    EXPECT_TRUE(field(400).text().endsWith(") Linux")) << field(400).text().toStdString();
    wait(3000 + 90);
    EXPECT_NEAR(opacity(200), 255 * 0.4, 2);
    EXPECT_NEAR(opacity(201), 255 * 0.3, 2);
    wait(210);
    EXPECT_EQ(field(200).text().toStdString(), credits[1]);
    wait(14 * 3300);
    EXPECT_EQ(field(200).text().toStdString(), credits[0]);

    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QCoreApplication::sendEvent(window.focusWidget(), &escape);
    wait(4000);
    EXPECT_FALSE(panel());
    EXPECT_EQ(window.focusWidget(), page->figureView());
    engine().commandeMenu(TIRVA_ABOUT);
    click(&field(400));
    EXPECT_FALSE(panel());
}

TEST_F(About, AClickOnTheLinkOpensIt) {
    QTextBrowser opened;  // its slot takes an address
    QDesktopServices::setUrlHandler("http", &opened, "setSource");
    engine().commandeMenu(TIRVA_ABOUT);
    click(&field(300));
    EXPECT_EQ(opened.source().host(), "www.example.org");
    QDesktopServices::unsetUrlHandler("http");
}

TEST_F(About, TheSplashGoesByItselfAndIsInNobodysWay) {
    engine().commandeMenu(TIRVA_SPLASH);
    wait(5900);
    EXPECT_TRUE(panel() && panel()->isVisible());
    EXPECT_EQ(window.focusWidget(), page->figureView());
    wait(200);
    EXPECT_FALSE(panel());

    engine().commandeMenu(TIRVA_SPLASH);
    press(*page->figureView());
    EXPECT_FALSE(panel());
    EXPECT_TRUE(mouse.mouse_is_down) << "the click counts";
}

}  // namespace
}  // namespace tirva
