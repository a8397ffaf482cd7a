// The program: a window with a tab for each figure or web page, and the menu bar of the plug-in's
// commands.
#include "host/held_key.h"
#include "host/page_text.h"
#include "host/tab.h"
#include "platform/commands.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QCommandLineParser>
#include <QFileInfo>
#include <QMainWindow>
#include <QMenuBar>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QStyleOption>
#include <QTabBar>
#include <QTabWidget>
#include <QTimer>

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <map>
#include <set>
#include <string_view>

using namespace tirva;

namespace {

struct Entry {
    const char* text;  // null is a separator
    int command = 0;
    const char* keys = "";
};

// clang-format off
const Entry menus[] = {
    {"&File", MENU_FILE},
    {"&New", CMD_NEW, "Ctrl+N"}, {"&Open…", CMD_OPEN, "Ctrl+O"}, {},
    {"&Save", CMD_SAVE, "Ctrl+S"}, {"Save &As…", CMD_SAVE_AS, "Ctrl+Shift+S"}, {"&Export…", CMD_EXPORT}, {"&Revert", CMD_REVERT}, {},
    {"Page La&yout…", CMD_PAGE_LAYOUT}, {"&Print…", CMD_PRINT, "Ctrl+P"}, {},
    {"&Close", CMD_CLOSE, "Ctrl+W"}, {"Close A&ll", CMD_CLOSE_ALL}, {"&Quit", CMD_QUIT, "Ctrl+Q"},
    {"&Edit", MENU_EDIT},
    {"&Undo", CMD_UNDO, "Ctrl+Z"}, {},
    {"Cu&t", CMD_CUT, "Ctrl+X"}, {"&Copy", CMD_COPY, "Ctrl+C"}, {"&Paste", CMD_PASTE, "Ctrl+V"},
    {"Cl&ear", CMD_CLEAR}, {"Select &All", CMD_SELECT_ALL, "Ctrl+A"}, {},
    {"Replay Co&nstruction…", CMD_REPLAY}, {"Re&draw", CMD_REDRAW}, {}, {"Pre&ferences…", CMD_PREFERENCES},
    {"&Number", MENU_NUMBER},
    {"&Unit…", CMD_UNIT, "Ctrl+U"}, {"&Edit Calculation…", CMD_EDIT_CALCULATION, "Ctrl+R"},
    {"&View", MENU_VIEW},
    {"Show &Attributes", CMD_ATTRIBUTES}, {"Show &Description", CMD_DESCRIPTION}, {"&Presentation", CMD_PRESENTATION, "Ctrl+D"}, {},
    {"&Whole Page…", CMD_WHOLE_PAGE},
    {"Enlarge Figure and Axe&s", CMD_ZOOM_IN, "Ctrl++; Ctrl+="}, {"Reduce F&igure and Axes", CMD_ZOOM_OUT, "Ctrl+-"},
    {"Enlarge &Figure Only", CMD_ENLARGE_FIGURE, "Ctrl+Alt++; Ctrl+Alt+="}, {"&Reduce Figure Only", CMD_REDUCE_FIGURE, "Ctrl+Alt+-"},
    {"&Session", MENU_SESSION},
    {"Start &Recording…", CMD_RECORD_SESSION}, {},
    {"R&ead a Session…", CMD_READ_SESSION}, {"&Next Step", CMD_NEXT_STEP, "Alt+Right"}, {"&Previous Step", CMD_PREVIOUS_STEP, "Alt+Left"},
    {"Prin&t Session…", CMD_PRINT_SESSION},
    {"&Options", MENU_OPTIONS},
    {"&Tool Bar…", CMD_TOOL_BAR}, {"&Languages…", TIRVA_LANGUAGES}, {"&About Tirva", TIRVA_ABOUT},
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
        connect(&tabs, &QTabWidget::tabCloseRequested, this, [this](int i) { closeTab(tab(i)); });
        connect(&tabs, &QTabWidget::currentChanged, this, [this] {
            if (current()) current()->activate();
            refresh();
        });
        addMenus();
        qApp->installEventFilter(this);
        const QSize frame(20, 50);  // with the title
        resize(QSize(1120, 780).boundedTo(screen()->availableSize() - frame));
        setMinimumSize(340, 280);
    }

    // In a tab of its own; null and a message when a file can't be read.
    Tab* open(const QUrl& address) {
        auto* added = new Tab;
        added->changed = [this] { refresh(); };
        added->followed = [this](const QUrl& link) { open(link); };
        int before = tabs.currentIndex();
        tabs.setCurrentIndex(tabs.addTab(added, {}));
        const QString failure = added->open(address);
        refresh();
        if (failure.isEmpty()) return added;
        removeTab(added);
        tabs.setCurrentIndex(before);
        showWarning(this, failure);
        return nullptr;
    }

