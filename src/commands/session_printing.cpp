#include "commands/session_printing.h"

#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "commands/printing.h"
#include "commands/session.h"
#include "editing/redraw.h"
#include "figure/device.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "platform/application.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/codes.h"
#include "rendering/layers_state.h"

#include <algorithm>
#include <filesystem>

namespace tirva {

namespace {

// Points.
constexpr double HEADER = 18, HEADER_SIZE = 11, STEP_LINE = 13, STEP_LINE_SIZE = 9, INSET = 2;

struct grid {
    const std::string* name;
    int nb_image_maxx, nb_image_maxy;
    int cells() const { return nb_image_maxx * nb_image_maxy; }
};
const grid upright[] = {{&perpage1, 1, 1}, {&perpage2, 1, 2}, {&perpage8, 2, 4}};
const grid sideways[] = {{&perpage1, 1, 1}, {&perpage4, 2, 2}, {&perpage16, 4, 4}};

// What the window showed when the step that is read now was recorded.
TMRECT window_of_step() {
    const TMPOINT origin = reading.saved_origin, size = reading.saved_size;
    if (size.x <= 0 || size.y <= 0) return {-320, -240, 320, 240};
    return {origin.x, origin.y, origin.x + size.x, origin.y + size.y};
}

// Reduced, thick lines and images would hide what was built.
std::shared_ptr<TMUniversalBitmap> do_MacFigureCanvas(const TMRECT& area, double zoom) {
    constexpr double STROKE = 0.6;  // points; thin lines and marks are not reduced further
    const double ratio = std::min(zoom / STROKE, 1.);
    const auto device = printing_device({0, 0, to_pixel((area.right - area.left) * ratio),
                                         to_pixel((area.bottom - area.top) * ratio)},
                                        zoom / ratio);
    if (!device) return nullptr;
    device->portRect = area;
    device->ratio = ratio;
    for (const drawn_object& drawn : drawing_order(LAYER_ALL)) draw_plain(device.get(), drawn.obj);
    device->dc.reset();  // or the picture would be copied
    return device->picture;
}

struct SessionPrint {
    bool PrintSessionDlgProc(DialogItems& items, unsigned message, std::intptr_t wparam);
    void check_max_windows_size();
    int session_getNumberOfPages() const {
        return (nb_figure_to_print + chosen.cells() - 1) / chosen.cells();
    }
    void printing_eff(Paper& paper, int page) const;

    const std::string name = std::filesystem::path(session.first_step).parent_path().filename();

private:
    void print_port_session(Paper& paper, const paper_area& cell) const;

    grid chosen = upright[0];
    int nb_figure_to_print = 0, max_x_win = 0, max_y_win = 0;
};

bool SessionPrint::PrintSessionDlgProc(DialogItems& items, unsigned message, std::intptr_t) {
    const auto& grids = sys->pageSetup().landscape ? sideways : upright;
    if (message == WM_INITDIALOG) {
        for (const grid& offered : grids) items.addString(SESSION_GRID, *offered.name);
        items.setDlgItemInt(SESSION_GRID, 0);
        items.setDlgItemInt(SESSION_FRAMES, session.dessine_fenetre);
    }
    chosen = grids[std::max(items.getDlgItemInt(SESSION_GRID), 0)];
    session.dessine_fenetre = items.getDlgItemInt(SESSION_FRAMES);
    return true;
}

// All steps are reduced alike, so that the largest window fits.
void SessionPrint::check_max_windows_size() {
    for (; show_session_step(session.first_number + nb_figure_to_print); nb_figure_to_print++) {
        const TMRECT window = window_of_step();
        max_x_win = std::max(max_x_win, window.right - window.left);
        max_y_win = std::max(max_y_win, window.bottom - window.top);
    }
}

void SessionPrint::print_port_session(Paper& paper, const paper_area& cell) const {
    const double room = cell.height - STEP_LINE;
    const double zoom = 0.95 * std::min(cell.width / max_x_win, (room - 2 * INSET) / max_y_win);
    if (zoom <= 0) return;
    const TMRECT window = window_of_step();
    const double width = (window.right - window.left) * zoom,
                 height = (window.bottom - window.top) * zoom;
    const paper_area area{cell.x + (cell.width - width) / 2, cell.y + (room - height) / 2, width,
                          height};
    if (session.dessine_fenetre)
        paper.drawBox(
            {cell.x + INSET, cell.y + INSET, cell.width - 2 * INSET, cell.height - 2 * INSET},
            GRISclair);
    // The picture would cover the inner half of a frame on its own edge.
    paper.drawBox({area.x - 1, area.y - 1, width + 2, height + 2}, BLANC);
    if (const auto picture = do_MacFigureCanvas(window, zoom)) paper.drawImage(*picture, area);
    paper.drawString({area.x, area.y + height + STEP_LINE_SIZE + 1}, session.operastr,
                     STEP_LINE_SIZE, cell.x + cell.width - area.x - 2 * INSET);
}

void SessionPrint::printing_eff(Paper& paper, int page) const {
    const double width = paper.setup().calculatePrintWidth(), number_room = 30;
    paper.drawString({INSET, HEADER_SIZE}, name, HEADER_SIZE, width - number_room);
    paper.drawString({width - INSET, HEADER_SIZE}, std::to_string(page + 1), HEADER_SIZE,
                     number_room, text_end::right);
    const double across = width / chosen.nb_image_maxx;
    const double down = (paper.setup().calculatePrintHeight() - HEADER) / chosen.nb_image_maxy;
    for (int cell = 0; cell < chosen.cells(); cell++) {
        const int step = page * chosen.cells() + cell;
        if (step >= nb_figure_to_print || !show_session_step(session.first_number + step)) return;
        const int column = cell % chosen.nb_image_maxx, row = cell / chosen.nb_image_maxx;
        print_port_session(paper, {column * across, HEADER + row * down, across, down});
    }
}

}  // namespace

void print_session() {
    end_session_reading();
    if (!start_session_reading(session_printing)) return;
    SessionPrint job;
    if (app->runDialog(SESSION_PRINT, std::bind_front(&SessionPrint::PrintSessionDlgProc, &job)) ==
        IDOK) {
        const meanwhile plain(layers.mode_presentation, false);
        job.check_max_windows_size();
        if (job.session_getNumberOfPages())
            print({job.name, job.session_getNumberOfPages(),
                   std::bind_front(&SessionPrint::printing_eff, &job)});
    }
    end_session_reading();
}

}  // namespace tirva
