#include "editing/traces.h"

#include "base/meanwhile.h"
#include "base/screen.h"
#include "editing/redraw.h"
#include "figure/object.h"
#include "figure/state.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"
#include "rendering/extent.h"
#include "rendering/images.h"
#include "rendering/layers_state.h"

#include <algorithm>
#include <cmath>

namespace tirva {

namespace {

figure_ground ground_of(const tirva_win_info& figure) {
    const auto& background = figure.background_image;
    if (!background || !background->image || background->name.empty())
        return {.color = figure.background_color};
    double scale = 1;
    if (background->name == TI_83_STR) {
        if (figure.axes && figure.axes->values.size() > 1)
            scale = std::hypot(figure.axes->values[1].h, figure.axes->values[1].v) / 10;
    } else if (TI_screens(background->name)) {
        scale = screen.PixelPerCm / 29;
    }
    return {.image = background->image, .scale = scale};
}

void draw_ground(DisplayDevice* device, const figure_ground& ground) {
    PaintBitmapDD(device, ground.color);
    if (ground.image) DrawBitmapDD(device, 0, 0, *ground.image, ground.scale, true);
}

// Where the picture shows the ground only, no trace is.
void draw_traces_alone(DisplayDevice* device, const TracesDevice& traces) {
    if (!traces.dc || !device->dc) return;
    std::vector<unsigned char> pixels = traces.picture->pixels();
    const std::vector<unsigned char> bare = traces.bare->pixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4)
        if (std::equal(&pixels[i], &pixels[i] + 3, &bare[i])) pixels[i + 3] = 0;
    const int width = traces.picture->width(), height = traces.picture->height();
    const auto dense = [&](int size) { return int(std::ceil(size * traces.dc->getDensity())); };
    const auto image = sys->imageFromPixels(dense(width), dense(height), pixels);
    const double left = traces.portRect.left, top = traces.portRect.top;
    const TMPOINT from = device_point(device, left, top),
                  to = device_point(device, left + width / traces.ratio,
                                    top + height / traces.ratio);
    if (image) device->dc->drawImage(*image, {from.x, from.y, to.x, to.y}, true);
}

void lay_ground(TracesDevice& traces, const figure_ground& ground) {
    traces.ground = ground;
    draw_ground(&traces, ground);
    traces.bare = traces.picture->blank();
    traces.bare->port()->copyPicture(*traces.dc);
}

// Traces carry no names.
void draw_without_name(DisplayDevice* device, object* obj) {
    const meanwhile no_name(obj->texts, {});
    DrawTMObjet(device, obj);
}

}  // namespace

void InitTracedObjectOffscreen(tirva_win_info* figure) {
    auto* layer = layers.staticdisplaydevice;
    if (figure->traces || !layer || !layer->picture) return;
    figure->traces = std::make_shared<TracesDevice>();
    figure->traces->FigureView = layer->FigureView;
    figure->traces->ground = ground_of(*figure);
    initTraceBitamapDisplay(figure->traces.get());
}

void initTraceBitamapDisplay(TracesDevice* traces) {
    // The layer of the traces' own view, which may not be the one drawn at the moment.
    auto* view = traces->FigureView;
    auto* layer = view ? view->getStaticDisplayDevice() : layers.staticdisplaydevice;
    traces->portRect = layer->portRect;
    traces->ratio = layer->ratio;
    traces->picture = layer->picture->blank();
    const auto former = std::exchange(traces->dc, traces->picture->port());
    lay_ground(*traces, traces->ground);
    if (former && former->getDensity() == traces->dc->getDensity())
        traces->dc->copyPicture(*former);
}

void FreeTracedObjectOffscreen(tirva_win_info* figure) {
    figure->traces.reset();
}

void fill_background(DisplayDevice* device) {
    if (!build.info) return;
    const figure_ground ground = ground_of(*build.info);
    auto& traces = build.info->traces;
    if (!traces) return draw_ground(device, ground);
    if (traces->ground != ground) {
        const auto former = std::exchange(traces, nullptr);
        InitTracedObjectOffscreen(build.info);
        draw_traces_alone(traces.get(), *former);
    }
    CopyBitmapDD(device, traces.get());
}

void draw_clean_ground(DisplayDevice* device) {
    draw_ground(device, ground_of(*build.info));
    if (build.info->traces) draw_traces_alone(device, *build.info->traces);
}

before_a_trace::before_a_trace() {
    const auto* layer = layers.staticdisplaydevice;
    if (!build.info || !layer || !layer->dc) return;
    const drawing_time time;
    ExtentDevice measuring(*layer);
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (!obj->settings.marked) continue;
        draw_without_name(&measuring, obj);
        marked.emplace_back(obj, measuring.take_shape());
    }
}

void before_a_trace::draw_marked_object() const {
    if (marked.empty()) return;
    const before_a_trace now;
    const drawing_time time;
    for (std::size_t i = 0; i < marked.size(); ++i) {
        if (now.marked[i] == marked[i]) continue;
        InitTracedObjectOffscreen(build.info);  // the mark may have come from a file
        for (DisplayDevice* device :
             {layers.staticdisplaydevice, static_cast<DisplayDevice*>(build.info->traces.get())})
            if (device) draw_without_name(device, marked[i].first);
    }
}

}  // namespace tirva
