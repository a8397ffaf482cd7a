#include "qt/plain_line.h"

#include "base/screen.h"
#include "figure/text_record.h"
#include "qt/text.h"
#include "rendering/fonts.h"
#include "texts/codes.h"

#include <QCoreApplication>
#include <QPainter>

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <unordered_map>

namespace tirva {

namespace {

constexpr std::size_t LONGEST = 100, MOST_FONTS = 100;  // bytes; files may name any number

// A font, and what the full layout made of its letters, each between its neighbours.
class kept_font {
public:
    struct letter {
        quint32 glyph = 0;  // 0: it joins a neighbour, or another font lends it
        double offset = 0, advance = 0, width = 0;
    };

    explicit kept_font(const car_info& style) : font(qt_font(style)) {
        // Other faces may shape a letter by more than its neighbours.
        usable = font.family().startsWith("Liberation") && tmGetFontName(style.font) != "Symbol" &&
                 !(style.face & ~(FACE_BOLD | FACE_ITALIC));
        QTextLayout layout("x", font);
        const QTextLine line = only_line(layout);
        const QGlyphRun run = line.glyphRuns().value(0);
        raw = run.rawFont();
        baseline = run.positions().value(0).y();
        height = int(std::ceil(line.height()));
    }

    const letter& letter_of(const QString& text, qsizetype at) {
        const qsizetype before = at > 0, after = at + 1 < text.size();
        auto [place, is_new] =
            letters.try_emplace((before ? text[at - 1].unicode() << 16 : 0) |
                                text[at].unicode() << 8 | (after ? text[at + 1].unicode() : 0));
        if (!is_new) return place->second;
        QTextLayout layout(text.mid(at - before, before + 1 + after), font);
        const QTextLine line = only_line(layout);
        const QList<QGlyphRun> runs = line.glyphRuns();
        if (runs.size() != 1 || runs[0].rawFont() != raw ||
            runs[0].glyphIndexes().size() != layout.text().size())
            return place->second;
        const double x = line.cursorToX(int(before));
        return place->second = {runs[0].glyphIndexes()[before], runs[0].positions()[before].x() - x,
                                line.cursorToX(int(before) + 1) - x, line.naturalTextWidth() - x};
    }

    bool usable;
    QRawFont raw;
    double baseline;
    int height;

private:
    static QTextLine only_line(QTextLayout& layout) {
        layout.beginLayout();
        QTextLine line = layout.createLine();
        line.setLineWidth(1e6);
        layout.endLayout();
        return line;
    }

    QFont font;
    std::unordered_map<int, letter> letters;
};

kept_font& font_of(const car_info& style) {
    static std::map<std::tuple<std::string, int, int, double>, kept_font> kept;
    // Fonts must not outlive the application.
    [[maybe_unused]] static const bool freed = (qAddPostRoutine([] { kept.clear(); }), true);
    if (kept.size() > MOST_FONTS) kept.clear();
    return kept
        .try_emplace({tmGetFontName(style.font), style.size, style.face, screen.screen_resolution},
                     style)
        .first->second;
}

bool is_plain(QChar c) {
    return c.unicode() < 0x100 && c.isPrint();
}

}  // namespace

std::shared_ptr<QtPlainLine> QtPlainLine::of(const rich_text& text, int width, int align) {
    if (text.runs.size() != 1 || text.runs[0].level || text.runs[0].start || align ||
        text.text.empty() || text.text.size() > LONGEST || text.text.back() == ' ')
        return nullptr;
    const QString letters = QString::fromStdString(text.text).replace(FIRM_BLANK, ' ');
    kept_font& font = font_of(text.runs[0].style);
    if (!font.usable || !std::ranges::all_of(letters, is_plain)) return nullptr;

    auto line = std::make_shared<QtPlainLine>();
    QList<quint32> glyphs(letters.size());
    QList<QPointF> places(letters.size());
    line->edges.reserve(std::size_t(letters.size()) + 1);
    edge next{0, 0};
    for (qsizetype i = 0; i < letters.size(); ++i) {
        const auto& letter = font.letter_of(letters, i);
        if (!letter.glyph) return nullptr;
        glyphs[i] = letter.glyph;
        places[i] = {next.x + letter.offset, font.baseline};
        line->edges.push_back(next);
        line->used_width = next.x + letter.width;
        next = {next.byte + (letters[i].unicode() < 0x80 ? 1 : 2), next.x + letter.advance};
    }
    line->edges.push_back(next);
    if (width && line->width() >= width) return nullptr;
    line->line_height = font.height;
    line->color = text.runs[0].style.color;
    line->glyphs.setRawFont(font.raw);
    line->glyphs.setGlyphIndexes(glyphs);
    line->glyphs.setPositions(places);
    return line;
}

int QtPlainLine::width() const {
    return int(std::ceil(used_width));
}

double QtPlainLine::x_of(int byte) const {
    return std::ranges::lower_bound(edges.begin(), edges.end() - 1, byte, {}, &edge::byte)->x;
}

TMRECT QtPlainLine::range(int start, int end) const {
    return {int(std::floor(x_of(start))), 0, int(std::ceil(x_of(std::max(start, end)))),
            line_height};
}

int QtPlainLine::position(TMPOINT where) const {
    return std::ranges::min(edges, {}, [&](edge e) { return std::abs(e.x - where.x); }).byte;
}

void QtPlainLine::draw(QPainter& painter) const {
    painter.setPen(QColor(color));
    painter.drawGlyphRun({}, glyphs);
}

}  // namespace tirva
