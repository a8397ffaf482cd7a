// The figures in examples/: each opens, looks like its picture, and is saved as the same text.
// Pictures show no texts, whose widths vary with the fonts.
#include "base/files.h"
#include "editing/redraw.h"
#include "figure/reading.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "platform/languages.h"
#include "qt/qt_system.h"
#include "rendering/codes.h"
#include "rendering/layers_state.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

#include <QCoreApplication>
#include <QDir>

#include <filesystem>

namespace tirva {
namespace {

constexpr int width = 900, height = 600;

struct Examples : FigureTest, testing::WithParamInterface<std::string> {
    Examples() {
        install_qt_system();
        EXPECT_TRUE(loadLanguageFile(default_language));  // units
    }
};

// Where the pictures differ, and how much; strokes may be smoothed a little differently.
void compare(const QImage& drawn, const std::string& name) {
    QImage expected(QString::fromStdString(TESTS_DIR "/examples/" + name + ".png"));
    expected = expected.convertToFormat(QImage::Format_RGB32);
    QImage difference(drawn.size(), QImage::Format_RGB32);
    difference.fill(Qt::white);
    int count = 0;
    QPoint first;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const QRgb a = drawn.pixel(x, y), b = expected.valid(x, y) ? expected.pixel(x, y) : ~a;
            if (std::abs(qRed(a) - qRed(b)) <= 8 && std::abs(qGreen(a) - qGreen(b)) <= 8 &&
                std::abs(qBlue(a) - qBlue(b)) <= 8)
                continue;
            if (!count++) first = {x, y};
            difference.setPixel(x, y, qRgb(255, 0, 0));
        }
    if (!count) return;
    const QDir build(QCoreApplication::applicationDirPath() + "/..");
    build.mkpath("pictures");
    const QString path = build.absoluteFilePath("pictures/" + QString::fromStdString(name));
    drawn.save(path + ".png");
    difference.save(path + "_difference.png");
    ADD_FAILURE() << count << " pixels differ, the first at (" << first.x() << ", " << first.y()
                  << "). See " << path.toStdString() << ".png and " << name << "_difference.png.";
}

TEST_P(Examples, OpensDrawsAndSaves) {
    const std::string text = read_file(PROJECT_DIR "/examples/" + GetParam() + ".fig").value();
    ASSERT_TRUE(read_figure_from_file(text, ""));

    SmallDevice device(width, height, false);
    const TMPOINT origin = reading.saved_origin;
    device.portRect = {origin.x, origin.y, origin.x + width, origin.y + height};
    layers.current_window_draw_rect = device.portRect;
    layers.no_textout = true;
    draw_all_object(&device, LAYER_ALL);
    compare(static_cast<QtBitmap&>(*device.picture).image, GetParam());

    EXPECT_EQ(mise_a_plat_figure(), text);
}

std::vector<std::string> names() {
    std::vector<std::string> found;
    for (const auto& file : std::filesystem::directory_iterator(PROJECT_DIR "/examples"))
        if (file.path().extension() == ".fig") found.push_back(file.path().stem().string());
    return found;
}

INSTANTIATE_TEST_SUITE_P(Figures, Examples, testing::ValuesIn(names()),
                         [](const auto& figure) { return figure.param; });

}  // namespace
}  // namespace tirva
