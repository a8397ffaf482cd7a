#include "host/tab.h"

#include "host/page_text.h"
#include "host/web_page.h"

#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QLabel>
#include <QTimer>

#include <algorithm>
#include <memory>

namespace {

constexpr qint64 MOST_PIXELS = 120'000'000;  // of a page's figures, with their images; half a GB

bool isNamedLikeAPage(const QUrl& address) {
    const QString suffix = QFileInfo(address.fileName()).suffix().toLower();
    return suffix == "html" || suffix == "htm";
}

// Servers name their pages as they like. No figure begins with a tag.
bool isWebPage(const Fetched& what) {
    return isNamedLikeAPage(what.address) ||
           QString::fromUtf8(what.bytes.left(256)).trimmed().startsWith('<');
}

}  // namespace

QUrl addressOf(const QString& name) {
    for (const char* scheme : {"http:", "https:", "file:"})
        if (name.startsWith(scheme, Qt::CaseInsensitive)) return QUrl(name);
    return name.isEmpty() ? QUrl() : QUrl::fromLocalFile(QFileInfo(name).absoluteFilePath());
}

bool isFigureFile(const QUrl& address) {
    return address.isEmpty() || (address.isLocalFile() && !isNamedLikeAPage(address));
}

// While all that they call back is still there.
Tab::~Tab() {
    for (Page* figure : figures()) delete figure;
    delete web;
}

QString Tab::open(const QUrl& address) {
    name = address.fileName().isEmpty() ? address.host() : address.fileName();
    addPlace(this, rect());
    places[0].awaited = !isFigureFile(address);
    if (isFigureFile(address))
        return stream(places[0], address.toLocalFile(), address.toLocalFile());

    fetcher.get(address, address, [=, this](const Fetched& what) {
        if (!what.failure.isEmpty() || !isWebPage(what)) return receive(0, what);
        if (!canBeSet(what.text()))
            return receive(0, {what.address, {}, about(what.address, hostText(HOST_TOO_HEAVY))});
        showWebPage(what, address.fragment(QUrl::FullyDecoded));
        changed();
    });
    return address.isLocalFile() && !web ? places[0].notice->text() : QString();
}

bool Tab::busy() const {
    return fetcher.busy() || (web && web->busy());
}

void Tab::showWebPage(const Fetched& page, const QString& anchor) {
    delete places[0].notice;
    places.clear();
    web = new WebPage(page, fetcher, this);
    for (const Element& element : web->elements)  // out of sight until the page gives it a place
        addPlace(web->viewport(), {QPoint(0, -element.size.height() - 1), element.size});
    web->placed = [this](std::size_t place, const QRect& frame) { move(place, frame); };
    web->followed = [this](const QUrl& link) {
        const QString why = refusal(web->address, link);
        if (!why.isEmpty()) return showWarning(this, why);
        isFigureFile(link) ? library.plugin->open(link.toLocalFile().toUtf8()) : followed(link);
    };
    web->setGeometry(rect());
    web->show();
    for (std::size_t i = 0; i < places.size(); ++i)  // before the pictures
        fetcher.get(web->address, web->address.resolved(web->elements[i].reference),
                    [this, i](const Fetched& what) { receive(i, what); });
    web->typeset();
    web->goTo(anchor);
}

// Places.

void Tab::addPlace(QWidget* parent, const QRect& frame) {
    auto* notice = new QLabel(hostText(HOST_LOADING), parent);
    notice->setTextFormat(Qt::PlainText);
    notice->setAlignment(Qt::AlignCenter);
    notice->setWordWrap(true);
    notice->setMargin(12);
    notice->setAutoFillBackground(true);
    notice->setBackgroundRole(QPalette::Window);
    notice->setFrameStyle(QFrame::StyledPanel);
    places.push_back({notice});
    move(places.size() - 1, frame);
    notice->show();
}

void Tab::move(std::size_t place, const QRect& frame) {
    places[place].frame = frame;
    places[place].notice->setGeometry(frame.adjusted(-1, -1, 1, 1));
    if (Page* figure = places[place].figure) figure->place(frame);
}

