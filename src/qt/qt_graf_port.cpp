#include "qt/qt_graf_port.h"

#include "base/numbers.h"
#include "qt/plain_line.h"
#include "qt/text.h"
#include "rendering/layers_state.h"

#include <QBuffer>
#include <QPainterPath>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tirva {

namespace {

QColor opaque(TMCOLOR color) {
    return QColor::fromRgb(color);
}

const QImage& image_of(const TMUniversalBitmap& bitmap) {
    return static_cast<const QtBitmap&>(bitmap).image;
}

}  // namespace

std::shared_ptr<QtBitmap> QtBitmap::create(int width, int height, double density) {
    QImage image(std::max(1, int(std::ceil(width * density))),
                 std::max(1, int(std::ceil(height * density))), QImage::Format_RGB32);
    image.setDevicePixelRatio(density);
    image.fill(Qt::white);
    return std::make_shared<QtBitmap>(std::move(image));
}

// Images hold whole device pixels: 33 / 1.1 is a trifle less than the 30 asked for.
int QtBitmap::width() const {
    return int(image.width() / image.devicePixelRatio() + 1e-6);
}
int QtBitmap::height() const {
    return int(image.height() / image.devicePixelRatio() + 1e-6);
}

std::vector<unsigned char> QtBitmap::pixels() const {
    auto plain = image.convertToFormat(QImage::Format_RGBA8888);
    std::vector<unsigned char> all;
    all.reserve(std::size_t(plain.sizeInBytes()));
    for (int y = plain.height() - 1; y >= 0; --y)
        all.insert(all.end(), plain.constScanLine(y), plain.constScanLine(y) + plain.width() * 4);
    return all;
}

std::shared_ptr<TMUniversalBitmap> QtBitmap::blank() const {
    return create(width(), height(), image.devicePixelRatio());
}

std::string QtBitmap::encoded(const char* format) const {
    QByteArray bytes;
    QBuffer buffer(&bytes);
    return image.save(&buffer, format) ? bytes.toStdString() : std::string();
}

std::shared_ptr<TMGrafPort> QtBitmap::port() {
    auto open = open_port.lock();
    if (!open) open_port = open = std::make_shared<QtGrafPort>(shared_from_this());
    return open;
}

struct QtGrafPort::Blend {
    Blend(QtGrafPort& p, bool opaque)
        : port(p), before(p.setROP2(opaque ? blending::copy : blending::multiply)) {}
    ~Blend() { port.setROP2(before); }
    QtGrafPort& port;
    blending before;
};

struct QtGrafPort::Factor {
    explicit Factor(QSize size) : image(size, QImage::Format_RGB32) {
        image.fill(Qt::white);
        painter.begin(&image);
        painter.setPen(Qt::NoPen);
    }
    QImage image;  // white between two calls
    QPainter painter;
};

// The painter counts in device pixels: every place goes through middle(), sharp() or density.
QtGrafPort::QtGrafPort(std::shared_ptr<QtBitmap> p)
    : picture(std::move(p)), density(picture->image.devicePixelRatio()), painter(&picture->image) {
    painter.scale(1 / density, 1 / density);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    selectPen({});
}

QtGrafPort::~QtGrafPort() = default;

// Where the middle of a level or upright stroke comes to lie so that its edges fall between device
// pixels.
double QtGrafPort::sharp(double v) const {
    double half = pen_width / 2;
    return std::floor(middle(v) - half + 0.5) + half;
}

void QtGrafPort::save() {
    saved.push_back(now);
    painter.save();
}

void QtGrafPort::restore() {
    if (saved.empty()) return;
    painter.restore();
    now = std::move(saved.back());
    saved.pop_back();
    pen_is_set = false;
    selectPen(now.pen);
}

// In whole pixels of the screen, so that the painter and our own loops agree on them.
void QtGrafPort::clip(const TMRECT& area) {
    const auto edge = [&](int v) { return to_pixel(v * density); };
    const int left = edge(area.left), top = edge(area.top);
    // A picture may have part of a pixel more than its size says.
    const int right = edge(area.right) + (area.right >= getWidth()),
              bottom = edge(area.bottom) + (area.bottom >= getHeight());
    painter.setClipRect(QRect(left, top, right - left, bottom - top), Qt::IntersectClip);
}

void QtGrafPort::allowsAntialiasing(bool on) {
    painter.setRenderHint(QPainter::Antialiasing, on);
}

