// What one tab shows: a figure, or a web page with its figures; from a file or from a server.
#pragma once
#include "host/fetcher.h"
#include "host/page.h"

#include <QPointer>
#include <QTemporaryDir>

#include <functional>
#include <optional>
#include <vector>

class QLabel;
class WebPage;

// A path, or an address that begins with "http:", "https:" or "file:". Empty stays empty.
QUrl addressOf(const QString& name);
bool isFigureFile(const QUrl& address);  // of this machine, or a new one; no web page

class Tab : public QWidget {
public:
    Tab() = default;
    ~Tab() override;

    // Once, when the tab is shown; an empty address makes an empty figure. Answers why a file can't
    // be shown, or an empty text. What goes wrong with a server is told later, in the tab.
    QString open(const QUrl& address);
    bool busy() const;  // more is to come

    QString title();
    QString address() const;             // of its file; empty for a new figure
    std::vector<Page*> figures() const;  // those that could be read, in the page's order
    bool holds(NPP figure) const;
    bool loading() const;  // more figures come
    Page* front() const;   // used last, at first the first; null without any
    void activate();       // the menus act on that one
    void cameToFront(NPP figure);
    bool mayClose();  // asks about each changed figure
    WebPage* webPage() const { return web; }

    std::function<void()> changed = [] {};                           // title or figures
    std::function<void(const QUrl&)> followed = [](const QUrl&) {};  // a link

protected:
    void resizeEvent(QResizeEvent*) override;
    void showEvent(QShowEvent*) override;

private:
    // The room for one figure. The notice frames it, and says why it is not there.
    struct Place {
        QLabel* notice;
        QRect frame{};
        QPointer<Page> figure{};
        bool awaited = true;
        std::optional<Fetched> arrived{};  // waits until the tab is seen and the hand is free
    };
    void addPlace(QWidget* parent, const QRect& frame);
    void receive(std::size_t place, const Fetched& what);
    void deliver();
    QString stream(Place& place, const QString& address, const QString& file);
    qint64 pixels() const;
    void showWebPage(const Fetched& page, const QString& anchor);
    void move(std::size_t place, const QRect& frame);

    QString name;                         // of the file
    std::optional<QTemporaryDir> copies;  // of figures with an address
    Fetcher fetcher;
    WebPage* web = nullptr;
    std::vector<Place> places;
    QPointer<Page> in_front;
};