void Tab::resizeEvent(QResizeEvent*) {
    if (web)
        web->setGeometry(rect());
    else if (!places.empty())
        move(0, rect());
}

// Figures.

void Tab::receive(std::size_t place, const Fetched& what) {
    if (what.failure.isEmpty())
        places[place].arrived = what;
    else
        places[place].notice->setText(what.failure);
    places[place].awaited = what.failure.isEmpty();
    deliver();
}

void Tab::showEvent(QShowEvent*) {
    QTimer::singleShot(0, this, &Tab::deliver);
}

// A figure that is read comes to the front, so none is while the user works in another tab, or is
// in the middle of something in this one. Heavy ones let the window answer between them.
void Tab::deliver() {
    constexpr int LONG = 500;  // milliseconds
    const auto busy = [](Page* figure) { return library.plugin->busy(figure->instance()); };
    QElapsedTimer work;
    work.start();
    for (std::size_t i = 0; i < places.size() && isVisible(); ++i) {
        if (!places[i].arrived) continue;
        if (std::ranges::any_of(figures(), busy) || work.elapsed() > LONG) {
            QTimer::singleShot(100, this, &Tab::deliver);
            break;
        }
        const Fetched what = *places[i].arrived;
        places[i].arrived.reset();
        if (pixels() > MOST_PIXELS) {
            places[i].notice->setText(hostText(HOST_TOO_MANY_PIXELS));
            places[i].awaited = false;
            continue;
        }
        if (!copies) copies.emplace();
        QFile copy(copies->filePath(QString::number(i)));
        if (!copy.open(QIODevice::WriteOnly) || copy.write(what.bytes) < 0 || !copy.flush())
            places[i].notice->setText(copy.errorString());
        else
            stream(places[i], what.address.toEncoded(), copy.fileName());
        activate();
        places[i].awaited = false;
    }
    changed();
}

QString Tab::stream(Place& place, const QString& address, const QString& file) {
    auto figure = std::make_unique<Page>(place.notice->parentWidget());
    figure->place(place.frame);
    figure->show();
    const QString failure = figure->open(address, file);
    place.notice->setText(failure);
    if (!failure.isEmpty()) return failure;
    place.figure = figure.release();
    place.figure->place(place.frame);  // the page may have moved under a message
    return {};
}

std::vector<Page*> Tab::figures() const {
    std::vector<Page*> all;
    for (const Place& place : places)
        if (place.figure) all.push_back(place.figure);
    return all;
}

bool Tab::holds(NPP instance) const {
    return std::ranges::count(figures(), instance, &Page::instance);
}

qint64 Tab::pixels() const {
    qint64 all = 0;
    for (Page* figure : figures()) all += library.plugin->pixels(figure->instance());
    return all;
}

bool Tab::loading() const {
    return std::ranges::any_of(places, &Place::awaited);
}

Page* Tab::front() const {
    const auto all = figures();
    if (all.empty()) return nullptr;
    return std::ranges::count(all, in_front.data()) ? in_front.data() : all.front();
}

void Tab::cameToFront(NPP instance) {
    for (Page* figure : figures())
        if (figure->instance() == instance) in_front = figure;
}

void Tab::activate() {
    if (Page* figure = front()) library.plugin->activate(figure->instance());
}

bool Tab::mayClose() {
    return std::ranges::all_of(figures(), [this](Page* figure) {
        if (web && library.plugin->modified(figure->instance())) web->reveal(*figure);
        return library.plugin->may_close(figure->instance());
    });
}

QString Tab::title() {
    if (!web) {
        const QString own = front() ? library.plugin->title(front()->instance()) : "";
        return own.isEmpty() ? name : own;
    }
    const bool modified = std::ranges::any_of(
        figures(), [](Page* figure) { return library.plugin->modified(figure->instance()); });
    const QString own = web->documentTitle().simplified().left(60);
    return (own.isEmpty() ? name : own) + (modified ? " *" : "");
}

QString Tab::address() const {
    if (web) return web->address.toDisplayString(QUrl::PreferLocalFile);
    return front() ? library.plugin->path(front()->instance()) : "";
}
