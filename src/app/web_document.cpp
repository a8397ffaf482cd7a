#include "app/web_document.h"

#include "app/document.h"
#include "app/engine.h"
#include "app/scroll_view.h"
#include "app/view.h"
#include "commands/enabling.h"
#include "commands/tool_bar_dialog.h"
#include "editing/drag_state.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "panels/bar.h"
#include "panels/description_panel.h"
#include "panels/dialog.h"
#include "platform/state.h"
#include "qt/qt_graf_port.h"
#include "qt/qt_system.h"
#include "toolbox/menus.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QTimer>

#include <set>

namespace tirva {

namespace {

// The page's widget for a figure: the exact place wins, then the last of the right size. A widget
// inside another wins over it.
QWidget* getTheSuperView(QWidget* in, const QRect& frame, bool any_place) {
    QWidget* found = nullptr;
    for (QObject* child : in->children()) {
        auto* widget = qobject_cast<QWidget*>(child);
        if (!widget || widget->isWindow()) continue;
        QRect place(widget->mapTo(in->window(), QPoint()), widget->size());
        bool leaf = !widget->findChild<QWidget*>(QString(), Qt::FindDirectChildrenOnly);
        if (widget->objectName() == "ChildView" && leaf && place.size() == frame.size() &&
            (any_place || place == frame))
            found = widget;
        if (QWidget* deeper = getTheSuperView(widget, frame, any_place)) found = deeper;
    }
    return found;
}

// One line; a tip tells what a narrow page cuts off.
struct StatusLine : QLabel {
    void paintEvent(QPaintEvent*) override {
        const QRect room = contentsRect();
        QPainter(this).drawText(room, Qt::AlignVCenter | Qt::TextSingleLine,
                                fontMetrics().elidedText(text(), Qt::ElideRight, room.width()));
    }
};

}  // namespace

bool PluginView::webPlugInInitialize() {
    return engine().start();
}

PluginView* PluginView::create(QWidget* top, const QRect& frame, void* instance) {
    if (!top || frame.isEmpty()) return nullptr;
    QWidget* superview = getTheSuperView(top, frame, false);
    if (!superview) superview = getTheSuperView(top, frame, true);
    return superview ? new PluginView(superview, instance) : nullptr;
}

PluginView::PluginView(QWidget* parent, void* handle) : QWidget(parent), instance(handle) {
    auto choose = [this](std::uint32_t tool, TMCOLOR color) {
        if (!geoDoc) return;
        activate();
        view->sendCurrentToolAction(tool, color);
        view->setFocus();
    };
    topBar = new Bar(this, Bar::TOOLS, choose);
    sideBar = new Bar(this, Bar::SETTINGS, choose);
    sideBar->setVisible(windows.AttributeWindow);
    auto* scroll = new ScrollView(nullptr);
    view = scroll->figureView();
    statusField = new StatusLine;
    statusField->setContentsMargins(8, 3, 8, 3);
    statusField->setTextFormat(Qt::PlainText);

    middle = new QHBoxLayout;
    middle->setSpacing(0);
    middle->addWidget(sideBar);
    middle->addWidget(scroll, 1);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->setSpacing(0);
    all->addWidget(topBar);
    all->addLayout(middle, 1);
    all->addWidget(statusField);

    setGeometry(parent->rect());
    show();
    all->activate();
}

PluginView::~PluginView() = default;

void PluginView::setClip(const QRect& frame, const QRect& clip) {
    setGeometry(QRect(QPoint(), frame.size()));
    if (!geoDoc) return;
    QRect seen = clip.translated(-frame.topLeft()) & rect();
    if (seen == rect())
        clearMask();
    else
        setMask(seen.isEmpty() ? QRect(-1, -1, 1, 1) : seen);  // an empty mask hides nothing
}

QString PluginView::statusMessage() const {
    return statusField->text();
}

void PluginView::setStatusMessage(const QString& text) {
    statusField->setText(text.simplified());  // a macro's help may have several lines
    statusField->setToolTip(text.isEmpty() ? text : "<p>" + text.toHtmlEscaped());  // wrapped
}

void PluginView::toggleFigureDescription() {
    const bool shown = figureDescriptionVisible();
    if (!description) {
        description = new DescriptionPanel(*view, [this](const std::function<void()>& act) {
            activate();
            const ViewLock lock(view);
            if (!lock || windows.FrontHwnd != view) return;
            act();
            my_adjustmenu();
        });
        middle->addWidget(description, 1);  // half of a narrow page
        description->lower();               // panels that float stay in front
    }
    description->setVisible(!shown);
}

bool PluginView::figureDescriptionVisible() const {
    return description && !description->isHidden();
}

void PluginView::setUrl(const std::string& url, const std::string& file) {
    if (geoDoc) return;
    if (QtSystem::asks()) {  // in another page, whose figure stays in front until it is answered
        QTimer::singleShot(100, this, [=, this] { setUrl(url, file); });
        return;
    }
    cancel_arranging();  // the file may bring tools
    geoDoc = std::make_unique<TMGeoDocument>(*view);
    if (!url.empty()) failure_ = geoDoc->readFromFile(url, file);
    setStatusMessage(QString::fromStdString(failure_));
    // What moves in another page goes on.
    if (!failure_.empty() && build.drag_en_cours && windows.FrontHwnd != view) return;
    activate();
    if (const menu_item* in_hand = failure_.empty() ? find_tool(tool.last_choice) : nullptr)
        show_tool_help(*in_hand);
    if (!view->info()) geoDoc->newFigure();
    geoDoc->windowDidBecomeMain();
    view->to_animate = view->info()->animate_on_open;
    view->autoanimate();
}

void PluginView::webPlugInDestroy() {
    Dialog::cancelAll(this);
    cancel_arranging();
    if (windows.FrontHwnd == view) {
        choix_menu(BACK_TO_POINTER);
        if (geoDoc) geoDoc->windowDidResignMain();
    }
    if (geoDoc) geoDoc->close();
    hide();
    setParent(nullptr);
    view->retire();
}

void PluginView::activate() {
    if (geoDoc) view->setCurrentView();
}

// The figure keeps Tab for itself: F6 leaves it. It gets the focus of a bar that was hidden.
bool PluginView::focusNextPrevChild(bool next) {
    if (!isVisible()) return QWidget::focusNextPrevChild(next);
    std::vector<QWidget*> stops{view, topBar};
    if (sideBar->isVisible()) stops.push_back(sideBar);
    if (figureDescriptionVisible()) stops.push_back(description);
    const QWidget* now = focusWidget();
    for (std::size_t i = 0; i < stops.size(); ++i) {
        if (stops[i] != now && !stops[i]->isAncestorOf(now)) continue;
        stops[(i + (next ? 1 : stops.size() - 1)) % stops.size()]->setFocus(Qt::TabFocusReason);
        return true;
    }
    view->setFocus();
    return true;
}

void PluginView::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_F6 || event->modifiers() & ~Qt::ShiftModifier)
        return event->ignore();
    // A dialog that stays open comes between the last bar and the figure.
    const bool next = !event->modifiers(), from_figure = focusWidget() == view;
    Dialog* dialog = Dialog::staying();
    if (dialog && from_figure && !next) return dialog->takeKeyboard();
    focusNextPrevChild(next);
    if (dialog && next && focusWidget() == view) dialog->takeKeyboard();
}

