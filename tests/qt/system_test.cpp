// Messages, timers, questions and preferences, as Qt answers them.
#include "qt/qt_system.h"

#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/state.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QFile>
#include <QKeyEvent>
#include <QMessageBox>
#include <QTimer>

using namespace tirva;

namespace {

struct Listener : MessageTarget {
    std::vector<unsigned> heard;
    std::function<void(unsigned)> react = [](unsigned) {};
    std::intptr_t sendMessage(unsigned message, std::intptr_t, std::intptr_t) override {
        heard.push_back(message);
        react(message);
        return 0;
    }
};

}  // namespace

TEST(Messages, ArriveInOrderOnceNothingElseRuns) {
    auto& system = install_qt_system();
    Listener listener;
    auto gone = std::make_unique<Listener>();
    mouse.mouse_is_down = true;
    sys->postMessage(gone->weak(), 1, 0, 0);
    sys->postMessage(listener.weak(), 2, 0, 0);
    sys->postMessage(listener.weak(), 3, 0, 0);
    gone.reset();
    system.moveClock(50);
    EXPECT_TRUE(listener.heard.empty());

    mouse.mouse_is_down = false;
    listener.react = [&](unsigned message) {
        if (message == 2)
            sys->postMessage(listener.weak(), 4, 0, 0);  // after all that were posted before
    };
    system.moveClock(0);
    system.moveClock(0);
    EXPECT_EQ(listener.heard, (std::vector<unsigned>{2, 3, 4}));
}

// An event has the modifiers of the moment before it.
TEST(Modifiers, CountAsSoonAsTheyArePressed) {
    install_qt_system();
    QObject anything;
    for (bool down : {true, false}) {
        QKeyEvent event(down ? QEvent::KeyPress : QEvent::KeyRelease, Qt::Key_Control,
                        down ? Qt::NoModifier : Qt::ControlModifier);
        QApplication::sendEvent(&anything, &event);
        EXPECT_EQ(sys->modifierKeyDown(MOD_COMMAND), down);
    }
}

TEST(Timers, TickByTheirOwnRules) {
    auto& system = install_qt_system();
    system.moveClock(0);
    Listener listener;
    std::vector<std::uint32_t> ticks;
    auto start = sys->getTickCount();
    sys->setTimer(listener.weak(), 1, 30, [&] { ticks.push_back(sys->getTickCount() - start); });
    sys->setTimer(listener.weak(), 1, 5, [&] { ADD_FAILURE(); });  // a live timer stays as it is
    sys->setTimer(listener.weak(), 10, 20, {});
    system.moveClock(65);
    EXPECT_EQ(ticks, (std::vector<std::uint32_t>{30, 60}));
    EXPECT_TRUE(listener.heard.empty());

    // In a dialog the other kind ticks.
    QMessageBox box;
    box.setModal(true);
    box.show();
    system.moveClock(40);
    box.hide();
    EXPECT_EQ(ticks.size(), 2u);
    EXPECT_EQ(listener.heard, (std::vector<unsigned>{WM_TIMER, WM_TIMER}));

    sys->setTimer(listener.weak(), 2, 1, [&] { sys->killTimer(listener.weak(), -1); });
    system.moveClock(100);
    EXPECT_EQ(ticks.size(), 2u);
}

TEST(Timers, RunWithTheRealClockToo) {
    install_qt_system();
    Listener listener;
    int ticks = 0;
    sys->setTimer(listener.weak(), 1, 1, [&] { ++ticks; });
    for (auto end = sys->getTickCount() + 5000; ticks < 3 && sys->getTickCount() < end;)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_GE(ticks, 3);
}

TEST(Questions, TakeTheAnswersGivenInAdvance) {
    auto& system = install_qt_system();
    system.unattended = true;
    system.answers = {"OK", "No", "?", "Circle", "7", "Nothing", "/tmp/a.fig", ""};
    EXPECT_EQ(CautionAlert(ALERT_OK_NO, "Close?"), 1);
    EXPECT_EQ(CautionAlert(ALERT_OK_NO_CANCEL, "Close?"), 0);
    EXPECT_EQ(CautionAlert(ALERT_OK_NO_CANCEL, "Close?"), 2);
    std::vector<popup_item> items{{1, "Line"},
                                  {0, "More", false, true, false, {}, {{6, "Circle"}, {7, "Arc"}}}};
    EXPECT_EQ(sys->trackPopUp(items, {}), 6);
    EXPECT_EQ(sys->trackPopUp(items, {}), 7);
    EXPECT_EQ(sys->trackPopUp(items, {}), 0);
    EXPECT_EQ(sys->askFile({})->path, "/tmp/a.fig");
    EXPECT_FALSE(sys->askFile({}));
    EXPECT_EQ(CautionAlert(ALERT_OK_NO, "Sure?"), 0);
    EXPECT_EQ(system.unanswered, std::vector<std::string>{"Sure?"});
}

TEST(Questions, AlertsHeldBackAreShownAtTheEnd) {
    auto& system = install_qt_system();
    system.unattended = true;
    Toggle_CautionAlerts(false);
    ShowMessage("first");
    ShowMessage("last");
    Toggle_CautionAlerts(true);
    EXPECT_EQ(system.unanswered, std::vector<std::string>{"last"});
    Toggle_CautionAlerts(false);
    ShowMessage("gone");
    EXPECT_EQ(CautionAlert(ALERT_OK_NO, "Go on?"), 1);
    Toggle_CautionAlerts(true);
    EXPECT_EQ(system.unanswered.size(), 1u);
}

TEST(Questions, EndWhenTheirWindowGoes) {
    install_qt_system();
    auto* window = new QWidget;
    window->show();
    QApplication::setActiveWindow(window);
    QTimer::singleShot(0, [&] { delete window; });
    EXPECT_EQ(CautionAlert(ALERT_OK_NO_CANCEL, "Save?"), 2);
}

TEST(Preferences, AreKeptOrSayThatTheyAreNot) {
    install_qt_system();
    sys->SetUserDefault("Tolerance", "4");
    EXPECT_TRUE(sys->saveUserDefaults());
    install_qt_system();
    EXPECT_EQ(sys->GetUserDefault("Tolerance"), "4");
    EXPECT_FALSE(sys->GetUserDefault("Nothing"));

    auto home = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", "/dev/null");
    install_qt_system();
    sys->SetUserDefault("Tolerance", "8");
    EXPECT_FALSE(sys->saveUserDefaults());
    qputenv("XDG_CONFIG_HOME", home);
    install_qt_system();
    EXPECT_EQ(sys->GetUserDefault("Tolerance"), "4");
    sys->SetUserDefault("Tolerance", "2");
}

TEST(Preferences, AreKeptBesideABrokenLine) {
    const QString path =
        QString::fromLocal8Bit(qgetenv("XDG_CONFIG_HOME")) + "/tirva/preferences.ini";
    install_qt_system();
    sys->SetUserDefault("Tolerance", "4");
    ASSERT_TRUE(sys->saveUserDefaults());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::Append));
    file.write("broken\n");
    file.close();
    install_qt_system();
    for (const char* tolerance : {"5", "6"}) {
        sys->SetUserDefault("Tolerance", tolerance);
        EXPECT_TRUE(sys->saveUserDefaults());
    }
    install_qt_system();
    EXPECT_EQ(sys->GetUserDefault("Tolerance"), "6");
}
