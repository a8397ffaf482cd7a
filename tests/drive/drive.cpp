// Plays a script against the plug-in as a user in a page would. Points are pixels from the figure
// view's top left corner; the program's clock moves only while a line waits.
#include "driver.h"
#include "host/page_text.h"
#include "host/tab.h"
#include "host/web_page.h"
#include "platform/commands.h"

#include <QApplication>
#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QScrollBar>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QWindow>

#include <algorithm>
#include <array>
#include <clocale>
#include <cstdio>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

namespace {

// The figures in the order of their opening; closed ones stay as null. Each has a window of its
// own, or shares that of its web page.
std::vector<Page*> pages;
std::vector<std::unique_ptr<Tab>> web_pages;
Page* current = nullptr;
QSize view_size(900, 600);

}  // namespace

void settle() {
    for (int i = 0; i < 3; ++i) {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        library.plugin->advance_clock(0);
    }
}

QWidget* figureView() {
    auto* view = current ? current->findChild<QWidget*>("FigureView") : nullptr;
    if (!view) fail("no figure is open");
    return view;
}

QWidget* keyboardOwner() {
    return QApplication::focusWidget() ? QApplication::focusWidget() : figureView();
}

void typeCharacter(const QString& character, Qt::KeyboardModifiers held) {
    if (character[0].unicode() < 0x80)
        return QTest::keyClick(keyboardOwner(), character[0].toLatin1(), held);
    QTest::simulateEvent(keyboardOwner(), true, 0, held, character, false);
    QTest::simulateEvent(keyboardOwner(), false, 0, held, character, false);
}

