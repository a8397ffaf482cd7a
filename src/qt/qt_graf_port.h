// Pictures and the port that draws on them.
// The port counts in logical pixels; a picture for a dense screen holds several device pixels for
// each.
#pragma once
#include "platform/graf_port.h"

#include <QImage>
#include <QPainter>

namespace tirva {

struct QtGrafPort;

struct QtBitmap : TMUniversalBitmap, std::enable_shared_from_this<QtBitmap> {
    explicit QtBitmap(QImage source) : image(std::move(source)) {}
    // A white picture of this size in logical pixels.
    static std::shared_ptr<QtBitmap> create(int width, int height, double density = 1);

    int width() const override;
    int height() const override;
    std::vector<unsigned char> pixels() const override;
    std::string encoded(const char* format) const override;
    std::shared_ptr<TMUniversalBitmap> blank() const override;
    std::shared_ptr<TMGrafPort> port() override;  // the same one as long as somebody holds it

    QImage image;  // paint it where it lies; a copy made while a port is open copies every pixel

private:
    std::weak_ptr<QtGrafPort> open_port;
};

struct QtGrafPort : TMGrafPort {
    explicit QtGrafPort(std::shared_ptr<QtBitmap> picture);
    ~QtGrafPort() override;

    int getWidth() const override { return picture->width(); }
    int getHeight() const override { return picture->height(); }
    void setPrinting(bool on) override { printing = on; }
    double getDensity() const override { return density; }

    void save() override;
    void restore() override;
    void clip(const TMRECT& area) override;
    void allowsAntialiasing(bool on) override;
    blending setROP2(blending mode) override;
    void selectPen(const TMPen& pen) override;
    void selectBrush(std::optional<TMCOLOR> color) override { now.brush = color; }
    void selectFont(std::shared_ptr<TMFont> font) override { now.font = std::move(font); }

    void line(double x1, double y1, double x2, double y2) override;
    void polyline(std::span<const RPoint> points) override;
    void PolyBezier(std::span<const RPoint> points) override;
    void polygon(std::span<const RPoint> points) override;
    void ellipse(double left, double top, double right, double bottom) override;
    void arc(double x, double y, double radius, double start, double end) override;
    void setPixel(int x, int y, TMCOLOR color) override {
        fillRect({x, y, x + 1, y + 1}, color, true);
    }
    void frameRect(const TMRECT& area, TMCOLOR color) override;
    void fillRect(const TMRECT& area, TMCOLOR color, bool opaque) override;
    void drawBackground(TMCOLOR color) override;

    void drawImage(const TMUniversalBitmap& image, const TMRECT& area, bool opaque) override;
    void drawImage(const TMUniversalBitmap& image, const RPoint corners[3], bool opaque) override;
    void copyPicture(TMGrafPort& source) override;
    void drawString(double x, double baseline, std::string_view text, TMCOLOR color,
                    double scale) override;
    void drawText(const text_layout& text, double x, double y, double scale) override;

private:
    struct State {
        TMPen pen;
        std::optional<TMCOLOR> brush;
        std::shared_ptr<TMFont> font;
        blending mode = blending::copy;
    };
    struct Blend;   // another way of mixing with the picture, for one call
    struct Factor;  // what the picture is multiplied by

    double middle(double v) const { return (v + 0.5) * density; }
    double sharp(double v) const;
    QPointF at(RPoint p) const { return {middle(p.x), middle(p.y)}; }
    void place(std::span<const RPoint> points);  // as points_
    QRectF bounds() const;                       // of the points just placed
    void thin_out();
    void cut_edges();  // of their polygon
    bool stroke();
    void sharp_line(bool upright, double place, double first, double last);
    void round_ends(QPointF from, QPointF to);
    void count_dashes(const QRectF& bounds);
    void fill();
    template <typename Paint>
    void multiply(const QRectF& bounds, Paint paint);

    std::shared_ptr<QtBitmap> picture;
    double density;
    bool printing = false;
    State now;
    std::vector<State> saved;
    double pen_width = 1;     // of the selected pen, device pixels
    bool pen_is_set = false;  // the painter has the selected pen
    std::vector<QPointF> points_;
    std::unique_ptr<Factor> factor;
    QPainter painter;
};

}  // namespace tirva
