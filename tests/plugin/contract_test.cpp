// The plug-in as a bare page sees it: nothing but the C interface of the built library.
#include "platform/plugin_interface.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QImage>
#include <QPainter>
#include <QProcess>
#include <QWidget>

#include <dlfcn.h>

#include <algorithm>
#include <memory>

namespace {

const char* agent = "Firefox";
bool core_graphics = true;
int16_t drawing_model = 0;

NPNetscapeFuncs browser = {sizeof browser, 11, [](NPP) { return agent; },
                           [](NPP, int32_t variable, void* value) -> int16_t {
                               if (variable != NPNVsupportsCoreGraphicsBool)
                                   return NPERR_GENERIC_ERROR;
                               *static_cast<uint8_t*>(value) = core_graphics;
                               return NPERR_NO_ERROR;
                           },
                           [](NPP, int32_t variable, void* value) -> int16_t {
                               if (variable == NPPVpluginDrawingModel)
                                   drawing_model = int16_t(reinterpret_cast<std::intptr_t>(value));
                               return NPERR_NO_ERROR;
                           }};

QString library_path() {
    return QCoreApplication::applicationDirPath() + "/libtirva_plugin.so";
}

struct PluginContract : testing::Test {
    void SetUp() override {
        agent = "Firefox";
        core_graphics = true;
        static void* library =
            dlopen(library_path().toLocal8Bit().constData(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
        ASSERT_TRUE(library) << dlerror();
        auto initialize =
            reinterpret_cast<decltype(&NP_Initialize)>(dlsym(library, "NP_Initialize"));
        auto entry_points =
            reinterpret_cast<decltype(&NP_GetEntryPoints)>(dlsym(library, "NP_GetEntryPoints"));
        ASSERT_TRUE(initialize && entry_points);
        ASSERT_EQ(initialize(&browser), NPERR_NO_ERROR);
        ASSERT_EQ(entry_points(&plugin), NPERR_NO_ERROR);
    }

    int16_t create(NPP instance) {
        return plugin.newp("", instance, 1, 0, nullptr, nullptr, nullptr);
    }

    // Dark pixels in each row of what an event paints into the figure's place.
    std::vector<int> painted(NPP instance, uint16_t what) {
        QImage picture(500, 300, QImage::Format_RGB32);
        picture.fill(Qt::white);
        {
            QPainter painter(&picture);
            NP_CGContext context{&painter, nullptr};
            NPWindow window{&context, 0, 0, 500, 300, {0, 0, 300, 500}, 1};
            EXPECT_EQ(plugin.setwindow(instance, &window), NPERR_NO_ERROR);
            NPEvent event{what};
            EXPECT_EQ(plugin.event(instance, &event), 0);
            EXPECT_EQ(plugin.event(instance, nullptr), 0);
        }
        background = picture.pixel(250, 280);
        std::vector<int> rows;
        for (int y = 10; y < 290; ++y) {
            rows.push_back(0);
            for (int x = 5; x < 490; ++x) rows.back() += qGray(picture.pixel(x, y)) < 100;
        }
        return rows;
    }

    NPPluginFuncs plugin{};
    QRgb background = 0;
};

TEST_F(PluginContract, ExportsItsEntryPointsAlone) {
    QProcess nm;
    nm.start("nm", {"-D", "--defined-only", "--format=just-symbols", library_path()});
    ASSERT_TRUE(nm.waitForFinished());
    QStringList names = QString(nm.readAllStandardOutput()).split('\n', Qt::SkipEmptyParts);
    names.sort();
    EXPECT_EQ(names, (QStringList{"NP_GetEntryPoints", "NP_Initialize", "NP_Shutdown",
                                  "TirvaHostInterface"}));
}

TEST_F(PluginContract, FillsTheTableAndRefusesUnknownValues) {
    EXPECT_EQ(plugin.version, 11);
    EXPECT_EQ(plugin.size, sizeof plugin);
    uint16_t kind = 0;
    EXPECT_EQ(plugin.newstream(nullptr, "", nullptr, false, &kind), NPERR_NO_ERROR);
    EXPECT_EQ(kind, NP_ASFILEONLY);
    EXPECT_EQ(plugin.getvalue(nullptr, 1, nullptr), NPERR_GENERIC_ERROR);
    EXPECT_EQ(plugin.setvalue(nullptr, 1, nullptr), NPERR_GENERIC_ERROR);
}

TEST_F(PluginContract, RefusesAPageWithoutTheDrawingModel) {
    core_graphics = false;
    NPP_t instance{};
    EXPECT_EQ(create(&instance), NPERR_INCOMPATIBLE_VERSION_ERROR);
    EXPECT_EQ(instance.pdata, nullptr);
    EXPECT_EQ(plugin.destroy(&instance, nullptr), NPERR_NO_ERROR);
}

TEST_F(PluginContract, PaintsAMessageInOtherBrowsers) {
    agent = "Something else, like firefox";
    NPP_t instance{};
    ASSERT_EQ(create(&instance), NPERR_NO_ERROR);
    EXPECT_EQ(drawing_model, NPDrawingModelCoreGraphics);
    auto rows = painted(&instance, UPDATE_EVENT);
    EXPECT_EQ(background, qRgb(242, 242, 242));
    // A title, two lines of French and two of English, with gaps between.
    int blocks = 0, gap = 100;
    for (int dark : rows) {
        if (dark && gap > 9) ++blocks;
        gap = dark ? 0 : gap + 1;
    }
    EXPECT_EQ(blocks, 3);

    rows = painted(&instance, UPDATE_EVENT + 1);
    EXPECT_EQ(std::count(rows.begin(), rows.end(), 0), long(rows.size()));
    plugin.destroy(&instance, nullptr);
    EXPECT_EQ(instance.pdata, nullptr);
}

// The page's widget may come after the first call; a widget that holds something is never taken.
TEST_F(PluginContract, FindsItsPlaceInThePage) {
    QWidget page;
    page.resize(600, 500);
    NP_CGContext context{nullptr, &page};
    NPWindow window{&context, 50, 40, 500, 400, {40, 50, 440, 550}, 1};
    NPP_t instance{};
    ASSERT_EQ(create(&instance), NPERR_NO_ERROR);
    EXPECT_EQ(plugin.setwindow(&instance, &window), NPERR_NO_ERROR);

    auto area = [&](QRect place) {
        auto* widget = new QWidget(&page);
        widget->setObjectName("ChildView");
        widget->setGeometry(place);
        return widget;
    };
    auto* exact = area({50, 40, 500, 400});
    auto* elsewhere = area({0, 0, 500, 400});
    auto* full = area({50, 40, 500, 400});
    auto* inside = new QWidget(full);
    page.show();
    EXPECT_EQ(plugin.setwindow(&instance, &window), NPERR_NO_ERROR);
    EXPECT_EQ(exact->children().size(), 1);
    EXPECT_EQ(elsewhere->children().size(), 0);
    EXPECT_EQ(full->children(), QObjectList{inside});

    auto rows = painted(&instance, UPDATE_EVENT);
    EXPECT_EQ(std::count(rows.begin(), rows.end(), 0), long(rows.size()));
    EXPECT_EQ(plugin.destroy(&instance, nullptr), NPERR_NO_ERROR);
    EXPECT_EQ(exact->children().size(), 0);
}

// A page that is laid out late, or anew.
TEST_F(PluginContract, ShowsAFigureThatCameBeforeItsPlace) {
    QWidget page;
    page.resize(500, 400);
    page.show();
    NP_CGContext context{nullptr, &page};
    NPWindow window{&context, 0, 0, 500, 400, {0, 0, 400, 500}, 1};
    NPP_t instance{};
    ASSERT_EQ(create(&instance), NPERR_NO_ERROR);
    NPStream stream{PROJECT_DIR "/examples/euler.fig", 0};
    plugin.asfile(&instance, &stream, stream.url);
    for (int i = 0; i < 2; ++i) {
        auto place = std::make_unique<QWidget>(&page);
        place->setObjectName("ChildView");
        place->setGeometry(page.rect());
        place->show();
        EXPECT_EQ(plugin.setwindow(&instance, &window), NPERR_NO_ERROR);
        auto* view = place->findChild<QWidget*>("FigureView");
        ASSERT_TRUE(view);
        const QImage shown = view->grab().toImage();
        int coloured = 0;
        for (int x = 0; x < shown.width(); ++x)
            coloured += shown.pixel(x, shown.height() / 2) != qRgb(255, 255, 255);
        EXPECT_GT(coloured, 20);
    }
    plugin.destroy(&instance, nullptr);
}

}  // namespace
