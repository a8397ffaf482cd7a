// One line of Latin letters in one style, as names and measures are. A measure changes at every
// step of a drag; this is laid out in a fraction of the time of a QtTextLayout, and looks the same.
#pragma once
#include "platform/graf_port.h"

#include <QGlyphRun>

#include <memory>
#include <vector>

class QPainter;

namespace tirva {

struct QtPlainLine : text_layout {
    // Null for any other text, and for one that would be wrapped or aligned in this width.
    static std::shared_ptr<QtPlainLine> of(const rich_text& text, int width, int align);

    int width() const override;
    int height() const override { return line_height; }
    TMRECT range(int start, int end) const override;
    int position(TMPOINT where) const override;
    void draw(QPainter& painter) const;

private:
    struct edge {  // before each letter, and behind the last
        int byte;
        double x;
    };
    double x_of(int byte) const;

    std::vector<edge> edges;
    double used_width = 0;  // the last letter may lean out
    int line_height = 0;
    QGlyphRun glyphs;
    TMCOLOR color = 0;
};

}  // namespace tirva
