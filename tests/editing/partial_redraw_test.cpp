// A step of a drag that draws only a rectangle shows what drawing everything shows.
#include "editing/partial_redraw.h"

#include "app/document.h"
#include "editing/move_set.h"
#include "editing/redraw.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/drag.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "qt/qt_graf_port.h"
#include "rendering/layers_state.h"
#include "support/figure_in_a_page.h"

namespace tirva {
namespace {

struct PartialRedraw : FigureInAPage, testing::WithParamInterface<const char*> {};

TEST_P(PartialRedraw, ShowsTheSameAsAWholeOne) {
    ASSERT_EQ(
        TMGeoDocument::currentDocument()->readFromFile(PROJECT_DIR + std::string(GetParam()), ""),
        "");
    run_deferred();
    auto* view = static_cast<FigureView*>(windows.FrontHwnd);
    const ViewLock lock(view);
    const auto shown = [&] {
        return static_cast<QtBitmap&>(*view->getDisplayDevice()->picture).image.copy();
    };
    for (object* obj = build.info->first; obj; obj = obj->next) obj->settings.marked = 0;
    build.info->traces.reset();  // with them every step is drawn whole
    int partial = 0;
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (!obj->settings.visible || obj->values.empty()) continue;
        tir_EventRecord event{.what = EV_PRESS,
                              .where = {int(obj->values[0].h), int(obj->values[0].v)}};
        view->localToGlobalDDM(event.where);
        if (!deplace(event, obj)) continue;
        event.what = EV_MOVE;
        for (TMPOINT step : {TMPOINT{31, -17}, {-40, 25}}) {
            event.where = {event.where.x + step.x, event.where.y + step.y};
            dragging(event, obj);
        }
        partial += layers.dragged_area.right - layers.dragged_area.left < view->width();
        const QImage stepped = shown();
        redraw_list_only();
        EXPECT_TRUE(stepped == shown()) << "object " << obj->index;
        event.what = EV_RELEASE;
        dragging(event, obj);
    }
    EXPECT_GT(partial, 2);
}

INSTANTIATE_TEST_SUITE_P(Figures, PartialRedraw,
                         testing::Values("/tests/gestures/crowd.fig", "/examples/triangle.fig",
                                         "/tests/fuzz/corpus/named.fig"));

}  // namespace
}  // namespace tirva
