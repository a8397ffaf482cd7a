// The program: a window with a page for each figure and the menu bar of the plug-in's commands.
#include "host/page.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QCommandLineParser>
#include <QFileInfo>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleOption>
#include <QTabBar>
#include <QTabWidget>

#include <clocale>
#include <cstdio>
#include <map>

namespace {

struct Entry {
    const char* text;  // null is a separator
    int command = 0;
    const char* keys = "";
};

// clang-format off
const Entry menus[] = {
    {"&File", MENU_FILE},
    {"&New", 100, "Ctrl+N"}, {"&Open…", 101, "Ctrl+O"}, {},
    {"&Save", 102, "Ctrl+S"}, {"Save &As…", 103, "Ctrl+Shift+S"}, {"&Export…", 40051}, {"&Revert", 104}, {},
    {"Page La&yout…", 106}, {"&Print…", 107, "Ctrl+P"}, {},
    {"&Close", 40024, "Ctrl+W"}, {"Close A&ll", 40023}, {"&Quit", 108, "Ctrl+Q"},
    {"&Edit", MENU_EDIT},
    {"&Undo", 110, "Ctrl+Z"}, {},
    {"Cu&t", 109, "Ctrl+X"}, {"&Copy", 111, "Ctrl+C"}, {"&Paste", 112, "Ctrl+V"}, {"Cl&ear", 113}, {"Select &All", 114, "Ctrl+A"}, {},
    {"Replay Co&nstruction…", 115}, {"Re&draw", 116}, {}, {"Pre&ferences…", 120},
    {"&Number", MENU_NUMBER},
    {"&Unit…", 40026, "Ctrl+U"}, {"&Edit Calculation…", 40027, "Ctrl+R"}, {"&Calculator", 40029},
    {"&View", MENU_VIEW},
    {"Show &Attributes", 118}, {"Show &Description", 40038}, {"&Presentation", 40042, "Ctrl+D"}, {},
    {"Zoom &In", 40058, "Ctrl++; Ctrl+="}, {"Zoom &Out", 40059, "Ctrl+-"},
    {"Enlarge &Figure Only", 40039, "Ctrl+Alt++; Ctrl+Alt+="}, {"&Reduce Figure Only", 40040, "Ctrl+Alt+-"},
    {"&Session", MENU_SESSION},
    {"Start &Recording…", 40032}, {"&Stop Recording", 40033}, {},
    {"R&ead a Session…", 40037}, {"&Next Step", 40034}, {"&Previous Step", 40035}, {"Prin&t Session…", 40036},
    {"&Options", MENU_OPTIONS},
    {"&Languages…", TIRVA_LANGUAGES}, {"&About Tirva", TIRVA_ABOUT},
};
// clang-format on

// Flat and light, so that the figure stands out.
const char* const look =
    "QMenuBar { background: palette(window); padding: 2px 4px; }"
    "QMenuBar::item { padding: 4px 9px; border-radius: 4px; background: transparent; }"
    "QMenuBar::item:selected { background: palette(midlight); }"
    "QTabBar { background: palette(window); }"
    "QTabBar::tab { background: palette(window); border-right: 1px solid palette(mid); padding: "
    "6px 12px; }"
    "QTabBar::tab:selected { background: palette(base); border-bottom: 2px solid "
    "palette(highlight); }"
    "QTabBar::tab:hover:!selected { background: palette(midlight); }";

// Tabs close by a plain cross, with a ground while the pointer is on it.
struct Style : QProxyStyle {
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        if (element != PE_IndicatorTabClose)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        const QRectF place = QRectF(option->rect).adjusted(1, 1, -1, -1);
        const QRectF cross = place.adjusted(4.5, 4.5, -4.5, -4.5);
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(option->palette.mid());
        if (option->state & State_MouseOver) painter->drawRoundedRect(place, 3, 3);
        painter->setPen(QPen(option->palette.text(), 1.3));
        painter->drawLine(cross.topLeft(), cross.bottomRight());
        painter->drawLine(cross.topRight(), cross.bottomLeft());
        painter->restore();
    }
};

// For the title bar and the desktop: a triangle and its circle.
QIcon icon() {
    QPixmap picture(128, 128);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPolygonF corners{{QPointF(43, 17), QPointF(15, 82), QPointF(113, 82)}};
    painter.setBrush(Qt::white);
    painter.setPen(QPen(QColor(0x4169E1), 9));
    painter.drawEllipse(QPointF(64, 64), 52, 52);
    painter.setPen(QPen(QColor(0x404040), 7));
    painter.drawPolygon(corners);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xDC143C));
    for (const QPointF& corner : corners) painter.drawEllipse(corner, 11, 11);
    return picture;
}

class Window : public QMainWindow {
public:
    Window() {
        setStyleSheet(look);
        setCentralWidget(&tabs);
        tabs.setDocumentMode(true);
        tabs.setMovable(true);
        tabs.setTabsClosable(true);
        tabs.setTabBarAutoHide(true);
        tabs.tabBar()->setFocusPolicy(Qt::NoFocus);  // keys stay with the figure
        connect(&tabs, &QTabWidget::tabCloseRequested, this, [this](int i) { closePage(page(i)); });
        connect(&tabs, &QTabWidget::currentChanged, this, [this](int i) {
            if (page(i) && page(i)->instance()->pdata)
                library.plugin->activate(page(i)->instance());
            retitle();
        });
        addMenus();
        const QSize frame(20, 50);  // with the title
        resize(QSize(1120, 780).boundedTo(screen()->availableSize() - frame));
        setMinimumSize(340, 280);
    }