blending QtGrafPort::setROP2(blending mode) {
    if (mode != now.mode)
        painter.setCompositionMode(mode == blending::multiply
                                       ? QPainter::CompositionMode_Multiply
                                       : QPainter::CompositionMode_SourceOver);
    return std::exchange(now.mode, mode);
}

void QtGrafPort::selectPen(const TMPen& pen) {
    double wide =
        std::max(1.0, std::round((pen.width + (layers.mode_presentation && !printing)) * density));
    if (pen == now.pen && wide == pen_width) return;
    now.pen = pen;
    pen_width = wide;
    pen_is_set = false;
}

// Gives the painter the selected pen. False when the pen draws nothing.
bool QtGrafPort::stroke() {
    if (pen_is_set) return now.pen.style != PEN_NONE;
    pen_is_set = true;
    if (now.pen.style == PEN_NONE) {
        painter.setPen(Qt::NoPen);
        return false;
    }
    QPen pen(opaque(now.pen.color), pen_width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
    if (now.pen.style == PEN_SOLID) {
        if (pen_width == 1)
            pen.setCosmetic(true);  // the painter's fast way
        else
            pen.setJoinStyle(Qt::RoundJoin);
    } else {
        // Whole pixels of the screen, so that level and upright dashes are sharp.
        const bool dash = now.pen.style == PEN_DASH;
        double on = std::round((dash ? 4 : 1) * density),
               off = std::round((dash ? 6 : 2) * density);
        pen.setDashPattern({on / pen_width, off / pen_width});
        pen.setDashOffset(std::fmod(now.pen.phase * density, on + off) / pen_width);
    }
    painter.setPen(pen);
    return true;
}

// The painter's fast way cuts a thin stroke at the picture's edge before it counts the dashes: they
// would jump about while the stroke moves. A trifle more width has them counted first.
void QtGrafPort::count_dashes(const QRectF& bounds) {
    if (now.pen.style == PEN_SOLID || pen_width > 1 ||
        QRectF(picture->image.rect()).contains(bounds))
        return;
    auto pen = painter.pen();
    pen.setWidthF(1.0001);
    painter.setPen(pen);
    pen_is_set = false;
}

void QtGrafPort::fill() {
    if (now.brush)
        painter.setBrush(opaque(*now.brush));
    else
        painter.setBrush(Qt::NoBrush);
}

// Multiplies the picture by a shape in the brush's colour. The painter's own way spreads every few
// rows over threads: it takes ten times as long.
template <typename Paint>
void QtGrafPort::multiply(const QRectF& bounds, Paint paint) {
    QRect area = bounds.toAlignedRect().adjusted(-1, -1, 1, 1) & picture->image.rect();
    if (painter.hasClipping()) area &= painter.clipBoundingRect().toRect();
    if (area.isEmpty()) return;
    if (!factor) factor = std::make_unique<Factor>(picture->image.size());
    factor->painter.setRenderHint(QPainter::Antialiasing,
                                  painter.testRenderHint(QPainter::Antialiasing));
    factor->painter.setClipRect(area);
    factor->painter.setBrush(opaque(*now.brush));
    paint(factor->painter);

    constexpr QRgb white = 0xFFFFFFFF;
    auto part = [](int a, int b) { return (a * b + 127) / 255; };
    QRgb below = white, by = white, product = white;  // of the pixel before, mostly the same again
    for (int y = area.top(); y <= area.bottom(); ++y) {
        auto* t = reinterpret_cast<QRgb*>(picture->image.scanLine(y));
        auto* f = reinterpret_cast<QRgb*>(factor->image.scanLine(y));
        for (int x = area.left(); x <= area.right(); ++x) {
            if (f[x] == white) continue;
            if (t[x] != below || f[x] != by) {
                below = t[x], by = f[x];
                product = qRgb(part(qRed(below), qRed(by)), part(qGreen(below), qGreen(by)),
                               part(qBlue(below), qBlue(by)));
            }
            t[x] = product;
            f[x] = white;
        }
    }
}

// Drawn apart they take a tenth of the time of a line with round caps.
void QtGrafPort::round_ends(QPointF from, QPointF to) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(opaque(now.pen.color));
    pen_is_set = false;
    painter.drawEllipse(from, pen_width / 2, pen_width / 2);
    painter.drawEllipse(to, pen_width / 2, pen_width / 2);
}