    bool hasTabs() const { return tabs.count(); }
    void bringToFront(Tab* shown) { tabs.setCurrentWidget(shown); }

    Tab* find(NPP instance) {
        for (int i = 0; i < tabs.count(); ++i)
            if (tab(i)->holds(instance)) return tab(i);
        return nullptr;
    }

    void removeTab(Tab* gone) {
        tabs.removeTab(tabs.indexOf(gone));
        gone->hide();
        gone->deleteLater();
    }

    // Titles and menus follow the tabs.
    void refresh() {
        constexpr int WIDEST = 240;  // pixels; one long name would push the other tabs away
        for (int i = 0; i < tabs.count(); ++i) {
            const QString title = tab(i)->title(), address = tab(i)->address();
            QString shown = tabs.fontMetrics().elidedText(title, Qt::ElideMiddle, WIDEST);
            tabs.setTabText(i, shown.replace('&', "&&"));
            tabs.setTabToolTip(i, "<p>" + (address.isEmpty() ? title : address).toHtmlEscaped());
        }
        setWindowTitle(current() ? current()->title() + " – Tirva" : "Tirva");
        for (const auto& [command, action] : actions) enable(command, !greyed.contains(command));
    }

    // Over a page without figures the menus must not act on those of other tabs.
    void enable(int command, bool on) {
        if (!actions.contains(command)) return;
        on ? void(greyed.erase(command)) : void(greyed.insert(command));
        const bool general = command >= TIRVA_LANGUAGES || command == CMD_NEW ||
                             command == CMD_OPEN || command == CMD_QUIT;
        const bool reaches = general || !current() || current()->front();
        actions[command]->setEnabled(command == CMD_CLOSE ? hasTabs() : on && reaches);
    }

    std::map<int, QAction*> actions;

    // Asks while the user's session can still be kept from ending. The end that follows asks no
    // more.
    void endSession(QSessionManager& manager) {
        may_end = false;
        if (!manager.allowsInteraction()) return;
        may_end = mayClose();
        may_end ? manager.release() : manager.cancel();
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        held.see(*event);
        session_ends |= may_end && event->type() == QEvent::Quit;
        // After a second menu in a row the bar would keep the keyboard for itself.
        if (event->type() == QEvent::FocusIn && isAncestorOf(qobject_cast<QWidget*>(watched)) &&
            watched != menuBar())
            has_keyboard = static_cast<QWidget*>(watched);
        return QMainWindow::eventFilter(watched, event);
    }

    void closeEvent(QCloseEvent* event) override {
        if (!session_ends && !mayClose()) return event->ignore();
        while (tabs.count()) removeTab(tab(0));
    }

private:
    bool mayClose() {
        for (int i = 0; i < tabs.count(); ++i) {
            tabs.setCurrentIndex(i);
            if (!tab(i)->mayClose()) return false;
        }
        return true;
    }

    void addMenus() {
        QMenu* menu = nullptr;
        for (const Entry& e : menus) {
            if (!e.text) {
                menu->addSeparator();
            } else if (e.command >= MENU_FILE) {
                menu = menuBar()->addMenu(e.text);
                connect(menu, &QMenu::aboutToHide, this, &Window::leaveMenuBar,
                        Qt::QueuedConnection);
                actions[e.command] = menu->menuAction();
            } else {
                QAction* action =
                    menu->addAction(e.text, this, [this, id = e.command] { run(id); });
                action->setShortcuts(QKeySequence::listFromString(e.keys));
                actions[e.command] = action;
            }
        }
    }

    // Unless the next menu has opened.
    void leaveMenuBar() {
        if (focusWidget() == menuBar() && !QApplication::activePopupWidget() && has_keyboard)
            has_keyboard->setFocus();
    }

    // Close is for the whole of a web page.
    void run(int command) {
        static const std::set<int> repeating{CMD_ZOOM_IN,       CMD_ZOOM_OUT,  CMD_ENLARGE_FIGURE,
                                             CMD_REDUCE_FIGURE, CMD_NEXT_STEP, CMD_PREVIOUS_STEP};
        if (held.repeats() && !repeating.contains(command)) return;
        if (command == CMD_CLOSE && (current()->webPage() || !current()->front()))
            closeTab(current());
        else
            library.plugin->command(command);
    }

    Tab* tab(int i) { return static_cast<Tab*>(tabs.widget(i)); }
    Tab* current() { return tab(tabs.currentIndex()); }

    void closeTab(Tab* closing) {
        bringToFront(closing);
        if (closing->mayClose()) removeTab(closing);
    }

    std::set<int> greyed;            // by the plug-in
    QPointer<QWidget> has_keyboard;  // or had it before the menus
    HeldKey held;
    bool may_end = false, session_ends = false;
    QTabWidget tabs;
};

Window* window = nullptr;

void change(int command, const std::function<void(QAction*)>& how) {
    auto found = window->actions.find(command);
    if (found != window->actions.end()) how(found->second);
}

