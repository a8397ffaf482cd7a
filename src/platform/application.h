// What the kernel asks of documents, windows, panels and bars. Each has an empty default,
// so that the kernel runs without a window.
#pragma once
#include "base/types.h"
#include "platform/dialog_items.h"
#include "platform/fwd.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct coloured_line {
    std::string text;
    TMCOLOR color = 0;
};

enum how_much_read { READ_NONE, READ_PART, READ_WHOLE };

struct Application {
    virtual ~Application() = default;

    // Documents.
    virtual void modifiedChanged(tirva_win_info*) {}             // _do_dirty and _undo_dirty call it
    virtual TMFigureView* create_new_figure_window(const std::string& /*path, empty for a new figure*/) { return nullptr; }
    virtual TMFigureView* get_already_opened_window(const std::string& /*path*/, const TMFigureView* /*but*/ = nullptr) { return nullptr; }
    virtual bool enumChildWindows(const std::function<bool(TMFigureView*)>&) { return true; }  // every open figure, until one answers false
    // The view comes to the front, and shows the figure of this text in place of its own: named as the file, but without a path.
    virtual how_much_read replaceFigure(TMFigureView*, const std::string& /*text*/, const std::string& /*path*/) { return READ_NONE; }
    virtual void bringToFront(TMFigureView*) {}
    virtual bool pageMayClose(TMFigureView*) { return true; }    // asks about all its figures that have changed, and saves them
    virtual void closeWindow(TMFigureView*) {}                   // asks nothing
    virtual void quit() {}

    // Numbers shown in figures leave the old language's form before it goes and take the new one's after.
    virtual void languageWillChange() {}
    virtual void languageLoaded() {}

    // The host's menu bar, by command identifier.
    virtual void modifyMenu(int /*command*/, const std::string& /*text*/) {}
    virtual void enableMenu(int /*command*/, bool) {}
    virtual void checkMenu(int /*command*/, bool) {}

    // Dialogs, over the page in front. runDialog waits, and answers the item that ended it. What openDialog answers stays open
    // until WM_CLOSE or the user ends it; its procedure hears Cancel then, and gets all other messages sent to it.
    virtual int runDialog(dialog_id, dialog_proc, page_procs = {}) { return IDCANCEL; }
    virtual MessageTarget* openDialog(dialog_id, dialog_proc) { return nullptr; }

    // Bars, help line, description.
    virtual void toolsChanged() {}                               // menus of the bars were rearranged or retitled: draw them again
    // Tool menus (128 on): the tool in hand from now on. Settings menus (1001 on): what their button shows, as their record says.
    // The bars draw it and send nothing back.
    virtual void showTool(std::uint32_t /*menu << 16 | item*/) {}
    virtual void displayHelp(const std::string&) {}
    virtual void showAttributeBar(bool) {}
    virtual void toggleFigureDescription() {}                    // of the figure in front
    virtual void descriptionChanged(TMFigureView*) {}

    // The ambiguity menu at a place of the figure view: the line chosen, from 0; -1 for none. hover hears of the line under the
    // pointer, -1 for none, every 20 ms: it blinks the object in the figure.
    virtual int chooseLine(const std::vector<coloured_line>&, TMPOINT /*window point*/, const std::function<void(int)>& /*hover*/) {
        return -1;
    }
    virtual void showSpringPalette(bool) {}                     // again after each change of spring_buttons
    virtual MessageTarget* showCalculator() { return nullptr; }  // it then reports to CalculateProc
};

inline Application no_application;
inline Application* app = &no_application;  // never null
// clang-format on

}  // namespace tirva
