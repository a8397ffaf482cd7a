#include "host/web_page.h"

#include "host/page_text.h"

#include <QAbstractTextDocumentLayout>
#include <QBuffer>
#include <QElapsedTimer>
#include <QImageReader>
#include <QPointer>
#include <QScrollBar>
#include <QTextBlock>
#include <QWheelEvent>

#include <cmath>
#include <ranges>
#include <utility>

namespace {

constexpr std::size_t MOST_RESOURCES = 200;

struct Image {
    int position, length;
    QTextImageFormat format;
};

std::vector<Image> imagesIn(const QTextDocument& text) {
    std::vector<Image> images;
    for (QTextBlock block = text.begin(); block.isValid(); block = block.next())
        for (auto part = block.begin(); !part.atEnd(); ++part)
            if (const QTextFragment f = part.fragment(); f.charFormat().isImageFormat())
                images.push_back({f.position(), f.length(), f.charFormat().toImageFormat()});
    return images;
}

struct Place {
    int at;  // in its block
    QPointF block;
    QTextLine line;
};

Place placeOf(const Image& image, const QTextDocument& text) {
    const QTextBlock block = text.findBlock(image.position);
    const QPointF corner = text.documentLayout()->blockBoundingRect(block).topLeft();
    const int at = image.position - block.position();
    return {at, corner, block.layout()->lineForTextPosition(at)};
}

}  // namespace

WebPage::WebPage(const Fetched& page, Fetcher& f, QWidget* parent)
    : QTextBrowser(parent), address(page.address), fetcher(f), html(page.text()) {
    elements = takeElements(html);
    setFrameShape(NoFrame);
    setOpenLinks(false);
    setStyleSheet("QTextBrowser { background: white; color: black; }");  // pages count on it
    connect(this, &QTextBrowser::anchorClicked, [this](const QUrl& link) {
        const QUrl target = address.resolved(link);
        if (target.matches(address, QUrl::RemoveFragment))
            goTo(target.fragment(QUrl::FullyDecoded));
        else
            followed(target);
    });
    arrived.setSingleShot(true);
    arrived.callOnTimeout([this] {
        QElapsedTimer work;
        work.start();
        typeset();
        arrived.setInterval(10 * int(work.elapsed()));  // many may still come, one by one
    });
}

void WebPage::typeset() {
    if (std::exchange(untried, false)) tryStyleSheets();
    auto* text = new PageText(
        html, [this](int type, const QUrl& name) { return resource(type, name); }, this);
    nameImages(*text);
    text->setDefaultFont(font());
    text->documentLayout()->setPaintDevice(viewport());

    const int seen = verticalScrollBar()->value();
    const QPointer<QTextDocument> former = document();
    setDocument(text);
    delete former;
    breakLines();
    verticalScrollBar()->setValue(seen);
    if (!anchor.isEmpty() && seen == anchored) goTo(anchor);
    lay();
}

// In places Qt takes an image's name for that of a local file: when it looks for a sharper variant,
// and when a part of the page is copied. So each becomes an address that the page may open.
void WebPage::nameImages(QTextDocument& text) const {
    QTextCursor cursor(&text);
    cursor.beginEditBlock();
    for (Image& image : imagesIn(text)) {
        if (elementIn(image.format)) {
            image.format.setVerticalAlignment(QTextCharFormat::AlignNormal);  // not its cell's
        } else {
            const QUrl wanted = address.resolved(image.format.name());
            const bool allowed = refusal(address, wanted).isEmpty();
            image.format.setName(allowed ? wanted.toString(QUrl::FullyEncoded) : "about:blank");
        }
        cursor.setPosition(image.position);
        cursor.setPosition(image.position + image.length, QTextCursor::KeepAnchor);
        cursor.setCharFormat(image.format);
    }
    cursor.endEditBlock();
}