    // Opens a figure in a page of its own; null and a message when it can't be read.
    Page* open(const QString& path) {
        auto* added = new Page;
        int before = tabs.currentIndex();
        tabs.setCurrentIndex(tabs.addTab(added, QFileInfo(path).fileName()));
        QString failure = added->open(path);
        if (failure.isEmpty()) {
            retitle();
            return added;
        }
        removePage(added);
        tabs.setCurrentIndex(before);
        QMessageBox::warning(this, "Tirva", failure);
        return nullptr;
    }

    Page* find(NPP instance) {
        for (int i = 0; i < tabs.count(); ++i)
            if (page(i)->instance() == instance) return page(i);
        return nullptr;
    }
    void bringToFront(NPP instance) { tabs.setCurrentWidget(find(instance)); }

    void removePage(Page* gone) {
        if (!gone) return;
        tabs.removeTab(tabs.indexOf(gone));
        gone->hide();
        gone->deleteLater();
    }

    bool hasPages() const { return tabs.count(); }

    void retitle() {
        for (int i = 0; i < tabs.count(); ++i) {
            QString title = QString::fromUtf8(library.plugin->title(page(i)->instance()));
            if (!title.isEmpty()) tabs.setTabText(i, title.replace('&', "&&"));
        }
        Page* now = page(tabs.currentIndex());
        setWindowTitle(now ? QString::fromUtf8(library.plugin->title(now->instance())) + " – Tirva"
                           : "Tirva");
    }

    std::map<int, QAction*> actions;

protected:
    void closeEvent(QCloseEvent* event) override {
        for (int i = 0; i < tabs.count(); ++i) {
            tabs.setCurrentIndex(i);
            if (!library.plugin->may_close(page(i)->instance())) return event->ignore();
        }
        while (tabs.count()) removePage(page(0));
    }

private:
    void addMenus() {
        QMenu* menu = nullptr;
        for (const Entry& e : menus) {
            if (!e.text) {
                menu->addSeparator();
            } else if (e.command >= MENU_FILE) {
                menu = menuBar()->addMenu(e.text);
                actions[e.command] = menu->menuAction();
            } else {
                QAction* action = menu->addAction(
                    e.text, this, [id = e.command] { library.plugin->command(id); });
                action->setShortcuts(QKeySequence::listFromString(e.keys));
                actions[e.command] = action;
            }
        }
    }

    Page* page(int i) { return static_cast<Page*>(tabs.widget(i)); }

    bool closePage(Page* closing) {
        tabs.setCurrentWidget(closing);
        if (!library.plugin->may_close(closing->instance())) return false;
        removePage(closing);
        return true;
    }

    QTabWidget tabs;
};

Window* window = nullptr;

void change(int command, const std::function<void(QAction*)>& how) {
    auto found = window->actions.find(command);
    if (found != window->actions.end()) how(found->second);
}

// clang-format off
const TirvaHost host = {
    .menu_text = [](int id, const char* text) { change(id, [&](QAction* a) { a->setText(QString::fromUtf8(text)); }); },
    .menu_enabled = [](int id, int on) { change(id, [&](QAction* a) { a->setEnabled(on); }); },
    .menu_checked = [](int id, int on) { change(id, [&](QAction* a) { a->setCheckable(true); a->setChecked(on); }); },
    .changed = [](NPP) { window->retitle(); },
    .open = [](const char* path) { Page* page = window->open(QString::fromUtf8(path)); return page ? page->instance() : nullptr; },
    .show = [](NPP instance) { window->bringToFront(instance); },
    .close = [](NPP instance) { window->removePage(window->find(instance)); },
    .quit = [] { window->close(); },
};
// clang-format on

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QApplication::setStyle(new Style);
    QApplication::setWindowIcon(icon());
    std::setlocale(LC_NUMERIC, "C");  // the application took the user's
    QApplication::setOrganizationName("Tirva");
    QApplication::setApplicationName("Tirva");

    QCommandLineParser options;
    options.setApplicationDescription("Opens interactive geometry figures.");
    options.addHelpOption();
    options.addOption({"other-browser", "Behave like a browser that shows no figures."});
    options.addPositionalArgument("figures", "Figure files; none opens an empty figure.",
                                  "[figures]");
    options.process(application);

    Window main_window;
    window = &main_window;
    QString failure = loadPlugin(host, options.isSet("other-browser"));
    if (!failure.isEmpty()) {
        std::fprintf(stderr, "tirva: %s\n", failure.toLocal8Bit().constData());
        return 1;
    }
    main_window.show();
    std::map<QString, Page*> opened;  // a file named twice comes to the front instead
    for (const QString& path : options.positionalArguments()) {
        Page*& page = opened[QFileInfo(path).canonicalFilePath()];
        if (page)
            main_window.bringToFront(page->instance());
        else
            page = main_window.open(path);
    }
    if (!main_window.hasPages()) main_window.open({});
    return QApplication::exec();
}
