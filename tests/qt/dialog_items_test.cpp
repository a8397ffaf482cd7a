// Numbered items of a dialog, as the kernel reaches them.
#include "qt/qt_dialog_items.h"

#include "app/view.h"
#include "base/strings.h"
#include "platform/languages.h"
#include "platform/state.h"
#include "qt/qt_cursors.h"
#include "qt/qt_system.h"
#include "qt/titles.h"
#include "toolbox/preference_items.h"
#include "toolbox/profile_store.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>

using namespace tirva;

TEST(DialogItems, AreFoundOnEveryPageAndShowAProfile) {
    QTabWidget dialog;
    QWidget *first = new QWidget, *second = new QWidget;
    dialog.addTab(first, "a");
    dialog.addTab(second, "b");
    auto* box = new QGroupBox(second);
    auto add = [](QWidget* item, int tag) { item->setProperty("tag", tag); };
    auto* units = new QComboBox(first);
    auto* count = new QLineEdit(box);
    auto* link = new QCheckBox(box);
    add(units, 1091), add(count, 1081), add(link, 1095);

    QtDialogItems items(&dialog);
    for (auto* unit : {"Degrees", "Gradians", "Radians"}) items.addString(1091, unit);
    link->setChecked(true);
    tirva2_profile profile;
    profile.angle_unit = 0;
    profile.lkpt = false;
    initial_value(items, PREF_ALL, profile);
    EXPECT_EQ(items.getDlgItemText(1091), "Radians");
    EXPECT_EQ(items.getDlgItemInt(1081), 50);
    EXPECT_FALSE(link->isChecked());
    items.enableWindow(1091, false);
    EXPECT_FALSE(units->isEnabled());
    EXPECT_EQ(items.getDlgItemInt(999), 0);
}

TEST(Titles, FollowTheLanguage) {
    install_qt_system();
    ASSERT_TRUE(loadLanguageFile(default_language));
    QTabWidget window;
    auto* page = new QWidget;
    window.addTab(page, "");
    auto* button = new QPushButton(page);
    set_title(page, geometry_caption);
    set_title(button, cancelstr);
    EXPECT_EQ(button->text(), "Cancel");
    ASSERT_TRUE(loadLanguageFile("French"));
    EXPECT_EQ(button->text(), "Annuler");
    EXPECT_EQ(window.tabText(0), "Géométrie");
}

TEST(Cursors, EveryShapeIsThere) {
    install_qt_system();
    my_initcursor();
    for (int id : {32512, 32513, 32514, 113, 114, 115, 116,  117,  118,  119,  120,
                   122,   123,   146,   148, 157, 195, 2000, 2010, 2020, 2030, 2040}) {
        auto* cursor = static_cast<QtCursor*>(loadCursor(id));
        ASSERT_TRUE(cursor) << id;
        EXPECT_GE(cursor->shape.shape(), 0) << id;
        bool drawn = id == 113 || id == 120 || id == 122 || id == 148;
        EXPECT_EQ(cursor->shape.shape() == Qt::BitmapCursor, drawn) << id;
    }
    EXPECT_EQ(mouse.cursor_current, mouse.arrow);
    EXPECT_FALSE(loadCursor(1));
}

TEST(Cursors, ShowOnWhicheverFigureIsInFront) {
    install_qt_system();
    my_initcursor();
    FigureView first(nullptr), second(nullptr);
    for (auto* view : {&first, &second}) {
        windows.FrontHwnd = view;
        sys->my_setcursor(mouse.cursor_hand);
        EXPECT_EQ(view->cursor().shape(), Qt::OpenHandCursor);
    }
    windows.FrontHwnd = nullptr;
}