// Both end pixels belong to a line; a thick one reaches half its width further, so that the sides
// of a polygon meet.
void QtGrafPort::line(double x1, double y1, double x2, double y2) {
    if (now.pen.style == PEN_NONE) return;
    if (x1 == x2) return sharp_line(true, x1, y1, y2);
    if (y1 == y2) return sharp_line(false, y1, x1, x2);
    const auto from = at({x1, y1}), to = at({x2, y2});
    stroke();
    painter.drawLine(from, to);
    if (now.pen.style == PEN_SOLID && pen_width >= 3) round_ends(from, to);
}

// Upright at an x, or level at a y.
void QtGrafPort::sharp_line(bool upright, double place, double first, double last) {
    auto point = [=](double along, double across) {
        return upright ? QPointF(across, along) : QPointF(along, across);
    };
    const auto [from, to] = std::minmax({first, last});
    const double centre = sharp(place), edge = centre - pen_width / 2;
    if (now.pen.style != PEN_SOLID) {
        stroke();
        double start = std::round(from * density), end = std::round((to + 1) * density);
        if (first > last) std::swap(start, end);
        return painter.drawLine(point(start, centre), point(end, centre));
    }
    const double start = sharp(from), end = sharp(to);
    const bool thick = pen_width >= 3;
    if (thick) round_ends(point(start, centre), point(end, centre));
    const double beyond = thick ? 0 : pen_width / 2;
    painter.fillRect(QRectF(point(std::floor(start - beyond), edge),
                            point(std::ceil(end + beyond), edge + pen_width)),
                     opaque(now.pen.color));
}

void QtGrafPort::place(std::span<const RPoint> points) {
    points_.clear();
    for (auto& p : points) points_.push_back(at(p));
}

QRectF QtGrafPort::bounds() const {
    auto [left, right] = std::ranges::minmax(points_, {}, &QPointF::x);
    auto [top, bottom] = std::ranges::minmax(points_, {}, &QPointF::y);
    return {QPointF(left.x(), top.y()), QPointF(right.x(), bottom.y())};
}

// What thousands of long sides enclose is too fine to be seen: some of them do as well.
void QtGrafPort::thin_out() {
    constexpr double MOST_ROWS = 5e5;  // that they cross together
    double rows = 0;
    for (std::size_t i = 1; i < points_.size(); ++i)
        rows += std::min(std::abs(points_[i].y() - points_[i - 1].y()), 1e4);
    const auto stride = std::size_t(rows / MOST_ROWS) + 1;
    if (stride == 1) return;
    const std::size_t left = (points_.size() - 1) / stride + 1;
    for (std::size_t i = 0; i < left; ++i) points_[i] = points_[i * stride];
    points_.resize(left);
}

// The painter fills some rows at a time, and follows every edge that reaches them from its start:
// cut into short pieces, a large star takes a sixth of the time.
void QtGrafPort::cut_edges() {
    const auto corners = points_;
    points_.clear();
    QPointF from = corners.back();
    for (QPointF to : corners) {
        const int pieces = int(std::clamp(std::abs(to.y() - from.y()) / 16, 1.0, 100.0));
        for (int i = 1; i < pieces; ++i) points_.push_back(from + (to - from) * i / pieces);
        points_.push_back(to);
        from = to;
    }
}

void QtGrafPort::polyline(std::span<const RPoint> points) {
    if (points.empty() || !stroke()) return;
    place(points);
    count_dashes(bounds());
    painter.drawPolyline(points_.data(), int(points_.size()));
}

void QtGrafPort::PolyBezier(std::span<const RPoint> points) {
    if (points.empty() || !stroke()) return;
    place(points);
    count_dashes(bounds());
    QPainterPath path(points_.front());
    for (std::size_t i = 3; i < points_.size(); i += 3)
        path.cubicTo(points_[i - 2], points_[i - 1], points_[i]);
    painter.strokePath(path, painter.pen());
}

void QtGrafPort::polygon(std::span<const RPoint> points) {
    if (points.empty()) return;
    bool edge = stroke();
    place(points);
    if (!now.brush) {
        if (!edge) return;
        if (!layers.mode_presentation) points_.push_back(points_.front());
        painter.drawPolyline(points_.data(), int(points_.size()));
        return;
    }
    thin_out();
    if (!edge) cut_edges();
    auto fill_on = [&](QPainter& p) {
        p.drawPolygon(points_.data(), int(points_.size()), Qt::OddEvenFill);
    };
    if (now.mode == blending::multiply && !edge) return multiply(bounds(), fill_on);
    fill();
    fill_on(painter);
}

