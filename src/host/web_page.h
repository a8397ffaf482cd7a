// Shows the words and pictures of a web page, and keeps room for its figures. No scripts.
#pragma once
#include "host/elements.h"
#include "host/fetcher.h"

#include <QTextBrowser>
#include <QTimer>

#include <functional>
#include <map>
#include <optional>
#include <utility>

class WebPage : public QTextBrowser {
public:
    WebPage(const Fetched& page, Fetcher& fetcher, QWidget* parent);

    const QUrl address;
    std::vector<Element> elements;

    void typeset();                      // anew, with the pictures and style sheets that are there
    void reveal(const QWidget& figure);  // scrolls to it
    void goTo(const QString& anchor);    // and stays there while pictures arrive
    void lay();                          // tells where each element lies now
    std::function<void(std::size_t element, const QRect& in_viewport)> placed;
    std::function<void(const QUrl&)> followed;  // a link that leads out of the page
    bool busy() const { return arrived.isActive(); }

protected:
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void nameImages(QTextDocument& text) const;
    void breakLines();
    QVariant resource(int type, const QUrl& name);
    QVariant picture(QByteArray bytes);
    void tryStyleSheets();
    std::optional<std::size_t> elementIn(const QTextImageFormat& image) const;

    Fetcher& fetcher;
    QString html;
    std::map<std::pair<int, QUrl>, QVariant> resources;  // by type: pictures and style sheets
    qint64 pixels_left = 40'000'000;                     // of the pictures
    bool untried = false;                                // a style sheet is
    QString anchor;
    int anchored = 0;     // where it was found
    bool broken = false;  // some line was, before an image
    QTimer arrived;       // sets the page anew, once for several of them
};