bool PluginView::save(const std::string& path) {
    return geoDoc && geoDoc->writeToURL(path);
}
bool PluginView::mayClose() {
    cancel_arranging();
    return !geoDoc || geoDoc->mayClose();
}
std::int64_t PluginView::pixels() const {
    constexpr std::int64_t PIXEL = 4;  // bytes
    std::set<TMUniversalBitmap*> pictures;
    std::int64_t all = 0;
    for (DisplayDevice* device :
         {view->getDisplayDevice(), view->getStaticDisplayDevice(), view->getMovingDisplayDevice()})
        pictures.insert(device->picture.get());
    if (const tirva_win_info* figure = view->info()) {
        if (figure->background_image) pictures.insert(figure->background_image->image.get());
        std::size_t bytes = 0;
        for (const object* obj = figure->first; obj; obj = obj->next) {
            if (obj->image) pictures.insert(obj->image->image.get());
            bytes += sizeof *obj + obj->values.size() * sizeof(valeur);
        }
        all += 3 * std::int64_t(bytes) / PIXEL;  // Undo and a drag have copies of them
    }
    for (TMUniversalBitmap* picture : pictures)
        if (picture) all += static_cast<QtBitmap*>(picture)->image.sizeInBytes() / PIXEL;
    return all;
}
bool PluginView::busy() const {
    return QtSystem::asks() || (windows.FrontHwnd == view && user_is_busy());
}
std::string PluginView::title() const {
    return geoDoc ? geoDoc->title() : std::string();
}
std::string PluginView::path() const {
    return view->info() ? view->info()->path : std::string();
}
bool PluginView::modified() const {
    return view->info() && view->info()->modified;
}

}  // namespace tirva
