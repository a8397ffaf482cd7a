#include "qt/text.h"

#include "base/screen.h"
#include "figure/text_record.h"
#include "rendering/fonts.h"
#include "texts/codes.h"

#include <QFontDatabase>
#include <QGlyphRun>

#include <algorithm>
#include <cmath>
#include <map>

namespace tirva {

namespace {

// Texts come from outside. Laying out takes time by the square of both.
constexpr std::size_t MOST_STYLES = 2000;
constexpr int LONGEST_WORD = 1000;

QString family(const std::string& name) {
    static const QString sans = "Liberation Sans", serif = "Liberation Serif",
                         mono = "Liberation Mono";
    // What stands for the faces that figures name, whatever else is installed. Others are added:
    // asking which are there takes long.
    static std::map<std::string, QString> families = {
        {"", sans},
        {"Arial", sans},
        {"Helvetica", sans},
        {"Lucida Grande", sans},
        {"MS Sans Serif", sans},
        {"Modern", sans},
        {"Symbol", sans},
        {"System", sans},
        {"Times New Roman", serif},
        {"Times", serif},
        {"Garamond", serif},
        {"Courier New", mono},
        {"Courier", mono},
    };
    auto [place, is_new] = families.try_emplace(name);
    if (is_new) {
        const QString asked = QString::fromStdString(name);
        place->second = QFontDatabase::hasFamily(asked) ? asked
                        : name.starts_with("Times")     ? serif
                        : name.starts_with("Courier")   ? mono
                                                        : sans;
    }
    return place->second;
}

// The Symbol face has Greek letters in the places of the Latin ones.
QChar greek(QChar c) {
    static const QString capitals = QStringLiteral("ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ"),
                         small = QStringLiteral("αβχδεφγηιϕκλμνοπθρστυϖωξψζ");
    if (c >= u'A' && c <= u'Z') return capitals[c.unicode() - u'A'];
    if (c >= u'a' && c <= u'z') return small[c.unicode() - u'a'];
    return c;
}

QTextCharFormat char_format(const text_run& run) {
    QTextCharFormat format;
    format.setFont(qt_font(run.style));
    QColor color(run.style.color);
    if (run.style.face & FACE_HEAVY)
        format.setTextOutline(QPen(color, format.font().pixelSize() * 0.05));
    if (run.style.face & FACE_OUTLINE) {
        format.setTextOutline(QPen(color, 0.6));
        color = Qt::transparent;
    }
    format.setForeground(color);
    if (run.level)
        format.setVerticalAlignment(run.level > 0 ? QTextCharFormat::AlignSuperScript
                                                  : QTextCharFormat::AlignSubScript);
    return format;
}

}  // namespace

QFont qt_font(const car_info& style) {
    int pixels = int(std::lround(std::abs(style.size) * screen.screen_resolution / 96));
    QFont font(family(style.font ? tmGetFontName(style.font) : ""));
    font.setPixelSize(pixels ? pixels : 12);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setBold(style.face & FACE_BOLD);
    font.setItalic(style.face & FACE_ITALIC);
    font.setUnderline(style.face & FACE_UNDERLINE);
    font.setStrikeOut(style.face & FACE_STRIKE);
    return font;
}

int QtFont::stringWidth(std::string_view text) const {
    return int(std::ceil(
        metrics.horizontalAdvance(QString::fromUtf8(text.data(), qsizetype(text.size())))));
}

QtTextLayout::QtTextLayout(const rich_text& text, int width, int align) {
    QString shown;
    const bool long_words = read(text.text, shown);
    set_styles(text, shown);
    lines.setText(shown);
    QTextOption option(align == 1 ? Qt::AlignHCenter : align == 2 ? Qt::AlignRight : Qt::AlignLeft);
    option.setWrapMode(!width       ? QTextOption::ManualWrap
                       : long_words ? QTextOption::WrapAnywhere
                                    : QTextOption::WrapAtWordBoundaryOrAnywhere);
    lines.setTextOption(option);
    lines.setCacheEnabled(true);
    lay_out(width ? width : 1e6);
    if (!width && align) lay_out(size.width());  // right and centred lines keep to the widest
}

int QtTextLayout::unit_at(int byte) const {
    return int(std::lower_bound(bytes.begin(), bytes.end() - 1, byte) - bytes.begin());
}

// Line ends of every kind become one unit, so that places can be counted back to bytes. True when a
// word is too long to look for places where its line could break.
bool QtTextLayout::read(const std::string& text, QString& shown) {
    int word = 0, longest_word = 0;
    for (std::size_t i = 0; i < text.size();) {
        auto next = i + 1;
        while (next < text.size() && (text[next] & 0xC0) == 0x80) ++next;
        bool line_end = text[i] == '\r' || text[i] == '\n';
        if (text.compare(i, 2, "\r\n") == 0) ++next;
        shown += line_end                ? QString(QChar::LineSeparator)
                 : text[i] == FIRM_BLANK ? QString(QChar::Nbsp)
                                         : QString::fromUtf8(text.data() + i, qsizetype(next - i));
        bytes.resize(std::size_t(shown.size()), int(i));
        word = line_end || text[i] == ' ' ? 0 : word + 1;
        longest_word = std::max(longest_word, word);
        i = next;
    }
    bytes.push_back(int(text.size()));
    return longest_word > LONGEST_WORD;
}

void QtTextLayout::set_styles(const rich_text& text, QString& shown) {
    QList<QTextLayout::FormatRange> formats;
    const std::size_t runs = std::min(text.runs.size(), MOST_STYLES);
    for (std::size_t i = 0; i < runs; ++i) {
        const text_run& run = text.runs[i];
        int start = unit_at(run.start),
            end = i + 1 < runs ? unit_at(text.runs[i + 1].start) : int(shown.size());
        if (tmGetFontName(run.style.font) == "Symbol")
            std::transform(shown.begin() + start, shown.begin() + end, shown.begin() + start,
                           greek);
        if (end > start) formats.append({start, end - start, char_format(run)});
    }
    lines.setFont(qt_font(text.runs.empty() ? car_info{} : text.runs[0].style));
    lines.setFormats(formats);
}

void QtTextLayout::lay_out(double line_width) {
    double top = 0, widest = 0;
    lines.beginLayout();
    for (QTextLine line = lines.createLine(); line.isValid(); line = lines.createLine()) {
        line.setLineWidth(line_width);
        line.setPosition({0, top});
        top += line.height();
        widest = std::max(widest, line.naturalTextWidth());
    }
    lines.endLayout();
    size = {widest, top};
}

TMRECT QtTextLayout::range(int start, int end) const {
    int from = unit_at(start), to = std::max(from, unit_at(end));
    QRectF box;
    for (int i = 0; i < lines.lineCount(); ++i) {
        auto line = lines.lineAt(i);
        int first = std::max(from, line.textStart()),
            last = std::min(to, line.textStart() + line.textLength());
        if (first > last || (first == last && from != to)) continue;
        double left = line.cursorToX(first), right = line.cursorToX(last);
        box |= QRectF(std::min(left, right), line.y(), std::max(std::abs(right - left), 1e-6),
                      line.height());
    }
    return {int(std::floor(box.left())), int(std::floor(box.top())),
            int(std::ceil(box.right() - 1e-6)), int(std::ceil(box.bottom()))};
}

QTextLine QtTextLayout::line_at(double y) const {
    int i = 0;
    while (i + 1 < lines.lineCount() && y >= lines.lineAt(i).rect().bottom()) ++i;
    return lines.lineAt(i);
}

int QtTextLayout::position(TMPOINT where) const {
    const QTextLine line = line_at(where.y);
    return line.isValid() ? bytes[std::size_t(line.xToCursor(where.x))] : 0;
}

// Typing.

QTextLine QtTextLayout::line_of(caret_place at) const {
    const QTextLine line = at.line < 0 ? lines.lineForTextPosition(unit_at(at.byte))
                                       : lines.lineAt(std::min(at.line, lines.lineCount() - 1));
    return line.isValid() ? line : lines.lineAt(lines.lineCount() - 1);
}

bool QtTextLayout::runs_one_way(const QTextLine& line) const {
    constexpr int FIRST_LEFTWARDS = 0x590;  // Hebrew
    return std::ranges::all_of(QStringView(lines.text()).mid(line.textStart(), line.textLength()),
                               [](QChar c) { return c.unicode() < FIRST_LEFTWARDS; });
}

// Behind the blank at which a line was broken begins the next one, behind a hyphen not yet.
int QtTextLayout::last_place(const QTextLine& line) const {
    const int end = line.textStart() + line.textLength();
    const bool blank = end > line.textStart() && lines.text()[end - 1].isSpace() &&
                       lines.text()[end - 1] != QChar::Nbsp;
    return blank ? end - 1 : end;
}

// Where the direction of writing changes Qt's caret stands on the side of the paragraph's own. Ours
// stands behind the letter before it, as behind one just typed.
double QtTextLayout::caret_x(const QTextLine& line, int unit) const {
    if (runs_one_way(line)) return line.cursorToX(unit);
    const bool first = unit <= line.textStart();
    const int letter = first ? unit : lines.previousCursorPosition(unit);
    const auto drawn = line.glyphRuns(letter, lines.nextCursorPosition(letter) - letter);
    if (drawn.isEmpty()) return line.cursorToX(unit);
    const QRectF box = drawn[0].boundingRect();
    return drawn[0].isRightToLeft() == first ? box.right() : box.left();
}

TMRECT QtTextLayout::caret(caret_place at) const {
    const QTextLine line = line_of(at);
    const int x = int(std::floor(caret_x(line, unit_at(at.byte))));
    return {x, int(std::floor(line.y())), x, int(std::ceil(line.rect().bottom()))};
}

caret_place QtTextLayout::place(TMPOINT where) const {
    const QTextLine line = line_at(where.y);
    const int end = last_place(line);
    const auto distance = [&](int unit) { return std::abs(caret_x(line, unit) - where.x); };
    int unit = std::min(line.xToCursor(where.x), end);
    if (distance(end) < distance(unit)) unit = end;
    return {bytes[std::size_t(unit)], line.lineNumber()};
}

caret_place QtTextLayout::line_edge(caret_place at, bool end) const {
    const QTextLine line = line_of(at);
    return {bytes[std::size_t(end ? last_place(line) : line.textStart())], line.lineNumber()};
}

int QtTextLayout::next_letter(int byte, bool forward) const {
    const int unit = unit_at(byte);
    return bytes[std::size_t(forward ? lines.nextCursorPosition(unit)
                                     : lines.previousCursorPosition(unit))];
}

// Where the direction changes, what follows in the text doesn't follow in the line.
std::vector<TMRECT> QtTextLayout::marked(int start, int end, int top, int bottom) const {
    constexpr int LEAST = 3;
    const int from = unit_at(start), to = unit_at(end);
    std::vector<TMRECT> areas;
    for (int i = line_at(top).lineNumber(); i < lines.lineCount(); ++i) {
        const QTextLine line = lines.lineAt(i);
        if (line.y() > bottom) break;
        const int first = std::max(from, line.textStart()),
                  last = std::min(to, line.textStart() + line.textLength());
        if (first >= last) continue;
        const auto add = [&](double left, double right) {
            const int x = int(std::floor(left));
            areas.push_back({x, int(std::floor(line.y())),
                             std::max(int(std::ceil(right)), x + LEAST),
                             int(std::ceil(line.rect().bottom()))});
        };
        if (runs_one_way(line)) {
            add(line.cursorToX(first), line.cursorToX(last));
            continue;
        }
        for (const QGlyphRun& run : line.glyphRuns(first, last - first))
            add(run.boundingRect().left(), run.boundingRect().right());
    }
    return areas;
}

}  // namespace tirva
