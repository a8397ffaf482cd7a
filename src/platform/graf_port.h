// The graphics port: everything the kernel draws on pictures goes through it.
// Coordinates are device pixels, y growing downwards; a whole number is the middle of a pixel,
// so that a level or upright line at whole coordinates is one sharp row of pixels.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// clang-format off
struct rich_text;

enum class blending : unsigned char { copy, multiply };                   // with what was drawn before
enum pen_style : unsigned char { PEN_SOLID, PEN_DASH, PEN_DOT, PEN_NONE };  // dash: 4 on, 6 off; dot: 1 on, 2 off
struct TMPen {
    TMCOLOR color = 0;
    double width = 1;
    pen_style style = PEN_SOLID;
    double phase = 0;  // of the dashes, pixels
    bool operator==(const TMPen&) const = default;
};

struct TMFont {  // a face at a size, styles included
    virtual ~TMFont() = default;
    virtual int ascent() const = 0;
    virtual int descent() const = 0;
    virtual int stringWidth(std::string_view text) const = 0;  // UTF-8; pixels
};

struct TMUniversalBitmap {  // an image of the system
    virtual ~TMUniversalBitmap() = default;
    virtual int width() const = 0;
    virtual int height() const = 0;
    virtual std::vector<unsigned char> pixels() const = 0;  // red, green, blue, alpha; bottom row first
    virtual std::string encoded(const char* format) const = 0;  // "png", "bmp"; empty when it fails
    virtual std::shared_ptr<TMUniversalBitmap> blank() const { return nullptr; }  // a white one of the same size and density
    virtual std::shared_ptr<TMGrafPort> port() = 0;             // to draw into this image
};

// A blank of a text that ends no line.
constexpr char FIRM_BLANK = '\x1E';

struct caret_place {  // of a caret: behind the last letter of a line, or before the first of the next
    int byte = 0;
    int line = -1;  // -1: the one of the letter that follows
};

struct text_layout {  // the laid-out lines of a text; never changed once made
    virtual ~text_layout() = default;
    virtual int width() const = 0;   // of the used rectangle, pixels
    virtual int height() const = 0;
    virtual TMRECT range(int start, int end) const = 0;  // rectangle round the bytes from start to end, from the top left corner
    virtual int position(TMPOINT where) const = 0;       // byte nearest to a place

    // For typing. What nobody types in does without.
    virtual TMRECT caret(caret_place) const { return {}; }               // without width
    virtual caret_place place(TMPOINT) const { return {}; }              // nearest to a point
    virtual caret_place line_edge(caret_place, bool /*end*/) const { return {}; }  // of its line
    virtual int next_letter(int byte, bool /*forward*/) const { return byte; }   // what a reader takes for one
    virtual std::vector<TMRECT> marked(int /*start*/, int /*end*/, int /*top*/, int /*bottom*/) const { return {}; }  // these bytes, in the lines between
};

struct TMGrafPort {
    virtual ~TMGrafPort() = default;
    virtual int getWidth() const = 0;  // of the picture
    virtual int getHeight() const = 0;
    virtual void setPrinting(bool) {}                // strokes keep their width in presentation mode
    virtual double getDensity() const { return 1; }  // the screen's pixels in one of the port's

    // State. save and restore nest and keep the clip, modes, pen, brush and font.
    virtual void save() = 0;
    virtual void restore() = 0;
    virtual void clip(const TMRECT& area) = 0;         // right and bottom edge excluded; narrows the present clip
    virtual void allowsAntialiasing(bool on) = 0;      // on to begin with
    virtual blending setROP2(blending mode) = 0;       // answers the previous one
    virtual void selectPen(const TMPen& pen) = 0;
    virtual void selectBrush(std::optional<TMCOLOR> color) = 0;  // none: hollow
    virtual void selectFont(std::shared_ptr<TMFont> font) = 0;

    // Strokes take the pen, insides the brush.
    virtual void line(double x1, double y1, double x2, double y2) = 0;
    virtual void polyline(std::span<const RPoint> points) = 0;
    virtual void PolyBezier(std::span<const RPoint> points) = 0;  // a start, then two control points and an end for each curve
    virtual void polygon(std::span<const RPoint> points) = 0;  // closed; left open in presentation mode
    virtual void ellipse(double left, double top, double right, double bottom) = 0;
    virtual void arc(double x, double y, double radius, double start, double end) = 0;  // radians, counter-clockwise on the screen
    virtual void setPixel(int x, int y, TMCOLOR color) = 0;
    virtual void frameRect(const TMRECT& area, TMCOLOR color) = 0;
    virtual void fillRect(const TMRECT& area, TMCOLOR color, bool opaque) = 0;  // not opaque: multiplied with the picture
    virtual void drawBackground(TMCOLOR color) = 0;                             // the whole picture, whatever the clip

    // Pictures and texts.
    virtual void drawImage(const TMUniversalBitmap& image, const TMRECT& area, bool opaque) = 0;
    // The image's top left, top right and bottom left corner come to lie on these places.
    virtual void drawImage(const TMUniversalBitmap& image, const RPoint corners[3], bool opaque) = 0;
    virtual void copyPicture(TMGrafPort& source) = 0;  // pixel for pixel, within the clip
    virtual void drawString(double x, double baseline, std::string_view text, TMCOLOR color, double scale) = 0;
    virtual void drawText(const text_layout& text, double x, double y, double scale) = 0;  // top left corner
};
// clang-format on

}  // namespace tirva
