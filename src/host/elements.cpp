#include "host/elements.h"

#include "host/page.h"

#include <QMap>
#include <QRegularExpression>
#include <QTextDocumentFragment>
#include <QUrl>

#include <algorithm>
#include <optional>

namespace {

constexpr std::size_t MOST_FIGURES = 20;
constexpr qsizetype LONGEST_ADDRESS = 2000;   // characters
constexpr int SMALLEST = 50, LARGEST = 4000;  // pixels
constexpr QSize USUAL(600, 450);

using Attributes = QMap<QString, QString>;

// From behind a tag's name to behind its end. The page was found to be sound text when its tags
// were looked for: to have it checked for each would take minutes.
Attributes readAttributes(const QString& html, qsizetype& at) {
    static const QRegularExpression attribute(
        R"re(\G[\s/]*+(?:>|([^\s=>]++)(?:\s*+=\s*+(?|"([^"]*+)"|'([^']*+)'|([^\s>]*+)))?))re");
    Attributes found;
    for (auto matches =
             attribute.globalMatch(html, at, QRegularExpression::NormalMatch,
                                   QRegularExpression::DontCheckSubjectStringMatchOption);
         matches.hasNext();) {
        const auto match = matches.next();
        at = match.capturedEnd();
        if (!match.hasCaptured(1)) break;
        found.insert(match.captured(1).toLower(), match.captured(2));
    }
    return found;
}

// Pixels; a share of the window counts as no size.
int length(QString value, int usual) {
    bool number = false;
    const double pixels = value.remove("px").toDouble(&number);
    return number && pixels == pixels ? int(std::clamp<double>(pixels, SMALLEST, LARGEST)) : usual;
}

std::optional<Element> figureOf(const Attributes& tag, const char* source) {
    if (tag[source].size() > LONGEST_ADDRESS) return {};
    QString value = tag[source];
    value.replace('<', "&lt;");  // it holds characters by name, no tags
    const QString reference = QTextDocumentFragment::fromHtml(value).toPlainText().trimmed();
    const QString path = QUrl(reference).path().toLower();
    const bool ours =
        tag["type"].toLower() == FIGURE_TYPE || path.endsWith(".fig") || path.endsWith(".env");
    if (!ours || reference.isEmpty()) return {};
    return Element{reference,
                   {length(tag["width"], USUAL.width()), length(tag["height"], USUAL.height())}};
}

}  // namespace

std::vector<Element> takeElements(QString& html) {
    static const QRegularExpression tags(R"(<(!--|(?:script|object|embed|/object)\b))",
                                         QRegularExpression::CaseInsensitiveOption);
    std::vector<Element> elements;
    QString shown;
    qsizetype copied = 0, at = 0;  // the text before them is in shown; is read
    int depth = 0;  // of objects inside a figure's, whose contents are for other browsers
    for (auto matches = tags.globalMatch(html); matches.hasNext();) {
        const auto match = matches.next();
        if (match.capturedStart() < at) continue;
        const QString name = match.captured(1).toLower();
        at = match.capturedEnd();
        if (name == "!--" || name == "script") {
            at = html.indexOf(name == "script" ? "</script" : "-->", at, Qt::CaseInsensitive);
            if (at < 0) break;
        } else if (depth) {
            depth += (name == "object") - (name == "/object");
            if (!depth) readAttributes(html, at), copied = at;
        } else if (name != "/object" && elements.size() < MOST_FIGURES) {
            const auto figure =
                figureOf(readAttributes(html, at), name == "object" ? "data" : "src");
            if (!figure) continue;
            shown += html.sliced(copied, match.capturedStart() - copied);
            shown += QString("<img src='%1' width=%2 height=%3>")
                         .arg(pictureOf(elements.size()))
                         .arg(figure->size.width())
                         .arg(figure->size.height());
            elements.push_back(*figure);
            copied = at;
            depth = name == "object";
        }
    }
    html = shown + html.sliced(copied);
    return elements;
}
