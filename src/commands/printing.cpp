#include "commands/printing.h"

#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "interaction/choice.h"
#include "interaction/kept_typing.h"
#include "platform/alerts.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"
#include "rendering/extent.h"
#include "rendering/layers_state.h"

#include <ctime>

namespace tirva {

namespace {

constexpr double DOTS_PER_POINT = 300. / 72;
constexpr double MOST_DOTS = 40e6;  // of a picture; sheets larger than A2 get coarser ones

double points_per_unit() {
    return 72 / 2.54 / screen.PixelPerCm;
}

int width_of(const TMRECT& area) {
    return area.right - area.left;
}
int height_of(const TMRECT& area) {
    return area.bottom - area.top;
}

TMRECT centred_on(const TMRECT& area, int width, int height) {
    const int left = area.left + width_of(area) / 2 - width / 2;
    const int top = area.top + height_of(area) / 2 - height / 2;
    return {left, top, left + width, top + height};
}

std::string date_and_time() {
    const std::time_t now = std::time(nullptr);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M", std::localtime(&now))};
}

// In the top margin, or over the figure when that is too narrow.
void print_heading(Paper& paper) {
    constexpr double size = 10, date_room = 100;
    const page_setup setup = paper.setup();
    const double baseline = setup.top >= 2.5 * size ? -0.6 * size : size;
    const double width = setup.calculatePrintWidth();
    if (printing.addfiguretitle)
        paper.drawString({0, baseline}, build.info->name, size,
                         printing.adddatetime ? width - date_room : width);
    if (printing.adddatetime)
        paper.drawString({width, baseline}, date_and_time(), size, date_room, text_end::right);
}

void print_figure(Paper& paper, const TMRECT& area) {
    const TMRECT frame = sheet_on(area, paper.setup()).frame;
    const double scale = points_per_unit();
    const meanwhile plain(layers.mode_presentation, false);
    if (auto device = printing_device(frame, scale)) {
        windows.FrontHwnd->beginDocument();
        draw_clean_figure(device.get());
        windows.FrontHwnd->endDocument();
        device->dc.reset();  // or the picture would be copied
        paper.drawImage(*device->picture,
                        {0, 0, width_of(frame) * scale, height_of(frame) * scale});
    }
    print_heading(paper);
}

// What has no end leaves every sheet. Curves that reach the edge of the view count as such.
bool has_no_end(const object* obj, bool reaches_edge) {
    return is_type(obj, TYPE_LINE, TYPE_RAY, TYPE_AXES, TYPE_GRID) ||
           (reaches_edge && is_type(obj, TYPE_CONIC, TYPE_LOCUS));
}

// Whether a sheet would lack a part of an object that the view shows.
bool cuts_an_object(const TMRECT& frame) {
    constexpr int SPARE = 6;  // pixels that an extent may have round what is drawn
    const DisplayDevice& shown = *windows.FrontHwnd->getDisplayDevice();
    if (!shown.dc) return false;
    const TMPOINT from = device_point(&shown, frame.left, frame.top),
                  to = device_point(&shown, frame.right, frame.bottom);
    ExtentDevice device(shown);
    const int width = device.dc->getWidth(), height = device.dc->getHeight();
    const drawing_time time;
    for (const drawn_object& drawn : drawing_order(LAYER_ALL)) {
        draw(&device, drawn);
        const TMRECT box = device.take_extent();
        const bool reaches_edge =
            box.left <= 0 || box.top <= 0 || box.right >= width || box.bottom >= height;
        const bool leaves = box.left < from.x - SPARE || box.top < from.y - SPARE ||
                            box.right > to.x + SPARE || box.bottom > to.y + SPARE;
        if (!is_empty(box) && leaves && !has_no_end(drawn.obj, reaches_edge)) return true;
    }
    return false;
}

}  // namespace

bool print(const print_job& job) {
    const print_result result = sys->print(job);
    if (result == print_result::no_room) ShowMessage(no_room_on_paperstr);
    if (result == print_result::file_failed) ShowMessage(filewritefailedstr);
    if (result == print_result::printer_failed) ShowMessage(printer_failedstr);
    if (result == print_result::too_heavy) ShowMessage(too_heavy_str);
    return result == print_result::printed;
}

std::unique_ptr<DisplayDevice> printing_device(const TMRECT& area, double points_per_unit) {
    const double units = double(width_of(area)) * height_of(area);
    if (width_of(area) <= 0 || height_of(area) <= 0 || units > MOST_DOTS * 100) return nullptr;
    auto device = NewDisplayDevice();
    device->portRect = area;
    const double density = std::min(points_per_unit * DOTS_PER_POINT, std::sqrt(MOST_DOTS / units));
    if (!AddHDC2DisplayDevice(device.get(), density)) return nullptr;
    device->dc->setPrinting(true);
    return device;
}

TMRECT sheet::paper() const {
    return {frame.left - margins.left, frame.top - margins.top, frame.right + margins.right,
            frame.bottom + margins.bottom};
}

void sheet::move_to(TMPOINT printingOrigin) {
    if (!movable) return;
    const TMRECT& page = build.FullDrawingPage;
    const int width = width_of(frame), height = height_of(frame);
    const int left =
        std::clamp(printingOrigin.x, page.left + margins.left, page.right - margins.right - width);
    const int top =
        std::clamp(printingOrigin.y, page.top + margins.top, page.bottom - margins.bottom - height);
    frame = {left, top, left + width, top + height};
}

sheet lay(const TMRECT& frame, const TMRECT& margins) {
    const TMRECT &page = build.FullDrawingPage, paper = sheet{frame, margins}.paper();
    if (width_of(paper) <= width_of(page) && height_of(paper) <= height_of(page))
        return {frame, margins};
    return {centred_on(page, width_of(frame), height_of(frame)), margins, false};
}

sheet sheet_on(const TMRECT& area, const page_setup& setup) {
    auto units = [](double points) { return to_pixel(points / points_per_unit()); };
    return lay(
        centred_on(area, units(setup.calculatePrintWidth()), units(setup.calculatePrintHeight())),
        {units(setup.left), units(setup.top), units(setup.right), units(setup.bottom)});
}

void printDocument(bool asks) {
    const kept_entry entry;
    choix_menu(BACK_TO_POINTER);
    TMFigureView* front = windows.FrontHwnd;
    const TMRECT area = front->printRect.value_or(front->getDisplayDevice()->portRect);
    if (asks && cuts_an_object(sheet_on(area, sys->pageSetup()).frame) &&
        CautionAlert(ALERT_OK_CANCEL, sheet_cuts_str) != ANSWER_OK)
        return;
    print(
        {.name = build.info->name, .draw = [&](Paper& paper, int) { print_figure(paper, area); }});
}

}  // namespace tirva
