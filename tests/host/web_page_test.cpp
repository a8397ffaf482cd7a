// How a web page lies in its window, and what Qt gets to know of it.
#include "host/web_page.h"

#include "host/page.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QImage>
#include <QTextBlock>
#include <QWheelEvent>

#include <ctime>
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

QRect redPart(const QImage& picture) {
    QRect found;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (picture.pixel(x, y) == qRgb(255, 0, 0)) found |= QRect(x, y, 1, 1);
    return found;
}

// A figure lies where a picture of its size would, at the height that browsers give both.
TEST_F(PageInAWindow, KeepsThePlacesOfFigures) {
    const QString words = "a<br>b<br>c<br>d<br>e<br>f<br>g<br>h<br>i<br>j<br>k<br>l<br>m<br>n<br>o";
    const struct {
        QString name, html;
        int width = 400, top = 20;
    } cases[] = {
        {"alone", "%1"},
        {"below a heading", "<h1>T</h1> %1", 400, 62},
        {"below a heading, as a link", "<h1>T</h1><a href=b>%1</a>", 400, 62},
        {"below a list", "<ul><li>T</ul> %1", 400, 46},
        {"below a rule", "<hr>%1", 400, 38},
        {"below a section", "<section>T</section>%1", 400, 36},
        {"below a table", "<table><tr><td>T</table> %1", 400, 39},
        {"behind words", "<p>Words %1"},
        {"behind words, and too wide for their line", "<p>Words %1", 850, 34},
        {"at the top of a cell", "<table><tr><td>" + words + "<td valign=top>%1</table>", 400, 22},
        {"in the middle", "<table><tr><td>" + words + "<td valign=middle>%1</table>", 400, 27},
        {"at the bottom", "<table><tr><td>" + words + "<td valign=bottom>%1</table>", 400, 32},
        {"in the middle of a line", "<center>%1</center>"},
        {"from right to left", "<p dir=rtl>%1</p>"},
        {"between words from right to left", "<p dir=rtl>\u05d0\u05d1 %1 \u05d0\u05d1</p>"},
        {"between others there", "<p dir=rtl>one %1 two</p>"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name.toStdString());
        const QString size = QString(" width=%1 height=200>").arg(c.width);
        open("file://" TESTS_DIR "/scripts/web/", c.html.arg("<img src=red.png" + size));
        const QRect picture = redPart(page->viewport()->grab().toImage());
        open("file://" TESTS_DIR "/scripts/web/", c.html.arg("<embed src=a.fig" + size));
        EXPECT_EQ(figure.size(), picture.size());
        EXPECT_LE((figure.topLeft() - picture.topLeft()).manhattanLength(), 1);
        EXPECT_NEAR(figure.y(), c.top, 4);
    }
}

TEST_F(PageInAWindow, ShowsPhotosAsTheyWereTaken) {
    open("file://" TESTS_DIR "/rendering/", "<img src=upright.jpg><br><embed src=a.fig>");
    EXPECT_NEAR(figure.y(), 20 + 40, 4);
}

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

// Those that are no figures, too, and whatever follows them.
TEST_F(PageInAWindow, FindsFiguresAmongThousandsOfElements) {
    const QString many = QString("<embed/>").repeated(20'000), more = QString(1'000'000, 'a');
    QString html = many + "<embed src='<table>&#97;.fig'>" + more;
    const std::clock_t start = std::clock();
    const std::vector<Element> found = takeElements(html);
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].reference, "<table>a.fig");
    EXPECT_TRUE(html.startsWith(many + "<img") && html.endsWith(more));
}

// Its text alone would grow, and its figures would cover it.
TEST_F(PageInAWindow, DoesNotZoom) {
    WebPage& shown = open("file:///p.html", "<p>Words<p><embed src=a.fig>");
    const QRect before = figure;
    const QSizeF size = shown.document()->size();
    QWheelEvent wheel({50, 50}, shown.viewport()->mapToGlobal(QPointF(50, 50)), {}, {0, 360}, {},
                      Qt::ControlModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(shown.viewport(), &wheel);
    EXPECT_EQ(shown.document()->size(), size);
    shown.lay();
    EXPECT_EQ(figure, before);
}

}  // namespace
