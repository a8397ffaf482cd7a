#include "app/view.h"

#include "app/document.h"
#include "app/editing_box.h"
#include "app/scroll_view.h"
#include "commands/painting.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/traces.h"
#include "figure/figure.h"
#include "figure/state.h"
#include "interaction/drag.h"
#include "interaction/keys.h"
#include "interaction/number_entry.h"
#include "platform/state.h"
#include "platform/system.h"
#include "qt/qt_graf_port.h"
#include "qt/qt_system.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/text_view.h"

#include <QPaintEvent>
#include <QPainter>

#include <algorithm>

namespace tirva {

FigureView::FigureView(QWidget* parent) : QWidget(parent) {
    setObjectName("FigureView");
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_InputMethodEnabled);
    for (DisplayDevice* device : {&pdd, &static_pdd, &moving_pdd}) device->FigureView = this;
    textEditor = new EditingBox(this);
}

FigureView::~FigureView() {
    isDeleting = true;
    sys->killTimer(weak(), -1);
    Mac_WM_DESTROY(this, std::move(figure));
}

std::unique_ptr<tirva_win_info> FigureView::setInfo(std::unique_ptr<tirva_win_info> shown) {
    figure.swap(shown);
    stale = true;
    update();
    return shown;
}

// Places.

TMRECT FigureView::intBounds() const {
    int left = pdd.portRect.left, top = pdd.portRect.top;
    return {left, top, left + int(width() / pdd.ratio), top + int(height() / pdd.ratio)};
}

TMPOINT FigureView::roomOfBars() const {
    const QWidget* page = scrollRemoteView ? scrollRemoteView->parentWidget() : nullptr;
    return page ? TMPOINT{page->width() - width(), page->height() - height()} : TMPOINT{};
}

void FigureView::SetOriginDD(int x, int y) {
    pdd.portRect.left = x;
    pdd.portRect.top = y;
    pdd.portRect = static_pdd.portRect = moving_pdd.portRect = intBounds();
    if (figure && figure->traces) figure->traces->portRect = pdd.portRect;
    if (scrollRemoteView) scrollRemoteView->setScrollPos(x, y);
    textEditor->place();
    stale |= build.drag_en_cours;  // the layers are drawn without what moves
}

void FigureView::globalToLocalDDM(TMPOINT& where) {
    where = {int(where.x / pdd.ratio) + pdd.portRect.left,
             int(where.y / pdd.ratio) + pdd.portRect.top};
}

void FigureView::localToGlobalDDM(TMPOINT& where) {
    where = {int((where.x - pdd.portRect.left) * pdd.ratio),
             int((where.y - pdd.portRect.top) * pdd.ratio)};
}

void FigureView::setFigureScale(double scale) {
    scale = std::clamp(scale, -0.99, 0.99);
    double zoom = scale >= 0 ? 1 / (1 - scale) : 1 + scale;
    for (DisplayDevice* device : {&pdd, &static_pdd, &moving_pdd}) device->ratio = zoom;
    SetOriginDD(pdd.portRect.left, pdd.portRect.top);
    InvalidateRect(nullptr);
}

// Pictures.

// All three as large as the view, in the pixels of its screen.
void FigureView::makePictures() {
    auto* screen = static_cast<QtBitmap*>(pdd.picture.get());
    if (screen && QSize(screen->width(), screen->height()) == size() &&
        screen->image.devicePixelRatio() == devicePixelRatioF())
        return;
    for (DisplayDevice* device : {&pdd, &static_pdd, &moving_pdd}) {
        device->dc.reset();
        device->picture =
            QtBitmap::create(std::max(1, width()), std::max(1, height()), devicePixelRatioF());
        device->dc = device->picture->port();
    }
    SetOriginDD(pdd.portRect.left, pdd.portRect.top);
    if (figure && figure->traces) initTraceBitamapDisplay(figure->traces.get());
    stale = true;
    update();  // a screen of another density changes no size
}

void FigureView::setGlobalDrowingWindow() {
    layers.staticdisplaydevice = &static_pdd;
    layers.movingdisplaydevice = &moving_pdd;
    layers.current_window_draw_rect = intBounds();
}

bool FigureView::lockFixSaveContext() {
    if (isDeleting) return false;
    if (!locked++) {
        former_static = layers.staticdisplaydevice;
        former_moving = layers.movingdisplaydevice;
        makePictures();
    }
    setGlobalDrowingWindow();
    return true;
}

void FigureView::unlockView() {
    if (--locked) return;
    textEditor->follow_figure();
    if (typed != typedNumber()) update();
    if (windows.FrontHwnd != this) {  // the view in front gets its layers back
        layers.staticdisplaydevice = former_static;
        layers.movingdisplaydevice = former_moving;
    }
    if (isDeleting) window()->deleteLater();
}

