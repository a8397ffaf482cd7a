#include "rendering/extent.h"

#include "base/numbers.h"
#include "base/vectors.h"
#include "platform/graf_port.h"

#include <algorithm>
#include <climits>
#include <initializer_list>
#include <limits>
#include <utility>

namespace tirva {

namespace {

constexpr double FAR_OFF = std::numeric_limits<double>::infinity();

struct ExtentPort : TMGrafPort {
    explicit ExtentPort(const TMGrafPort& like)
        : width(like.getWidth()), height(like.getHeight()), density(like.getDensity()) {}

    TMRECT take() {
        const auto [from, to] = std::exchange(drawn, {});
        constexpr int smoothed = 2;  // pixels; so much wider are strokes for a projector, too
        const TMRECT area{std::max(to_pixel(from.x) - smoothed, 0),
                          std::max(to_pixel(from.y) - smoothed, 0),
                          std::min(to_pixel(to.x) + 1 + smoothed, width),
                          std::min(to_pixel(to.y) + 1 + smoothed, height)};
        return is_empty(area) ? TMRECT{} : area;
    }

    std::uint64_t take_shape() { return std::exchange(shape, 0); }

    int getWidth() const override { return width; }
    int getHeight() const override { return height; }
    double getDensity() const override { return density; }

    void save() override {}
    void restore() override {}
    void clip(const TMRECT&) override {}
    void allowsAntialiasing(bool) override {}
    blending setROP2(blending mode) override { return mode; }
    void selectPen(const TMPen& pen) override { reach = 2 * pen.width; }  // at a sharp corner
    void selectBrush(std::optional<TMCOLOR>) override {}
    void selectFont(std::shared_ptr<TMFont> chosen) override { font = std::move(chosen); }

    void line(double x1, double y1, double x2, double y2) override {
        add({x1, y1}, {x2, y2}, reach);
    }
    void polyline(std::span<const RPoint> points) override {
        for (RPoint p : points) add(p, p, reach);
    }
    void PolyBezier(std::span<const RPoint> points) override { polyline(points); }
    void polygon(std::span<const RPoint> points) override { polyline(points); }
    void ellipse(double left, double top, double right, double bottom) override {
        add({left, top}, {right, bottom}, reach);
    }
    void arc(double x, double y, double radius, double start, double end) override {
        add({x, y}, {x, y}, radius + reach);
        note({radius * start, radius * end});
    }
    void setPixel(int x, int y, TMCOLOR) override { add({x, y, x, y}); }
    void frameRect(const TMRECT& area, TMCOLOR) override { add(area); }
    void fillRect(const TMRECT& area, TMCOLOR, bool) override { add(area); }
    void drawBackground(TMCOLOR) override { add({0, 0, width, height}); }

    void drawImage(const TMUniversalBitmap&, const TMRECT& area, bool) override { add(area); }
    void drawImage(const TMUniversalBitmap&, const RPoint corners[3], bool) override {
        add(corners[1], corners[2], 0);
        add(corners[0], corners[1] + corners[2] - corners[0], 0);
    }
    void copyPicture(TMGrafPort&) override { add({0, 0, width, height}); }
    // Slanted letters and accents reach beyond their boxes, by less than a line's height.
    void drawString(double x, double baseline, std::string_view text, TMCOLOR,
                    double scale) override {
        if (!font) return add({0, 0, width, height});
        add({x, baseline}, {x + scale * font->stringWidth(text), baseline},
            scale * (font->ascent() + font->descent()));
    }
    void drawText(const text_layout& text, double x, double y, double scale) override {
        const int right = std::max(text.width(), text.range(0, INT_MAX).right);  // when aligned
        add({x, y}, {x + scale * right, y + scale * text.height()}, scale * text.height() / 2);
    }

private:
    // To a quarter of a pixel: computed places tremble.
    void note(std::initializer_list<double> places) {
        for (double place : places)
            shape = (shape ^ unsigned(to_pixel(4 * place))) * 1099511628211U;
    }
    void add(RPoint a, RPoint b, double margin) {
        note({a.x, a.y, b.x, b.y, margin});
        auto& [from, to] = drawn;
        from = {std::min(from.x, std::min(a.x, b.x) - margin),
                std::min(from.y, std::min(a.y, b.y) - margin)};
        to = {std::max(to.x, std::max(a.x, b.x) + margin),
              std::max(to.y, std::max(a.y, b.y) + margin)};
    }
    void add(const TMRECT& area) {
        add(RPoint(area.left, area.top), RPoint(area.right, area.bottom), 0);
    }

    struct corners {
        RPoint from{FAR_OFF, FAR_OFF}, to{-FAR_OFF, -FAR_OFF};
    };
    corners drawn;
    std::uint64_t shape = 0;
    int width, height;
    double density;
    double reach = 2;  // of the pen, from the middle of a stroke
    std::shared_ptr<TMFont> font;
};

}  // namespace

TMRECT united(const TMRECT& a, const TMRECT& b) {
    if (is_empty(a) || is_empty(b)) return is_empty(a) ? b : a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

ExtentDevice::ExtentDevice(const DisplayDevice& like) {
    portRect = like.portRect;
    ratio = like.ratio;
    dc = std::make_shared<ExtentPort>(*like.dc);
}

TMRECT ExtentDevice::take_extent() {
    return static_cast<ExtentPort&>(*dc).take();
}

std::uint64_t ExtentDevice::take_shape() {
    return static_cast<ExtentPort&>(*dc).take_shape();
}

}  // namespace tirva