// An image that doesn't fit into its line goes to the next, but Qt leaves room for it in both.
void WebPage::breakLines() {
    broken = false;
    for (const Image& image : imagesIn(*document()) | std::views::reverse) {
        const Place place = placeOf(image, *document());
        if (!place.at || !place.line.isValid() || place.line.textStart() != place.at ||
            document()->characterAt(image.position - 1) == QChar::LineSeparator)
            continue;
        QTextCursor cursor(document());
        cursor.setPosition(image.position);
        cursor.insertText(QChar(QChar::LineSeparator));
        broken = true;
    }
}

// Pictures and style sheets.

QVariant WebPage::resource(int type, const QUrl& name) {
    const QUrl wanted = address.resolved(name);
    const bool is_picture = type == QTextDocument::ImageResource;
    const auto key = std::pair(type, wanted);
    if (!resources.contains(key)) {
        if (resources.size() == MOST_RESOURCES) return PageText::nothing(type);
        resources[key] = PageText::nothing(type);
        fetcher.get(address, wanted, [=, this](const Fetched& what) {
            if (what.bytes.isEmpty()) return;
            resources[key] =
                is_picture ? picture(what.bytes) : QVariant(QString::fromUtf8(what.bytes));
            untried |= !is_picture;
            if (!arrived.isActive() && !(is_picture && wanted.isLocalFile())) arrived.start();
        });
    }
    return is_picture || !untried ? resources[key] : PageText::nothing(type);
}

// Not in vector formats: their images may name local files.
QVariant WebPage::picture(QByteArray bytes) {
    static const QList<QByteArray> formats{"png", "jpeg", "gif", "bmp", "ico", "webp"};
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);  // as browsers do
    if (formats.contains(reader.format())) {
        const QSize size = reader.size();
        pixels_left -= qint64(size.width()) * size.height();
        const QPixmap read = QPixmap::fromImage(pixels_left < 0 ? QImage() : reader.read());
        if (!read.isNull()) return read;
    }
    return PageText::nothing(QTextDocument::ImageResource);
}

// Those that ask too much of Qt go.
void WebPage::tryStyleSheets() {
    QString sheets;
    for (const auto& [key, resource] : resources)
        if (key.first == QTextDocument::StyleSheetResource) sheets += resource.toString();
    if (canBeSet("<style>" + sheets + "</style>" + html)) return;
    for (auto& [key, resource] : resources)
        if (key.first == QTextDocument::StyleSheetResource) resource = QString();
}

// Places.

std::optional<std::size_t> WebPage::elementIn(const QTextImageFormat& image) const {
    const std::size_t n = image.name().section(':', 1).toULong();
    return n < elements.size() && image.name() == pictureOf(n) ? std::optional(n) : std::nullopt;
}

void WebPage::lay() {
    if (!placed) return;
    const QPoint scrolled(horizontalScrollBar()->value(), verticalScrollBar()->value());
    for (const Image& image : imagesIn(*document())) {
        const auto element = elementIn(image.format);
        if (!element) continue;
        const QSize size = elements[*element].size;
        const auto& [at, block, line] = placeOf(image, *document());
        if (!line.isValid()) continue;
        const qreal x = line.cursorToX(at), next = line.cursorToX(at + 1);
        const bool leftwards = std::abs(x - size.width() - next) < 1;
        const QPointF corner =
            block + QPointF(leftwards ? next : x, line.y() + line.ascent() - size.height());
        placed(*element, QRect(corner.toPoint() - scrolled, size));
    }
}

void WebPage::reveal(const QWidget& figure) {
    verticalScrollBar()->setValue(verticalScrollBar()->value() + figure.y());
}

void WebPage::goTo(const QString& name) {
    anchor = name;
    scrollToAnchor(anchor);
    anchored = verticalScrollBar()->value();
}

void WebPage::resizeEvent(QResizeEvent* event) {
    QTextBrowser::resizeEvent(event);
    if (broken && !arrived.isActive()) arrived.start();  // more may fit into a line now
    breakLines();
    lay();
}

// With Ctrl Qt would enlarge the text alone, which then lies under the figures.
void WebPage::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) QTextBrowser::wheelEvent(event);
}

void WebPage::scrollContentsBy(int dx, int dy) {
    QTextBrowser::scrollContentsBy(dx, dy);
    lay();
}
