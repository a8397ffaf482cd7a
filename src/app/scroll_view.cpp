#include "app/scroll_view.h"

#include "app/view.h"
#include "editing/drag_state.h"
#include "figure/state.h"
#include "interaction/translation.h"

#include <QGridLayout>
#include <QSignalBlocker>

#include <algorithm>

namespace tirva {

namespace {

// Narrow and quiet, on a light ground or a dark one: the figure is what counts.
const char* const look =
    "QScrollBar { background: palette(window); border: none; }"
    "QScrollBar:vertical { width: 11px; } QScrollBar:horizontal { height: 11px; }"
    "QScrollBar::handle { background: rgba(128, 128, 128, 35%); border-radius: 3px; margin: 2px; }"
    "QScrollBar::handle:vertical { min-height: 30px; } QScrollBar::handle:horizontal { min-width: "
    "30px; }"
    "QScrollBar::handle:hover { background: rgba(128, 128, 128, 65%); }"
    "QScrollBar::add-line, QScrollBar::sub-line { width: 0; height: 0; }"
    "QScrollBar::add-page, QScrollBar::sub-page { background: none; }";

}  // namespace

ScrollView::ScrollView(QWidget* parent) : QWidget(parent), view(new FigureView(this)) {
    view->scrollRemoteView = this;
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    grid->addWidget(view, 0, 0);
    grid->addWidget(&vertical, 0, 1);
    grid->addWidget(&horizontal, 1, 0);
    for (QScrollBar* bar : {&horizontal, &vertical}) {
        bar->setSingleStep(20);
        bar->setContextMenuPolicy(Qt::NoContextMenu);
        bar->setStyleSheet(look);
        connect(bar, &QScrollBar::valueChanged, this, &ScrollView::doScroll);
    }
}

// The bars reach as far as the page does, and farther when the view was moved beyond its edge.
void ScrollView::setScrollPos(int x, int y) {
    auto set = [](QScrollBar& bar, int position, int first, int last, int visible) {
        QSignalBlocker quiet(bar);
        bar.setPageStep(visible);
        bar.setRange(std::min(first, position), std::max({first, last - visible, position}));
        bar.setValue(position);
    };
    TMRECT seen = view->intBounds();
    const TMRECT& page = tirva::build.FullDrawingPage;
    set(horizontal, x, page.left, page.right, seen.right - seen.left);
    set(vertical, y, page.top, page.bottom, seen.bottom - seen.top);
}

void ScrollView::doScroll() {
    ViewLock lock(view);
    if (!lock || !view->info()) return;
    view->setCurrentView();
    translate({horizontal.value(), vertical.value()}, true);
}

}  // namespace tirva