namespace {

// Bars and rulers keep their place: the page grows until the view has its size.
void resize() {
    if (!current->isWindow()) return;  // an element has the size that its page gives it
    for (int i = 0; i < 4 && figureView()->size() != view_size; ++i) {
        current->resize(current->size() + view_size - figureView()->size());
        settle();
    }
    if (figureView()->size() != view_size) fail("the view does not take that size");
}

Page* openFigure(const QString& path) {
    auto page = std::make_unique<Page>();
    page->resize(current ? current->size().expandedTo({50, 50}) : view_size);
    page->show();
    Page* former = std::exchange(current, page.get());
    const QString file = addressOf(path).toLocalFile(), failure = page->open(file, file);
    if (!failure.isEmpty()) {
        current = former;
        fail(failure);
    }
    pages.push_back(page.release());
    resize();
    return current;
}

void forget(Page* page) {
    for (Page*& p : pages)
        if (p == page) p = nullptr;
    if (current == page) current = nullptr;
}

// With its window, and so with all figures of a web page.
void close(Page* page) {
    QWidget* window = page->window();
    for (Page* figure : window->findChildren<Page*>()) forget(figure);
    forget(page);
    for (auto& tab : web_pages)
        if (tab.get() == window) (void)tab.release();
    std::erase(web_pages, nullptr);
    window->hide();
    window->deleteLater();
}

Page* find(NPP instance) {
    for (Page* page : pages)
        if (page && page->instance() == instance) return page;
    return nullptr;
}

void makeCurrent(Page* page) {
    current = page;
    page->activateWindow();
    library.plugin->activate(page->instance());
}

// The figure after this one, if there is another.
void nextFigure() {
    std::vector<Page*> others = pages;
    std::ranges::rotate(others, std::ranges::find(others, current));
    std::erase_if(others, [](Page* page) { return !page || page == current; });
    if (!others.empty()) makeCurrent(others.front());
}

// Web pages, and all that comes from a server. "server:" stands for the driver's own.

Tab& webPage() {
    if (web_pages.empty()) fail("no web page is open");
    return *web_pages.back();
}

void beginToOpen(QString name) {
    if (name.startsWith("server:")) name.replace("server:", serverAddress());
    Tab& tab = *web_pages.emplace_back(std::make_unique<Tab>());
    tab.resize(view_size);
    tab.show();
    if (const QString failure = tab.open(addressOf(name)); !failure.isEmpty()) fail(failure);
}

// Those that are new join the others; the one in front comes to hand.
Page* takeFigures() {
    for (Page* figure : webPage().figures())
        if (!std::ranges::count(pages, figure)) pages.push_back(figure);
    if (webPage().front()) makeCurrent(webPage().front());
    return webPage().front();
}

void finishLoading() {
    if (!QTest::qWaitFor([] { return !webPage().busy(); }, 60'000)) fail("it does not arrive");
    settle();
}

Page* open(const QString& name) {
    if (!name.startsWith("server:") && isFigureFile(addressOf(name))) return openFigure(name);
    beginToOpen(name);
    finishLoading();
    return takeFigures();
}

void arrive(std::size_t count) {
    if (!QTest::qWaitFor([=] { return webPage().figures().size() == count; }, 8'000))
        fail("they do not arrive");
    settle();
    takeFigures();
}

void closeWebPage() {
    for (Page* figure : webPage().figures()) forget(figure);
    web_pages.pop_back();
}

Tab* tabOf(NPP instance) {
    const auto tab = std::ranges::find_if(web_pages, [&](auto& t) { return t->holds(instance); });
    return tab == web_pages.end() ? nullptr : tab->get();
}

bool mayClose(NPP instance) {
    Tab* tab = tabOf(instance);
    return tab ? tab->mayClose() : library.plugin->may_close(instance);
}

void scroll(int y) {
    if (!webPage().webPage()) fail("this is no page");
    webPage().webPage()->verticalScrollBar()->setValue(y);
}

void follow(const QString& link) {
    WebPage* page = webPage().webPage();
    if (!page) fail("this is no page");
    page->followed(page->address.resolved(link));
}

// The window of the figure in hand, or the web page that has none.
QImage wholePage() {
    const bool without_figure = !current || (!web_pages.empty() && !webPage().front());
    return (without_figure ? &webPage() : current->window())->grab().toImage();
}

// The menu entries by all the texts that they had.
std::map<QString, int> entries;

// clang-format off
const TirvaHost host = {
    .menu_text = [](int command, const char* text) { entries[plain(QString::fromUtf8(text)).remove("…")] = command; },
    .menu_enabled = nullptr, .menu_checked = nullptr, .changed = nullptr,
    .open = [](const char* path) -> NPP {
        try { Page* page = open(path); return page ? page->instance() : nullptr; } catch (std::exception&) { return nullptr; }
    },
    .show = [](NPP instance) { if (Page* page = find(instance)) makeCurrent(page); },
    .may_close = [](NPP instance) -> int { return mayClose(instance); },
    .close = [](NPP instance) { if (Page* page = find(instance)) close(page); },
    .loading = [](NPP) -> int { return std::ranges::any_of(web_pages, [](auto& tab) { return tab->loading(); }); },
    .quit = nullptr,  // only the script ends itself
};
// clang-format on

enum Action { PRESS = 1, RELEASE = 2, MOVE = 4, TWICE = 8 };

QImage picture() {
    return figureView()->grab().toImage();
}

QString placeOfObject(int number) {
    figureView();
    return library.plugin->place(current->instance(), number);
}

int countObjects() {
    int count = 0;
    while (!placeOfObject(count + 1).isEmpty()) ++count;
    return count;
}

// "object n" is a place of the nth object. Where others lie there too, it is the one that is meant.
// "choosing x" answers the menu that comes next.
QPoint aimAtObject(Words& words) {
    Words place{placeOfObject(words.number("an object")).split(' ')};
    if (place.left.size() != 3) fail("it can't be clicked");
    const QPoint where = place.point();
    library.plugin->answer(nullptr);
    if (place.left[0] != "0") library.plugin->answer(place.left[0].toUtf8().constData());
    if (words.left.value(0) == "choosing") {
        words.left.removeFirst();
        library.plugin->answer(words.take("an answer").toUtf8().constData());
    }
    return where;
}

// "near x y" is the nearest pixel that isn't white.
QPoint aim(Words& words) {
    const QString how = words.left.value(0);
    if (how != "near" && how != "object") return words.point();
    words.left.removeFirst();
    if (how == "object") return aimAtObject(words);
    const QPoint from = words.point();
    const QImage shown = picture().convertToFormat(QImage::Format_RGB32);
    QPoint nearest = from;
    for (int y = 0, least = INT_MAX; y < shown.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(shown.constScanLine(y));
        for (int x = 0, width = shown.width(); x < width; ++x) {
            if (row[x] == 0xFFFFFFFF) continue;
            const int distance = std::abs(x - from.x()) + std::abs(y - from.y());
            if (distance < least) least = distance, nearest = {x, y};
        }
    }
    return nearest;
}

void pointer(Words& words, int actions, Qt::MouseButton button = Qt::LeftButton) {
    const QPoint in_view = aim(words);
    const QPoint where = figureView()->mapTo(current->window(), in_view);
    Qt::KeyboardModifiers held = words.modifiers();
    QWindow* window = current->window()->windowHandle();
    QTest::mouseEvent(QTest::MouseMove, window, Qt::NoButton, held, where);
    if (actions & TWICE) QTest::mouseDClick(window, button, held, where);
    if (actions & PRESS) QTest::mousePress(window, button, held, where);
    if (actions & RELEASE) QTest::mouseRelease(window, button, held, where);
}

void key(Words& words) {
    static const std::map<QString, Qt::Key> names = {
        {"Escape", Qt::Key_Escape}, {"Tab", Qt::Key_Tab},
        {"Return", Qt::Key_Return}, {"Backspace", Qt::Key_Backspace},
        {"Delete", Qt::Key_Delete}, {"Left", Qt::Key_Left},
        {"Right", Qt::Key_Right},   {"Up", Qt::Key_Up},
        {"Down", Qt::Key_Down},     {"Space", Qt::Key_Space},
        {"Insert", Qt::Key_Insert}, {"Home", Qt::Key_Home},
        {"End", Qt::Key_End},       {"Menu", Qt::Key_Menu}};
    QString name = words.take("a key");
    Qt::KeyboardModifiers held = words.modifiers();
    QWidget* target = keyboardOwner();
    if (name == "Menu") {  // the window system makes this event of it
        QContextMenuEvent event(QContextMenuEvent::Keyboard, {}, target->mapToGlobal(QPoint()));
        QApplication::sendEvent(target, &event);
        return;
    }
    auto found = names.find(name);
    if (found != names.end()) return QTest::keyClick(target, found->second, held);
    if (name.size() > 1 && name.startsWith('F') && name.mid(1).toInt() > 0)
        return QTest::keyClick(target, Qt::Key(Qt::Key_F1 + name.mid(1).toInt() - 1), held);
    if (name.toUcs4().size() != 1) fail(name + " is not a key");
    typeCharacter(name, held);
}

// Tools and commands go by the words that the user reads, or by number.

void chooseTool(Words& words) {
    const QString tool = words.rest("a tool");
    bool is_place = false;
    uint32_t place = tool.toUInt(&is_place, 0);
    if (!is_place) place = library.plugin->tool_named(tool.toUtf8().constData());
    if (!is_place && !place) fail("no such tool");
    library.plugin->choose_tool(place);
}

void runCommand(Words& words) {
    const QString entry = words.rest("a command");
    bool is_number = false;
    int command = entry.toInt(&is_number, 0);
    if (!is_number) command = entries[entry];
    if (!library.plugin->command(command)) fail("no such command");
}

QRgb pixel(Words& words, QPoint& where, const QImage& shown) {
    where = words.point();
    if (!shown.valid(where)) fail("the view has no such pixel");
    return shown.pixel(where);
}

QString name(QRgb color) {
    return QColor(color).name();
}

void save(const QString& file) {
    figureView();
    if (!library.plugin->save(current->instance(), file.toUtf8().constData()))
        fail("the figure could not be saved");
}

QByteArray contents(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) fail(file.errorString());
    return file.readAll();
}

// The figure as it would be saved to this file.
QByteArray saved(const QString& path) {
    save(path);
    return contents(path);
}

// Looks for words; blanks count as one. The figure beside a web page is a copy: looking is no
// saving, and closing asks as before.
void holds(Words& words) {
    QTemporaryDir folder;
    QString wanted = words.rest("a text");
    save(folder.filePath("figure.html"));
    if (!QString::fromUtf8(contents(folder.filePath("figure.fig"))).simplified().contains(wanted))
        fail("the figure does not hold this");
}

void mustBeSame(const QString& what, const QByteArray& first, const QByteArray& second) {
    if (first == second) return;
    QList<QByteArray> was = first.split('\n'), is = second.split('\n');
    for (qsizetype i = 0;; ++i)
        if (was.value(i) != is.value(i)) fail(what + was.value(i) + " becomes " + is.value(i));
}

QImage drawn(Page* page) {
    QTemporaryDir folder;
    const QString path = folder.filePath("figure.png");
    return library.plugin->draw(page->instance(), path.toUtf8().constData()) ? QImage(path)
                                                                             : QImage();
}

int part(QRgb color, int shift) {
    return int(color >> shift & 255);
}

// Whether this colour may come from those round this place: half a pixel is rounded either way, and
// then an oblique line gets other shades.
bool mayStandAt(QPoint where, QRgb color, const QImage& other) {
    const QRect around = QRect(where - QPoint(1, 1), QSize(3, 3)) & other.rect();
    return std::ranges::all_of(std::array{16, 8, 0}, [&](int shift) {
        int least = 255, most = 0;
        for (int y = around.top(); y <= around.bottom(); ++y)
            for (int x = around.left(); x <= around.right(); ++x) {
                const int shade = part(other.pixel(x, y), shift);
                least = std::min(least, shade), most = std::max(most, shade);
            }
        const int give = 2 + most - least;
        return part(color, shift) >= least - give && part(color, shift) <= most + give;
    });
}

// Thin strokes and letters: their shades aren't tied to a place.
void mustHaveTheShadesOf(const QImage& one, const QImage& other) {
    constexpr int OFTEN = 20, ALIKE = 10;
    std::map<QRgb, int> in_one, in_other;
    for (auto [picture, shades] : {std::pair{&one, &in_one}, {&other, &in_other}})
        for (int y = 0; y < picture->height(); ++y)
            for (int x = 0; x < picture->width(); ++x) ++(*shades)[picture->pixel(x, y)];
    for (const auto& [shade, count] : in_other)
        if (count >= OFTEN && std::ranges::none_of(in_one, [&](const auto& found) {
                return std::ranges::all_of(std::array{16, 8, 0}, [&](int shift) {
                    return std::abs(part(found.first, shift) - part(shade, shift)) <= ALIKE;
                });
            }))
            fail("after saving and opening, " + name(shade) + " comes or goes");
}

void mustLookAlike(const QImage& was, const QImage& is) {
    constexpr int EDGE = 5;  // points whose middle lies a trifle outside aren't drawn
    if (was == is || was.size() != is.size()) return;
    for (int y = EDGE; y < was.height() - EDGE; ++y)
        for (int x = EDGE; x < was.width() - EDGE; ++x) {
            const QRgb before = was.pixel(x, y), now = is.pixel(x, y);
            if (before != now && !(mayStandAt({x, y}, now, was) && mayStandAt({x, y}, before, is)))
                fail(QString("after saving and opening, the pixel at %1 %2 is %3 instead of %4")
                         .arg(x)
                         .arg(y)
                         .arg(name(now), name(before)));
        }
    mustHaveTheShadesOf(was, is);
    mustHaveTheShadesOf(is, was);
}

// What the figure saves opens in a view of the same size as the same figure, and looks the same.
void check() {
    if (figureView(); !current->isWindow()) return;  // an element has a size of its own
    resize();
    QTemporaryDir folder;
    QString path = folder.filePath("figure.fig");
    QByteArray first = saved(path);
    Page* checked = current;
    open(path);
    const QString difference = library.plugin->difference(checked->instance(), current->instance());
    const QImage was = drawn(checked), is = drawn(current);
    QByteArray second = saved(path);
    close(current);
    makeCurrent(checked);
    mustBeSame("the saved figure opens as another: ", first, second);
    if (!difference.isEmpty()) fail("after saving and opening, " + difference);
    mustLookAlike(was, is);
}

// Shown is what would be drawn anew, once menu, tool and selection are given up. Letters may
// differ by a shade.
void checkPicture() {
    for (int i = 0; i < 3; ++i) QTest::keyClick(figureView(), Qt::Key_Escape);
    QEvent leave(QEvent::Leave);  // the hint goes
    QApplication::sendEvent(figureView(), &leave);
    settle();
    library.plugin->advance_clock(200);
    const QImage shown = picture();
    const QSize size = current->size();
    if (size.isEmpty()) return;  // nothing is laid out, and nothing seen
    for (const QSize& s : {size + QSize(1, 1), size}) {
        current->resize(s);
        settle();
    }
    const QImage anew = picture();
    const QRect both = shown.rect() & anew.rect();
    for (int y = 0; y < both.height(); ++y)
        for (int x = 0; x < both.width(); ++x)
            if (std::abs(qGray(shown.pixel(x, y)) - qGray(anew.pixel(x, y))) > 60)
                fail(QString("at %1 %2 is what the figure doesn't show").arg(x).arg(y));
}

// Without what Undo leaves alone: the place of the view, and what buttons show and hide.
QByteArray savedObjects() {
    QTemporaryDir folder;
    QByteArray all = saved(folder.filePath("figure.fig"));
    const qsizetype place = all.indexOf("Window center");
    all.remove(place, all.indexOf('\n', place) - place);
    for (QByteArray word : {"invisible, ", "pushed, "})  // what buttons change is no step
        all.replace('\n' + word + "\r\n", "\n").replace(word, "");
    return all;
}

QByteArray marked;  // the figure as it was

// What was done since then is one step for Undo and Redo, or none.
void checkUndo() {
    const QByteArray now = savedObjects();
    if (now == marked) return;
    library.plugin->command(tirva::CMD_UNDO);
    mustBeSame("Undo leads elsewhere: ", marked, savedObjects());
    library.plugin->command(tirva::CMD_UNDO);
    mustBeSame("Redo leads elsewhere: ", now, savedObjects());
}

// One change since then, if there was any: it can be saved, and goes.
void checkChange() {
    if (savedObjects() == marked) return;
    check();
    checkUndo();
    library.plugin->command(tirva::CMD_UNDO);
}

void expect(Words& words, const QImage& shown) {
    QPoint where;
    QRgb found = pixel(words, where, shown), wanted = words.color();
    int give = words.left.isEmpty() ? 8 : words.number("a tolerance");
    auto far = [&](int a, int b) { return std::abs(a - b) > give; };
    if (far(qRed(found), qRed(wanted)) || far(qGreen(found), qGreen(wanted)) ||
        far(qBlue(found), qBlue(wanted)))
        fail("the pixel is " + name(found));
}

// clang-format off
const Lines commands = {
    {"size", [](Words& w) { view_size = {w.number("a width"), w.number("a height")}; if (current) resize(); }},
    {"open", [](Words& w) { open(w.rest("a file")); }},
    {"new", [](Words&) { open({}); }},
    {"press", [](Words& w) { pointer(w, PRESS); }},
    {"move", [](Words& w) { pointer(w, MOVE); }},
    {"release", [](Words& w) { pointer(w, RELEASE); }},
    {"click", [](Words& w) { pointer(w, PRESS | RELEASE); }},
    {"doubleclick", [](Words& w) { pointer(w, TWICE); }},
    {"rightclick", [](Words& w) { pointer(w, PRESS | RELEASE, Qt::RightButton); }},
    {"wheel", [](Words& w) {
        QPoint where = aim(w);
        QWheelEvent event(where, figureView()->mapToGlobal(where), {}, {0, 120 * w.number("notches")}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(figureView(), &event);
    }},
    {"key", key},
    {"tool", chooseTool},
    {"command", runCommand},
    {"answer", [](Words& w) { library.plugin->answer(w.rest("an answer").toUtf8().constData()); }},
    {"printer", [](Words& w) { library.plugin->print_to(w.rest("a file").toUtf8().constData()); }},
    {"wait", [](Words& w) { library.plugin->advance_clock(w.number("a time")); }},
    {"figure", [](Words& w) {
        int n = w.number("a figure");
        if (n < 1 || n > int(pages.size()) || !pages[std::size_t(n) - 1]) fail("no such figure is open");
        makeCurrent(pages[std::size_t(n) - 1]);
    }},
    {"next", [](Words&) { nextFigure(); }},
    {"page_size", [](Words& w) { figureView(); int width = w.number("a width"); current->resize(width, w.number("a height")); }},
    {"close", [](Words&) { figureView(); close(current); settle(); }},
    {"save", [](Words& w) { save(QFileInfo(w.rest("a file")).absoluteFilePath()); }},
    {"holds", holds},
    {"objects", [](Words&) { std::printf("%d objects\n", countObjects()); }},
    {"shot", [](Words& w) { QString file = w.rest("a file"); if (!picture().save(file, "PNG")) fail("can't write " + file); }},
    {"page", [](Words& w) { QString file = w.rest("a file"); if (!wholePage().save(file, "PNG")) fail("can't write " + file); }},
    {"pixel", [](Words& w) { QPoint p; QRgb is = pixel(w, p, picture()); std::printf("%d %d %s\n", p.x(), p.y(), qPrintable(name(is))); }},
    {"expect", [](Words& w) { expect(w, picture()); }},
    {"expect_in_page", [](Words& w) { expect(w, wholePage()); }},
    {"begin_to_open", [](Words& w) { beginToOpen(w.rest("an address")); }},
    {"arrive", [](Words& w) { arrive(std::size_t(w.number("a count of figures"))); }},
    {"serve", [](Words&) { serve(); finishLoading(); }},
    {"follow", [](Words& w) { follow(w.rest("a link")); }},
    {"scroll", [](Words& w) { scroll(w.number("y")); }},
    {"close_page", [](Words&) { closeWebPage(); }},
    {"figures", [](Words& w) { if (w.number("a count") != int(webPage().figures().size())) fail("the page has more or fewer"); }},
    {"title", [](Words& w) {
        figureView();
        if (QString is = library.plugin->title(current->instance()); is != w.rest("a title")) fail(is);
    }},
    {"check", [](Words&) { check(); }},
    {"check_picture", [](Words&) { checkPicture(); }},
    {"mark", [](Words&) { marked = savedObjects(); }},
    {"unchanged", [](Words&) { mustBeSame("the figure has changed: ", marked, savedObjects()); }},
    {"check_undo", [](Words&) { checkUndo(); }},
    {"check_change", [](Words&) { checkChange(); }},
};
// clang-format on

void findFault() {
    settle();
    if (careless && !current && !QApplication::activeModalWidget()) {
        nextFigure();
        if (!current) open({});
    }
    const QString fault = current ? library.plugin->fault(current->instance()) : "";
    if (!fault.isEmpty()) fail(fault);
    if (library.plugin->taken_apart_at_saving()) fail("saving had to take macros apart");
}

// Links to the program's resources: a script that removes a language removes only a link.
void borrowResources(const QDir& home) {
    const QDir own(qEnvironmentVariable("TIRVA_RESOURCES",
                                        QCoreApplication::applicationDirPath() + "/resources"));
    for (QDirIterator it(own.absolutePath(), QDir::Files, QDirIterator::Subdirectories);
         it.hasNext();) {
        const QString link = home.filePath("resources/" + own.relativeFilePath(it.next()));
        home.mkpath(QFileInfo(link).path());
        QFile::link(it.filePath(), link);
    }
    qputenv("TIRVA_RESOURCES", home.filePath("resources").toLocal8Bit());
}

}  // namespace

// Fontconfig keeps offsets in the place of pointers, so the fonts that it names for a rare sign
// look lost.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig.so";
}

int main(int argc, char** argv) {
    if (argc == 2 && argv[1] == std::string_view(TRIAL)) return setOnTrial(argc, argv);
    if (argc != 2) {
        std::fprintf(stderr, "usage: drive SCRIPT\n");
        return 2;
    }
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("LC_ALL", "C.UTF-8");  // texts in English
    QTemporaryDir preferences;     // each run starts with none
    for (const char* place : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"})
        qputenv(place, preferences.path().toLocal8Bit());
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setQuitOnLastWindowClosed(false);
    borrowResources(preferences.path());
    QString failure = loadPlugin(host);
    if (!failure.isEmpty()) {
        std::fprintf(stderr, "drive: %s\n", failure.toLocal8Bit().constData());
        return 1;
    }
    library.plugin->advance_clock(0);  // it stands still from the start
    Lines lines = panel_lines();
    lines.insert(commands.begin(), commands.end());
    int status = play(argv[1], lines, findFault);
    for (Page* page : pages)
        if (page && page->isWindow()) delete page;
    web_pages.clear();
    return status;
}
