// How a web page lies in its window, and what Qt gets to know of it.
#include "host/web_page.h"

#include "host/page.h"

#include <gtest/gtest.h>

#include <QTextBlock>

#include <optional>

namespace {

struct PageInAWindow : testing::Test {
    PageInAWindow() {
        plugin.text = [](int) { return ""; };
        library.plugin = &plugin;
    }
    ~PageInAWindow() override { library.plugin = nullptr; }

    WebPage& open(const char* address, const QString& html) {
        page.emplace(Fetched{QUrl(address), html.toUtf8()}, fetcher, nullptr);
        page->placed = [this](std::size_t, const QRect& frame) { figure = frame; };
        page->resize(900, 600);
        page->show();
        page->typeset();
        return *page;
    }

    TirvaPlugin plugin{};
    Fetcher fetcher;
    std::optional<WebPage> page;
    QRect figure;
};

// It would look among the local files for any other name.
TEST_F(PageInAWindow, TellsQtOfNoLocalFile) {
    open("http://127.0.0.1:9/a/b.html",
         "<img src=/etc/1.png><img src=../2.png><img src='FILE:///etc/3.png'><img src='http:4.png'>"
         "<img src=':/5.png'><img src='figure:0/../6.png'><embed src=7.fig>");
    QStringList names;
    const QTextBlock line = page->document()->begin();
    for (auto part = line.begin(); !part.atEnd(); ++part)
        names << part.fragment().charFormat().toImageFormat().name();
    names.removeDuplicates();
    EXPECT_EQ(names.join(' ').toStdString(),
              "http://127.0.0.1:9/etc/1.png http://127.0.0.1:9/2.png about:blank "
              "http://127.0.0.1:9/a/:/5.png figure:0");
}

}  // namespace
