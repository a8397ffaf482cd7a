#include "panels/icons.h"

#include "base/strings.h"
#include "figure/registry.h"
#include "qt/titles.h"
#include "toolbox/tool_icons.h"

#include <QPainter>
#include <QWidget>

#include <algorithm>
#include <array>

namespace tirva {

namespace {

using channels = std::array<int, 3>;

channels split(TMCOLOR color) {
    return {int(color >> 16 & 0xFF), int(color >> 8 & 0xFF), int(color & 0xFF)};
}

// How much of a colour button's pixel stands for the colour: what is blue or red in it.
double colored_share(const channels& pixel, channels& key) {
    const bool red = pixel[0] > pixel[2];
    if (red && pixel[1] > pixel[2]) return 0;  // the pencil's gold
    key = split(red ? 0xDC143C : 0x4169E1);
    auto strength = [](const channels& c) {
        return *std::max_element(c.begin(), c.end()) - *std::min_element(c.begin(), c.end());
    };
    return std::min(1.0, double(strength(pixel)) / strength(key));
}

// Icons are drawn on white. What white there is in a pixel becomes transparent; on a dark ground
// the rest gets lighter, black white.
QRgb without_ground(const channels& c, bool dark) {
    const auto [low, high] = std::minmax_element(c.begin(), c.end());
    const int opaque = 255 - *low;
    auto channel = [&, top = *high](int value) {
        return dark ? (opaque + 2 * (value + opaque - top)) / 3 : value - (255 - opaque);
    };
    return qRgba(channel(c[0]), channel(c[1]), channel(c[2]), opaque);
}

QRgb tinted(channels pixel, const channels& tint, bool dark) {
    channels key{};
    const double share = colored_share(pixel, key);
    for (std::size_t i = 0; i < 3; ++i)
        pixel[i] = std::min(255, int(pixel[i] + (255 - key[i]) * share));
    const QRgb rest = without_ground(pixel, dark);
    auto mixed = [&](int a, int b) { return int(a * (1 - share) + b * share); };
    return qRgba(mixed(qRed(rest), tint[0]), mixed(qGreen(rest), tint[1]),
                 mixed(qBlue(rest), tint[2]), mixed(qAlpha(rest), 255));
}

bool dark_theme(const QWidget& widget) {
    return widget.palette().color(QPalette::Window).lightness() < 128;
}

}  // namespace

void paint_button_ground(QPainter& painter, const QRect& place, const QWidget& on, bool chosen) {
    const QPalette& colors = on.palette();
    const QColor ground = colors.color(QPalette::Window);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(chosen ? colors.color(QPalette::Highlight)
                          : mix(ground, colors.color(QPalette::Text), 0.2));
    painter.setBrush(mix(ground, colors.color(QPalette::Base), chosen ? 1 : 0.5));
    painter.drawRoundedRect(QRectF(place).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
    painter.restore();
}

CloseButton::CloseButton(QWidget* panel) : QAbstractButton(panel) {
    setObjectName("Close");
    setFixedSize(15, 15);
    setFocusPolicy(Qt::NoFocus);
    setAttribute(Qt::WA_Hover);
    bind_title(this, closestr, [this](const QString& words) {
        setToolTip(words);
        setAccessibleName(words);
    });
}

void CloseButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (isDown() || underMouse()) paint_button_ground(painter, rect(), *this, isDown());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(palette().color(QPalette::Text), 1.2));
    const QRectF cross = QRectF(rect()).adjusted(4, 4, -4, -4);
    painter.drawLine(cross.topLeft(), cross.bottomRight());
    painter.drawLine(cross.topRight(), cross.bottomLeft());
}

QColor mix(const QColor& a, const QColor& b, double share) {
    auto between = [&](int from, int to) { return int(from + (to - from) * share); };
    return {between(a.red(), b.red()), between(a.green(), b.green()), between(a.blue(), b.blue())};
}

QImage icon_image(const tool_icon& icon, int size, const QWidget& on, std::optional<TMCOLOR> tint) {
    const double ratio = on.devicePixelRatioF();
    const int wanted = qRound(size * ratio);
    const bool dark = dark_theme(on);
    auto picture = [&](int side, auto color_at) {
        QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
        for (int y = 0, i = 0; y < side; ++y) {
            auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
            for (int x = 0; x < side; ++x, ++i) {
                const channels pixel = split(color_at(std::size_t(i)));
                line[x] = tint ? tinted(pixel, split(*tint), dark) : without_ground(pixel, dark);
            }
        }
        return image;
    };
    QImage image;
    if (const auto& drawn = icon_drawn(icon, wanted); !drawn.empty()) {
        image = picture(wanted, [&](std::size_t i) { return drawn[i]; });
    } else {
        const int side = wanted <= 16 ? 16 : 32;
        const unsigned char* from = icon.data() + (side == 16 ? 0 : 256);
        image = picture(side, [&](std::size_t i) {
                    return ExtendedIconColor[from[i]];
                }).scaled(wanted, wanted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    image.setDevicePixelRatio(ratio);
    return image;
}

}  // namespace tirva
