// Shows the words and pictures of a web page, and keeps room for its figures. No scripts.
#pragma once
#include "host/elements.h"
#include "host/fetcher.h"

#include <QTextBrowser>
#include <QTimer>

#include <functional>
#include <map>

class WebPage : public QTextBrowser {
public:
    WebPage(const Fetched& page, Fetcher& fetcher, QWidget* parent);

    const QUrl address;
    std::vector<Element> elements;

    void reveal(const QWidget& figure);  // scrolls to it
    void lay();                          // tells where each element lies now
    std::function<void(std::size_t element, const QRect& in_viewport)> placed;
    std::function<void(const QUrl&)> followed;  // a link that leads out of the page

protected:
    QVariant loadResource(int type, const QUrl& name) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    void typeset();

    Fetcher& fetcher;
    QString html;
    std::map<QUrl, QByteArray> resources;  // pictures and style sheets; empty until they arrive
    QTimer arrived;                        // sets the page anew, once for several of them
};
