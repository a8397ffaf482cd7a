// Which presses of a key are repeats.
#include "host/held_key.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

TEST(HeldKey, RepeatsAreMarkedOrFollowTheirReleaseAtOnce) {
    HeldKey held;
    auto see = [&](QEvent::Type type, int key, quint64 when, bool marked = false) {
        QKeyEvent event(type, key, Qt::ControlModifier, {}, marked);
        event.setTimestamp(when);
        held.see(event);
        return held.repeats();
    };
    EXPECT_FALSE(see(QEvent::ShortcutOverride, Qt::Key_V, 1000));
    EXPECT_TRUE(see(QEvent::ShortcutOverride, Qt::Key_V, 1500, true));
    see(QEvent::KeyRelease, Qt::Key_V, 1530);
    EXPECT_TRUE(see(QEvent::ShortcutOverride, Qt::Key_V, 1530));
    see(QEvent::KeyRelease, Qt::Key_V, 1600);
    EXPECT_FALSE(see(QEvent::ShortcutOverride, Qt::Key_Z, 1600));
    EXPECT_FALSE(see(QEvent::ShortcutOverride, Qt::Key_V, 1660));  // pressed once more
    see(QEvent::KeyPress, Qt::Key_V, 1700, true);
    held.see(QEvent(QEvent::MouseButtonPress));  // a menu is clicked
    EXPECT_FALSE(held.repeats());
}
