// The widget one figure lives in: its pictures, and mouse, keys and messages for the kernel.
#pragma once
#include "base/types.h"
#include "figure/device.h"
#include "platform/event.h"
#include "platform/figure_view.h"

#include <QWidget>

namespace tirva {

class EditingBox;
class ScrollView;

// The kernel draws at any time into two layers, and from them into the screen picture; Qt's paint
// events only show that picture.
class FigureView : public QWidget, public TMFigureView {
public:
    explicit FigureView(QWidget* parent);
    ~FigureView() override;

    // The figure. The view owns the record it shows; other figures may be current meanwhile.
    tirva_win_info* info() override { return figure.get(); }
    // Answers the former one.
    std::unique_ptr<tirva_win_info> setInfo(std::unique_ptr<tirva_win_info> shown);

    // Pictures. The screen device counts in window points.
    DisplayDevice* getDisplayDevice() override { return &pdd; }
    DisplayDevice* getStaticDisplayDevice() override { return &static_pdd; }
    DisplayDevice* getMovingDisplayDevice() override { return &moving_pdd; }
    void figureCopyBitmapDD(DisplayDevice* destination, DisplayDevice* source) override;
    void showArea(const TMRECT& area) override;
    void InvalidateRect(const TMRECT* area) override;
    // -1 to 1; 0 is life-size, 0.5 doubles, -0.5 halves. Only tests call it.
    void setFigureScale(double scale);

    // Places.
    TMRECT bounds() const override { return {0, 0, width(), height()}; }
    TMPOINT roomOfBars() const override;
    TMRECT intBounds() const;  // the part of the figure that is seen
    void SetOriginDD(int x, int y) override;
    void globalToLocalDDM(TMPOINT& where) override;
    void localToGlobalDDM(TMPOINT& where) override;

    // Brackets everything that draws or may wait for the user: the kernel draws into this view's
    // layers, and the view lives on until the last bracket closes. False once it is going away.
    [[nodiscard]] bool lockFixSaveContext();
    void unlockView();
    bool isLockedView() const override { return locked > 0; }
    void retire();  // the page is done with it: it goes as soon as nothing runs in it

    void setCurrentView();  // its figure becomes the current one
    void activate();
    void setFocus() override { QWidget::setFocus(); }
    MessageTarget* editingBox() override;
    bool printingInProgress() const override { return printing; }
    void beginDocument() override { printing = true; }
    void endDocument() override;

    // Timers and messages.
    void CheckFigureTimer() override;
    void stopTimer();
    void autoanimate();  // when the figure asks for it, once
    // A click on a button of the bars.
    void sendCurrentToolAction(std::uint32_t place, TMCOLOR color);
    void keyDown(std::uint32_t key);  // character or KEY_
    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam,
                              std::intptr_t lparam) override;

    // The pointer moved over the view with no button held, or (null) it rests: hints, long clicks,
    // animations.
    void TirvaMouseMoved(const TMPOINT* where);

    EditingBox* textEditor = nullptr;  // a child of the view
    ScrollView* scrollRemoteView = nullptr;
    bool printing = false;
    bool to_animate = false;  // the figure asks for it, and nothing has moved yet

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void contextMenuEvent(QContextMenuEvent*) override;
    void leaveEvent(QEvent*) override;
    void wheelEvent(QWheelEvent*) override;
    void keyPressEvent(QKeyEvent*) override;
    void keyReleaseEvent(QKeyEvent*) override;
    void inputMethodEvent(QInputMethodEvent*) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool focusNextPrevChild(bool) override { return false; }  // Tab is the figure's

private:
    void setGlobalDrowingWindow();
    void makePictures();
    void refresh();
    // Where the number that the next digits change is shown; empty when there is none.
    struct TypedNumber {
        QRect frame, caret;
        bool operator==(const TypedNumber&) const = default;
    };
    TypedNumber typedNumber();
    void drawTypedNumber(QPainter& painter);

    // The mouse. where is null when the kernel asks for the event, which has no place of its own.
    template <class Act>
    void visit(Act act);
    void mouseDown(const TMPOINT* where, bool double_click);
    void mouseDragged(TMPOINT where);
    void mouseUp(const TMPOINT* where);
    void cursorSelect(TMPOINT where);
    void track(const TMPOINT* where);
    void hold(const TMPOINT* where);
    void press_tool(tir_EventRecord& event);
    void click_tool(tir_EventRecord& event);
    void end_click(const TMPOINT* where, bool used_up);
    bool drag_on_the_fly();
    bool in_marker(TMPOINT where);

    std::unique_ptr<tirva_win_info> figure;
    DisplayDevice pdd, static_pdd, moving_pdd;
    // The kernel's targets before the lock.
    DisplayDevice *former_static = nullptr, *former_moving = nullptr;
    TypedNumber typed;  // as painted
    int locked = 0;
    bool isDeleting = false;
    bool stale = true;            // the layers no longer show the figure
    unsigned tick = 0;            // of the running timer, ms; 0 when there is none
    bool animIsDemanded = false;  // the release comes from the kernel
    bool pulls = false;  // the press was the first of two clicks, its release may be the other
    std::uint32_t return_on = 0;  // the tool that an on-the-fly drag took the place of
    bool left = false;            // the pointer left while a menu was open, or by its opening
    QPointF wheel_rest;
};

// The bracket as an object; false when the view can't be drawn in.
class ViewLock {
public:
    explicit ViewLock(FigureView* v) : view(v && v->lockFixSaveContext() ? v : nullptr) {}
    ~ViewLock() {
        if (view) view->unlockView();
    }
    ViewLock(const ViewLock&) = delete;
    explicit operator bool() const { return view; }

private:
    FigureView* view;
};

// Modifiers held now, as events carry them: MOD_.
unsigned short modifierKeyStatus();

}  // namespace tirva