void QtGrafPort::ellipse(double left, double top, double right, double bottom) {
    const QRectF box(at({left, top}), at({right, bottom}));
    bool edge = stroke();
    if (now.mode == blending::multiply && now.brush && !edge)
        return multiply(box, [&](QPainter& p) { p.drawEllipse(box); });
    fill();
    painter.drawEllipse(box);
}

void QtGrafPort::arc(double x, double y, double radius, double start, double end) {
    if (!stroke()) return;
    constexpr double degrees = 180 / std::numbers::pi;
    double turn = std::fmod((end - start) * degrees, 360);
    if (turn <= 0) turn += 360;
    QRectF box(at({x - radius, y - radius}), at({x + radius, y + radius}));
    QPainterPath path;
    path.arcMoveTo(box, start * degrees);
    path.arcTo(box, start * degrees, turn);
    count_dashes(box);
    painter.strokePath(path, painter.pen());
}

void QtGrafPort::fillRect(const TMRECT& area, TMCOLOR color, bool is_opaque) {
    Blend blend(*this, is_opaque && now.mode != blending::multiply);
    double left = std::round(area.left * density), top = std::round(area.top * density);
    painter.fillRect(QRectF(left, top, std::round(area.right * density) - left,
                            std::round(area.bottom * density) - top),
                     opaque(color));
}

void QtGrafPort::frameRect(const TMRECT& area, TMCOLOR color) {
    auto [left, top, right, bottom] = area;
    fillRect({left, top, right + 1, top + 1}, color, true);
    fillRect({left, bottom, right + 1, bottom + 1}, color, true);
    fillRect({left, top, left + 1, bottom + 1}, color, true);
    fillRect({right, top, right + 1, bottom + 1}, color, true);
}

void QtGrafPort::drawBackground(TMCOLOR color) {
    picture->image.fill(0xFF000000 | color);
}

void QtGrafPort::drawImage(const TMUniversalBitmap& image, const TMRECT& area, bool is_opaque) {
    Blend blend(*this, is_opaque);
    painter.drawImage(
        QRectF(area.left * density, area.top * density, (area.right - area.left) * density,
               (area.bottom - area.top) * density),
        image_of(image));
}

void QtGrafPort::drawImage(const TMUniversalBitmap& image, const RPoint corners[3],
                           bool is_opaque) {
    auto& source = image_of(image);
    auto [x, y] = corners[0];
    double w = source.width(), h = source.height();
    Blend blend(*this, is_opaque);
    auto before = painter.transform();
    painter.setTransform(QTransform((corners[1].x - x) / w, (corners[1].y - y) / w,
                                    (corners[2].x - x) / h, (corners[2].y - y) / h, x, y) *
                         QTransform::fromScale(density, density) * before);
    painter.drawImage(QRectF(0, 0, w, h), source);
    painter.setTransform(before);
}

void QtGrafPort::copyPicture(TMGrafPort& from) {
    auto& source = static_cast<QtGrafPort&>(from).picture->image;
    auto& target = picture->image;
    QRect area = source.rect() & target.rect();
    if (painter.hasClipping()) area &= painter.clipBoundingRect().toRect();
    const int width = area.width();
    for (int y = area.top(); y <= area.bottom(); ++y) {
        auto* s = reinterpret_cast<const QRgb*>(source.constScanLine(y)) + area.left();
        auto* t = reinterpret_cast<QRgb*>(target.scanLine(y)) + area.left();
        std::copy_n(s, width, t);
    }
}

void QtGrafPort::drawString(double x, double baseline, std::string_view text, TMCOLOR color,
                            double scale) {
    if (auto* font = static_cast<QtFont*>(now.font.get())) painter.setFont(font->font);
    painter.setPen(opaque(color));
    pen_is_set = false;
    auto string = QString::fromUtf8(text.data(), qsizetype(text.size()));
    if (scale * density == 1) return painter.drawText(QPointF(x, baseline), string);
    auto before = painter.transform();
    painter.translate(x * density, baseline * density);
    painter.scale(scale * density, scale * density);
    painter.drawText(QPointF(), string);
    painter.setTransform(before);
}

void QtGrafPort::drawText(const text_layout& text, double x, double y, double scale) {
    painter.setPen(Qt::black);
    pen_is_set = false;
    auto before = painter.transform();
    painter.translate(x * density, y * density);
    if (scale * density != 1) painter.scale(scale * density, scale * density);
    if (auto* line = dynamic_cast<const QtPlainLine*>(&text))
        line->draw(painter);
    else
        static_cast<const QtTextLayout&>(text).lines.draw(&painter, {});
    painter.setTransform(before);
}

}  // namespace tirva
