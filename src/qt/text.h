// Fonts and laid-out texts. Sizes are whole pixels and glyphs are not hinted, so that a text
// looks the same on every machine and at every zoom.
#pragma once
#include "platform/graf_port.h"

#include <QFont>
#include <QFontMetricsF>
#include <QTextLayout>

#include <cmath>
#include <string_view>
#include <vector>

namespace tirva {

struct rich_text;
struct car_info;

QFont qt_font(const car_info& style);

struct QtFont : TMFont {
    explicit QtFont(const QFont& f) : font(f), metrics(f) {}
    int ascent() const override { return int(std::ceil(metrics.ascent())); }
    int descent() const override { return int(std::ceil(metrics.descent())); }
    int stringWidth(std::string_view text) const override;

    QFont font;
    QFontMetricsF metrics;
};

struct QtTextLayout : text_layout {
    QtTextLayout(const rich_text& text, int width, int align);
    int width() const override { return int(std::ceil(size.width())); }
    int height() const override { return int(std::ceil(size.height())); }
    TMRECT range(int start, int end) const override;
    int position(TMPOINT where) const override;
    TMRECT caret(caret_place at) const override;
    caret_place place(TMPOINT where) const override;
    caret_place line_edge(caret_place at, bool end) const override;
    int next_letter(int byte, bool forward) const override;
    std::vector<TMRECT> marked(int start, int end, int top, int bottom) const override;

    QTextLayout lines;

private:
    int unit_at(int byte) const;
    bool read(const std::string& text, QString& shown);
    void set_styles(const rich_text& text, QString& shown);
    void lay_out(double line_width);
    QTextLine line_at(double y) const;
    QTextLine line_of(caret_place at) const;
    int last_place(const QTextLine& line) const;
    bool runs_one_way(const QTextLine& line) const;
    double caret_x(const QTextLine& line, int unit) const;

    std::vector<int> bytes;  // where each UTF-16 unit stands in the text, and the text's end
    QSizeF size;
};

}  // namespace tirva