void FigureView::retire() {
    isDeleting = true;
    sys->killTimer(weak(), -1);
    if (!locked) window()->deleteLater();
}

void FigureView::figureCopyBitmapDD(DisplayDevice* destination, DisplayDevice* source) {
    if (!destination->dc || !source->dc) return;
    destination->dc->copyPicture(*source->dc);
    if (destination != &pdd) return;
    DisplayTRiangle(this, *pdd.dc);
    update();
}

// A pixel more: the screen's own pixels may lie across the edges.
void FigureView::showArea(const TMRECT& area) {
    update(QRect(QPoint(area.left - 1, area.top - 1), QPoint(area.right, area.bottom)));
}

void FigureView::InvalidateRect(const TMRECT*) {
    update_figure_description(this);
    stale = true;
    update();
}

void FigureView::endDocument() {
    printing = false;
    InvalidateRect(nullptr);  // grids and images remember what was drawn last
}

// The layers follow the figure. While something moves, the static one does without it.
void FigureView::refresh() {
    ViewLock lock(this);
    if (!lock || !figure) return;
    stale = false;
    if (windows.FrontHwnd == this && build.drag_en_cours) {
        update_offscreen();
        redraw_list_only();
    } else {
        FigurePaintProc(this);
    }
}

// The pictures follow when they are needed: a window takes several sizes before it is seen.
void FigureView::resizeEvent(QResizeEvent* event) {
    SetOriginDD(pdd.portRect.left, pdd.portRect.top);
    stale = true;
    if (windows.FrontHwnd == this && event->oldSize().isValid())
        save_file_step_session(figure.get(), STEP_RESIZE);
}

void FigureView::paintEvent(QPaintEvent*) {
    if (stale) refresh();
    QPainter painter(this);
    // Its pixels would be copied with it: a painter is at work on them.
    const QImage nothing,
        &picture = pdd.picture ? static_cast<QtBitmap&>(*pdd.picture).image : nothing;
    // While a question waits the picture keeps its size, though the view may grow.
    if (!QRectF({}, picture.deviceIndependentSize()).contains(rect()))
        painter.fillRect(rect(), figure ? QColor(QRgb(figure->background_color)) : Qt::white);
    painter.drawImage(0, 0, picture);
    drawTypedNumber(painter);
    textEditor->drawRectTextEditor(painter);
}

FigureView::TypedNumber FigureView::typedNumber() {
    object* number = windows.FrontHwnd == this ? number_in_hand() : nullptr;
    object* text = text_contenu_ou_obj(number);
    if (!text || !text->text()) return {};
    const TErec& te = *text->text();
    const int length = int(number->text()->text.size());
    const auto [from, to] = selection_in(number);
    TMRECT digits{0, 0, te.size.width - 2 * TEXT_MARGIN, te.size.height};
    int left = 0, right = 0;  // edges of the selection
    if (te.view && length) {
        int start = 0;
        if (const insert_object* part = search_insert_obj(0, number, text->included)) {
            const TMPOINT corner = part->inc_obj_box[0];
            start = te.view->position({corner.x - TEXT_MARGIN + 1, corner.y + 1});
        }
        digits = te.view->range(start, start + length);
        left = te.view->range(start, start + from).right;
        right = te.view->range(start, start + to).right;
    }
    const int room = text == number ? 4 : 1;  // other letters are near
    auto shown = [&](int x, int y) {
        TMPOINT place{te.pos.h + TEXT_MARGIN + x, te.pos.v + y};
        localToGlobalDDM(place);
        return QPoint(place.x, place.y);
    };
    return {QRect(shown(digits.left, digits.top), shown(digits.right, digits.bottom))
                .adjusted(-room, -1, room - 1, 0),
            QRect(shown(left, digits.top), shown(right, digits.bottom))};
}

// A thin frame, and the caret or the digit that was stepped.
void FigureView::drawTypedNumber(QPainter& painter) {
    typed = typedNumber();
    if (typed.frame.isEmpty()) return;
    painter.setPen(QColor(0x909090));
    painter.drawRect(typed.frame);
    QColor color(figure->active_text->text()->style.color);
    if (typed.caret.width() > 1) color.setAlpha(60);  // the digits stay legible
    painter.fillRect(typed.caret, color);
}

MessageTarget* FigureView::editingBox() {
    return textEditor;
}

// Coming to the front.

void FigureView::activate() {
    if (ViewLock lock(this); lock) Mac_WM_MDIACTIVATE(this);
}

void FigureView::setCurrentView() {
    auto* document = TMGeoDocument::FindDocumentWith(this);
    if (windows.FrontHwnd == this || !document || QtSystem::asks()) return;
    if (auto* front = TMGeoDocument::currentDocument()) {
        front->windowDidResignMain();
        front->figureView.InvalidateRect(nullptr);  // without what its tool and selection showed
    }
    document->windowDidBecomeMain();
}

}  // namespace tirva
