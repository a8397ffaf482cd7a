// A new figure in a page, among its bars, as a browser would show it.
#pragma once
#include "app/engine.h"
#include "app/view.h"
#include "app/web_document.h"
#include "catalogue/classes.h"
#include "qt/qt_system.h"
#include "toolbox/menus.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QPointer>

namespace tirva {

inline void run_deferred() {
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

struct FigureInAPage : testing::Test {
    FigureInAPage() {
        install_qt_system();
        app = &engine();
        init_operations();
        init_constructions_methods();
        load_menu();
        area = new QWidget(&window);
        area->setObjectName("ChildView");
        window.resize(600, 500);
        area->setGeometry(0, 0, 600, 500);
        window.show();
        page = PluginView::create(&window, area->geometry(), nullptr);
        page->setUrl("", "");
    }
    ~FigureInAPage() override {
        if (page) page->webPlugInDestroy();
        run_deferred();
    }

    QWidget window;
    QWidget* area;
    QPointer<PluginView> page;
};

}  // namespace tirva