// A shutdown sends the first two of these signals, a terminal that closes the second, and Ctrl+C
// there the third. They close the window as its own button does, once no dialog waits over it.
int signals[2];  // a pipe: a handler may do little more than write

void closeWindow() {
    static bool asking = false;  // several signals may come, and are one wish
    if (asking) return;
    QWidget* menu = QApplication::activePopupWidget();
    if (menu) menu->close();
    if (menu || QApplication::activeModalWidget())
        return QTimer::singleShot(200, window, closeWindow);
    asking = true;
    window->close();
    asking = false;
}

void closeOnSignals() {
    if (pipe2(signals, O_CLOEXEC | O_NONBLOCK) != 0) return;
    const auto* heard = new QSocketNotifier(signals[0], QSocketNotifier::Read, window);
    QObject::connect(heard, &QSocketNotifier::activated, window, [] {
        for (char which; read(signals[0], &which, 1) > 0;) continue;
        closeWindow();
    });
    const auto tell = [](int) {
        const int former = errno;
        (void)!write(signals[1], "", 1);
        errno = former;
    };
    for (int signal : {SIGTERM, SIGHUP, SIGINT})
        if (std::signal(signal, tell) == SIG_IGN)
            std::signal(signal, SIG_IGN);  // as nohup wants it
}

// clang-format off
const TirvaHost host = {
    .menu_text = [](int id, const char* text) { change(id, [&](QAction* a) { a->setText(QString::fromUtf8(text)); }); },
    .menu_enabled = [](int id, int on) { window->enable(id, on); },
    .menu_checked = [](int id, int on) { change(id, [&](QAction* a) { a->setCheckable(true); a->setChecked(on); }); },
    .changed = [](NPP instance) {
        if (Tab* tab = window->find(instance)) tab->cameToFront(instance);
        window->refresh();
    },
    .open = [](const char* path) {
        Tab* tab = window->open(addressOf(QString::fromUtf8(path)));
        return tab && tab->front() ? tab->front()->instance() : nullptr;
    },
    .show = [](NPP instance) { if (Tab* tab = window->find(instance)) window->bringToFront(tab); },
    .may_close = [](NPP instance) -> int { Tab* tab = window->find(instance); return !tab || tab->mayClose(); },
    .close = [](NPP instance) { if (Tab* tab = window->find(instance)) window->removeTab(tab); },
    .loading = [](NPP instance) -> int { Tab* tab = window->find(instance); return !tab || tab->loading(); },
    .quit = [] { window->close(); },
};
// clang-format on

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && argv[1] == std::string_view("--version"))  // needs no display
        return std::puts("Tirva " TIRVA_VERSION) < 0;
    if (argc == 2 && argv[1] == std::string_view(TRIAL)) return setOnTrial(argc, argv);
    QApplication application(argc, argv);
    QApplication::setStyle(new Style);
    QApplication::setWindowIcon(icon());
    std::setlocale(LC_NUMERIC, "C");  // the application took the user's
    QApplication::setOrganizationName("Tirva");
    QApplication::setApplicationName("Tirva");
    QApplication::setApplicationVersion(TIRVA_VERSION);
    QApplication::setDesktopFileName("tirva");

    QCommandLineParser options;
    options.setApplicationDescription("Opens interactive geometry figures.");
    options.addHelpOption();
    options.addVersionOption();
    options.addOption({"other-browser", "Behave like a browser that shows no figures."});
    options.addPositionalArgument(
        "figures",
        "Figures and web pages, as files or addresses; files of macros and tool bars. Without a "
        "figure an empty one opens.",
        "[figures]");
    options.process(application);

    Window main_window;
    window = &main_window;
    QString failure = loadPlugin(host, options.isSet("other-browser"));
    if (!failure.isEmpty()) {
        std::fprintf(stderr, "tirva: %s\n", failure.toLocal8Bit().constData());
        return 1;
    }
    closeOnSignals();
    QObject::connect(&application, &QGuiApplication::commitDataRequest, &main_window,
                     &Window::endSession, Qt::DirectConnection);
    main_window.show();
    std::map<QString, Tab*> opened;  // what is named twice comes to the front instead
    for (const QString& name : options.positionalArguments()) {
        const QFileInfo file(name);
        Tab*& tab = opened[file.exists() ? file.canonicalFilePath() : name];
        const QUrl address = addressOf(name);
        if (tab)
            main_window.bringToFront(tab);
        else if (!isFigureFile(address) ||
                 !library.plugin->open_tools(address.toLocalFile().toUtf8()))
            tab = main_window.open(address);
    }
    if (!main_window.hasTabs()) main_window.open({});
    if (options.positionalArguments().isEmpty()) library.plugin->command(TIRVA_SPLASH);
    return QApplication::exec();
}
