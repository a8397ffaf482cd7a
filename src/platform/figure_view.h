// The view one figure lives in, as the kernel sees it.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"
#include "platform/message_target.h"
#include "platform/state.h"

#include <optional>

namespace tirva {

// clang-format off
struct TMFigureView : MessageTarget {
    virtual DisplayDevice* getDisplayDevice() = 0;  // of the screen; its portRect holds the figure's origin
    virtual DisplayDevice* getStaticDisplayDevice() = 0;
    virtual DisplayDevice* getMovingDisplayDevice() = 0;
    virtual tirva_win_info* info() = 0;
    virtual void figureCopyBitmapDD(DisplayDevice* destination, DisplayDevice* source) = 0;
    virtual bool printingInProgress() const { return false; }
    virtual void beginDocument() {}                       // its figure is drawn for paper
    virtual void endDocument() {}                         // and for the screen again
    virtual bool isLockedView() const { return false; }
    virtual void InvalidateRect(const TMRECT* area) = 0;  // window points; null: all of it. Shown at the next paint
    virtual void showArea(const TMRECT&) {}               // of the screen picture, which was drawn into; window points
    virtual TMRECT bounds() const = 0;                    // window points
    virtual TMPOINT roomOfBars() const { return {}; }     // by how much its page is wider and higher
    virtual void SetOriginDD(int x, int y) = 0;           // the one home of the figure's origin: moves layers, traces, scroll bars
    virtual void CheckFigureTimer() {}                    // runs, slows or stops the tick as the tool in hand wants
    virtual void setFocus() {}
    virtual MessageTarget* editingBox() { return nullptr; }  // in which its texts are typed

    // Window points to figure coordinates and back.
    virtual void globalToLocalDDM(TMPOINT& where) = 0;
    virtual void localToGlobalDDM(TMPOINT& where) = 0;

    std::optional<TMRECT> printRect;                      // what is printed, once the user has moved the sheet; not saved
};

// The page of the figure in front is being printed.
inline bool printingInProgress() { return windows.FrontHwnd && windows.FrontHwnd->printingInProgress(); }
// clang-format on

}  // namespace tirva
