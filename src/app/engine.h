// The application: starts the kernel, and carries its requests to documents, pages and the host.
#pragma once
#include "figure/fwd.h"
#include "platform/application.h"
#include "platform/host_interface.h"
#include "platform/message_target.h"

#include <QPointer>

namespace tirva {

class AboutPanel;
class PluginView;
class SpringPanel;
struct QtSystem;

class TMGeoApplication : public Application, public MessageTarget {
public:
    // Once per process. False after a message on the error output.
    bool start();
    void setHost(const TirvaHost& functions);

    // From the host's menus and the bars. False when the command is unknown.
    bool commandeMenu(int command);
    void sendCurrentToolAction(std::uint32_t tool);  // as a click on the tool's button
    bool openTools(const std::string& path);         // false when it holds none

    // For tests: answers to coming questions, and a clock that only these steps move.
    void answer(const char* text);
    void printTo(const std::string& path);
    void advanceClock(int ms);

    void update_description_menu();
    bool stepInDescription(TMFigureView* view, int lines);  // false when it isn't shown
    bool pageIsLoaded(TMFigureView* view);
    void closeSplasher();  // or About, which is the same panel

    void languageWillChange() override;
    void languageLoaded() override;
    void modifiedChanged(tirva_win_info* figure) override;
    TMFigureView* create_new_figure_window(const std::string& path) override;
    TMFigureView* get_already_opened_window(const std::string& path,
                                            const TMFigureView* but = nullptr) override;
    bool enumChildWindows(const std::function<bool(TMFigureView*)>& visit) override;
    how_much_read replaceFigure(TMFigureView* view, const std::string& text,
                                const std::string& path) override;
    void bringToFront(TMFigureView* view) override;
    bool pageMayClose(TMFigureView* view) override;
    void closeWindow(TMFigureView* view) override;
    void quit() override;
    int runDialog(dialog_id id, dialog_proc proc, page_procs pages) override;
    MessageTarget* openDialog(dialog_id id, dialog_proc proc) override;
    void modifyMenu(int command, const std::string& text) override;
    void enableMenu(int command, bool on) override;
    void checkMenu(int command, bool on) override;
    void displayHelp(const std::string& text) override;
    void toggleFigureDescription() override;
    void descriptionChanged(TMFigureView* view) override;
    void toolsChanged() override;
    void showTool(std::uint32_t place) override;
    void showAttributeBar(bool on) override;
    void showSpringPalette(bool on) override;
    MessageTarget* showCalculator() override;
    int chooseLine(const std::vector<coloured_line>& lines, TMPOINT where,
                   const std::function<void(int)>& hover) override;

    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam,
                              std::intptr_t lparam) override;

private:
    void computeScreenResolution();
    void nameMenus();
    void shareHelp();
    void showAbout(bool as_splash);

    TirvaHost host{};
    QtSystem* system = nullptr;
    QPointer<AboutPanel> aboutPanel;
    QPointer<SpringPanel> springs;
    bool inited = false;
};

TMGeoApplication& engine();

}  // namespace tirva
