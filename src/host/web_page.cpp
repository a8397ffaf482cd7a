#include "host/web_page.h"

#include <QAbstractTextDocumentLayout>
#include <QRegularExpression>
#include <QScrollBar>
#include <QStringDecoder>
#include <QTextBlock>

namespace {

constexpr std::size_t MOST_RESOURCES = 200;

QString decoded(const QByteArray& bytes) {
    QStringDecoder decoder = QStringDecoder::decoderForHtml(bytes);
    return decoder.isValid() ? decoder(bytes) : QString::fromUtf8(bytes);
}

// A picture stands on the base line. Document coordinates.
QPointF cornerOf(const QTextBlock& block, int position, int height) {
    const QRectF frame = block.document()->documentLayout()->blockBoundingRect(block);
    const QTextLine line = block.layout()->lineForTextPosition(position);
    if (!line.isValid()) return frame.topLeft();
    return frame.topLeft() + QPointF(line.cursorToX(position), line.y() + line.ascent() - height);
}

}  // namespace

WebPage::WebPage(const Fetched& page, Fetcher& f, QWidget* parent)
    : QTextBrowser(parent), address(page.address), fetcher(f), html(decoded(page.bytes)) {
    elements = takeElements(html);
    // Else Qt takes all that follows for the link's contents, and hides it.
    html.replace(
        QRegularExpression("(<link\\b[^<>]*+>)", QRegularExpression::CaseInsensitiveOption),
        "\\1</link>");
    setFrameShape(NoFrame);
    setOpenLinks(false);
    document()->setDocumentMargin(20);
    setStyleSheet("QTextBrowser { background: white; color: black; }");  // pages count on it
    connect(this, &QTextBrowser::anchorClicked, [this](const QUrl& link) {
        const QUrl target = address.resolved(link);
        if (target.matches(address, QUrl::RemoveFragment))
            scrollToAnchor(target.fragment());
        else
            followed(target);
    });
    arrived.setSingleShot(true);
    arrived.callOnTimeout([this] { typeset(); });
    typeset();
}

void WebPage::typeset() {
    const int seen = verticalScrollBar()->value();
    setHtml(html);
    verticalScrollBar()->setValue(seen);
    lay();
}

// Always answers something: else Qt would look for the name among the local files.
QVariant WebPage::loadResource(int type, const QUrl& name) {
    const QUrl wanted = address.resolved(name);
    if (resources.size() < MOST_RESOURCES && resources.try_emplace(wanted).second)
        fetcher.get(address, wanted, [=, this](const Fetched& resource) {
            resources[wanted] = resource.bytes;
            if (!wanted.isLocalFile() && !resource.bytes.isEmpty()) arrived.start(0);
        });
    const auto found = resources.find(wanted);
    const QByteArray bytes = found == resources.end() ? QByteArray() : found->second;
    if (type != QTextDocument::ImageResource) return QString::fromUtf8(bytes + '\n');
    QImage picture = QImage::fromData(bytes);
    if (picture.isNull()) {
        picture = QImage(1, 1, QImage::Format_ARGB32);
        picture.fill(Qt::transparent);
    }
    return picture;
}

void WebPage::lay() {
    if (!placed) return;
    const QPoint scrolled(horizontalScrollBar()->value(), verticalScrollBar()->value());
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next())
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QString name = part.fragment().charFormat().toImageFormat().name();
            const std::size_t n = name.startsWith("figure:") ? name.sliced(7).toUInt() : -1;
            if (n >= elements.size()) continue;
            const QSize size = elements[n].size;
            const QPointF corner =
                cornerOf(block, part.fragment().position() - block.position(), size.height());
            placed(n, QRect(corner.toPoint() - scrolled, size));
        }
}

void WebPage::reveal(const QWidget& figure) {
    verticalScrollBar()->setValue(verticalScrollBar()->value() + figure.y());
}

void WebPage::resizeEvent(QResizeEvent* event) {
    QTextBrowser::resizeEvent(event);
    lay();
}

void WebPage::scrollContentsBy(int dx, int dy) {
    QTextBrowser::scrollContentsBy(dx, dy);
    lay();
}
