#include "commands/painting.h"

#include "commands/enabling.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "interaction/choice.h"
#include "platform/figure_view.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/images.h"
#include "rendering/layers_state.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"

namespace tirva {

void FigurePaintProc(TMFigureView* window) {
    DisplayDevice* device = window->getDisplayDevice();
    if (!device || !device->dc || !window->info()) return;
    current_figure_guard current(window->info());
    if (window != windows.FrontHwnd || !build.drag_en_cours) {
        update_offscreen();
        CopyBitmapDD(device, layers.staticdisplaydevice);
    }
}

void Mac_WM_MDIACTIVATE(TMFigureView* window) {
    if (window != windows.FrontHwnd) {
        choix_menu(BACK_TO_POINTER);
        pointer = {};  // both name objects of the figure that steps back
        drag = {};
        build.info = window->info();
        windows.FrontHwnd = window;
        window->setFocus();
        window->InvalidateRect(nullptr);
        setUndoRedoMenuItem();
        save_file_step_session(build.info, STEP_ACTIVATE);
        ResetColorMenu();
        choix_menu(BACK_TO_POINTER);
    }
    sys->my_setcursor(mouse.arrow);
    my_adjustmenu();
}

void Mac_WM_DESTROY(TMFigureView* window, std::unique_ptr<tirva_win_info> figure) {
    bool is_current = figure && figure.get() == build.info;
    if (is_current) choix_menu(BACK_TO_POINTER);
    if (figure) {
        current_figure_guard current(figure.get());
        dispos_tobjet(std::move(figure), true);
    }
    if (is_current) build.info = nullptr;
    if (layers.staticdisplaydevice == window->getStaticDisplayDevice())
        layers.staticdisplaydevice = layers.movingdisplaydevice = nullptr;
    if (window != windows.FrontHwnd) return;
    windows.FrontHwnd = nullptr;
    my_adjustmenu();
}

namespace {

enum zoomed : unsigned char { ZOOM_NONE, ZOOM_PLACE, ZOOM_RADIUS };

// Which of its first three values an object keeps for itself. All else follows from its parents.
std::array<zoomed, 3> value_save_zoom(const object* obj) {
    const construct_class* c = obj->construction;
    if (!obj->final_number) return {};  // reading gives a macro's steps their size
    if (c == &classe_point) return {ZOOM_PLACE};
    if (c == &classe_angle) return {ZOOM_RADIUS, ZOOM_RADIUS};
    if (c == &classe_ptsur) {
        const object* carrier = obj->parents.empty() ? nullptr : obj->parents.front();
        bool keeps_multiples =
            carrier && (carrier->type->number == TYPE_GRID || carrier->type->number == TYPE_AXES);
        return {keeps_multiples ? ZOOM_NONE : ZOOM_PLACE};
    }
    if (obj->method != FROM_ONE_POINT) return {};
    if (c == &classe_droite || c == &classe_demidroite) return {ZOOM_NONE, ZOOM_PLACE};
    if (c == &classe_cercle) return {ZOOM_NONE, ZOOM_RADIUS};
    if (c == &classe_axe) return {ZOOM_NONE, ZOOM_PLACE, ZOOM_PLACE};
    return {};
}

}  // namespace

void zoom_figure(double factor, bool with_axes) {
    if (!build.info || !build.info->first) return;
    object* obj = build.info->first;
    if (!with_axes)
        while (obj && is_built_in(obj)) obj = obj->next;  // origin and axes
    for (; obj; obj = obj->next) {
        auto scaled = value_save_zoom(obj);
        for (std::size_t i = 0; i < scaled.size() && i < obj->values.size(); ++i) {
            valeur& value = obj->values[i];
            if (scaled[i] == ZOOM_PLACE) value.h *= factor, value.v *= factor;
            if (scaled[i] == ZOOM_RADIUS) value.info.rayon *= factor;
        }
        // With the axes all else grows, too: each crossing is sought where it will be.
        if (with_axes && obj->construction == &classe_intersection) scale_crossings(obj, factor);
        if (obj->image) free_bitmap_buffers(obj->image.get());
        const_obj(obj);
    }
}

}  // namespace tirva
