#include "app/engine.h"

#include "app/document.h"
#include "app/view.h"
#include "app/web_document.h"
#include "base/lists.h"
#include "base/screen.h"
#include "base/strings.h"
#include "catalogue/classes.h"
#include "commands/dispatcher.h"
#include "commands/enabling.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/undo.h"
#include "figure/figure.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "interaction/choice.h"
#include "measures/state.h"
#include "panels/about_panel.h"
#include "panels/ambiguity_menu.h"
#include "panels/bar.h"
#include "panels/calculator_panel.h"
#include "panels/description_panel.h"
#include "panels/dialog.h"
#include "panels/spring_panel.h"
#include "platform/alerts.h"
#include "platform/commands.h"
#include "platform/cursors.h"
#include "platform/languages.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "qt/image_fetcher.h"
#include "qt/qt_system.h"
#include "toolbox/menus.h"
#include "toolbox/profile_store.h"
#include "toolbox/state.h"
#include "tools/calculator.h"

#include <QApplication>
#include <QScreen>

#include <cmath>
#include <cstdio>
#include <filesystem>

namespace tirva {

TMGeoApplication& engine() {
    static TMGeoApplication application;
    return application;
}

// Texts come first: all that follows has names. Preferences decide how classes start.
bool TMGeoApplication::start() {
    if (inited) return true;
    app = this;
    windows.ToolbarWindow = this;
    system = &install_qt_system();
    if (!MacOpenLanguageFile()) {
        std::fprintf(stderr, "tirva: the folder of resources holds no language file\n");
        return false;
    }
    my_initcursor();
    computeScreenResolution();
    init_operations();
    init_constructions_methods();
    load_menu();
    return inited = true;
}

void TMGeoApplication::computeScreenResolution() {
    const QScreen* main_screen = QGuiApplication::primaryScreen();
    screen.screen_resolution = main_screen->logicalDotsPerInch();
    screen.PixelPerCm = std::floor(screen.screen_resolution / 2.54 + 0.5);
    defaults.TOLERANCE = short(std::floor(2 * screen.PixelPerCm / 10 + 0.5));
}

// Language.

namespace {

// Macros without a help text of their own say so in the user's language.
void change_macro_help(const std::string& from, const std::string& to) {
    for (auto& construction : build.Tclasse)
        if (is_a_macro(construction.get()) && construction->help_text == from)
            construction->help_text = to;
}

// The commands named by main_menu, in its order; 0 for texts that name none.
// clang-format off
constexpr int menu_commands[] = {
    MENU_FILE, CMD_NEW, CMD_OPEN, CMD_SAVE, CMD_CLOSE, CMD_SAVE_AS, CMD_EXPORT, CMD_REVERT, CMD_PAGE_LAYOUT, CMD_PRINT,
    CMD_CLOSE_ALL, CMD_QUIT,
    MENU_EDIT, CMD_CUT, CMD_COPY, CMD_PASTE, CMD_CLEAR, CMD_SELECT_ALL, CMD_REPLAY, CMD_REDRAW, CMD_PREFERENCES,
    MENU_NUMBER, CMD_UNIT, 0, CMD_EDIT_CALCULATION, 0,
    MENU_VIEW, CMD_PRESENTATION,
    MENU_SESSION, CMD_RECORD_SESSION, CMD_READ_SESSION, CMD_NEXT_STEP, CMD_PREVIOUS_STEP, CMD_PRINT_SESSION,
    CMD_ZOOM_IN, CMD_ZOOM_OUT, CMD_ENLARGE_FIGURE, CMD_REDUCE_FIGURE,
    MENU_OPTIONS, TIRVA_LANGUAGES, TIRVA_ABOUT, CMD_STOP_RECORDING,
};
// clang-format on
static_assert(int(std::size(menu_commands)) == main_menu.size());

}  // namespace

void TMGeoApplication::nameMenus() {
    for (int i = 0; i < main_menu.size(); ++i)
        if (menu_commands[i]) modifyMenu(menu_commands[i], main_menu[i]);
    modifyMenu(CMD_TOOL_BAR, tool_bar_command);
    modifyMenu(CMD_WHOLE_PAGE, whole_page_command);
    setUndoRedoMenuItem();
    update_attribute_menu();
    update_session_menu();
    update_description_menu();
}

void TMGeoApplication::setHost(const TirvaHost& functions) {
    host = functions;
    nameMenus();
    checkMenu(CMD_PRESENTATION, false);  // an item with a check mark from the start
}

void TMGeoApplication::languageWillChange() {
    change_macro_help(NoHelpMacrostr, "");
    for (TMGeoDocument* document : TMGeoDocument::openDocuments()) document->convertUSproc();
}

void TMGeoApplication::languageLoaded() {
    change_macro_help("", NoHelpMacrostr);
    if (!inited) return;
    init_operations();
    init_constructions_strings();
    toolsChanged();
    choix_menu(BACK_TO_POINTER);
    for (TMGeoDocument* document : TMGeoDocument::openDocuments()) document->convertLanguageproc();
    nameMenus();
    shareHelp();
    if (sys->CautionAlert(ALERT_OK_NO, startuplanguage) != ANSWER_OK) return;
    sys->SetUserDefault("Language File Location", lang.name);
    save_preferences();
}

// Commands.

bool TMGeoApplication::commandeMenu(int command) {
    if (Dialog::waits() || bars.special_menu_config) return true;
    command &= 0xFFFF;  // a message carries other news in its high half
    auto* front = static_cast<FigureView*>(windows.FrontHwnd);
    ViewLock lock(front);
    TMGeoDocument* document = TMGeoDocument::currentDocument();
    switch (command) {
        case CMD_SAVE:
            if (document) document->saveDocument();
            return true;
        case CMD_SAVE_AS:
            if (document) document->saveDocumentAs();
            return true;
        case CMD_REVERT:
            if (document) document->revertDocumentToSaved();
            return true;
        case TIRVA_ABOUT:
        case TIRVA_SPLASH:
            showAbout(command == TIRVA_SPLASH);
            return true;
        default: {
            const bool known = CommandProc(command);
            my_adjustmenu();
            return known;
        }
    }
}

void TMGeoApplication::sendCurrentToolAction(std::uint32_t tool) {
    if (Dialog::waits()) return;
    if (auto* front = static_cast<FigureView*>(windows.FrontHwnd))
        front->sendCurrentToolAction(tool, 0);
}

bool TMGeoApplication::openTools(const std::string& path) {
    const ViewLock lock(static_cast<FigureView*>(windows.FrontHwnd));
    return open_tools(path);
}

void TMGeoApplication::answer(const char* text) {
    text ? system->answers.push_back(text) : system->answers.clear();
}

void TMGeoApplication::printTo(const std::string& path) {
    system->printer_file = path;
}

void TMGeoApplication::advanceClock(int ms) {
    system->unattended = true;
    ImageFetcher::finishAll();
    system->moveClock(unsigned(ms));
}

// Documents and pages.

namespace {

PluginView* page_of(TMFigureView* view) {
    auto* widget = dynamic_cast<QWidget*>(view);
    while (widget && !dynamic_cast<PluginView*>(widget)) widget = widget->parentWidget();
    return static_cast<PluginView*>(widget);
}

NPP instance_of(TMFigureView* view) {
    PluginView* page = page_of(view);
    return page ? static_cast<NPP>(page->instance) : nullptr;
}

bool is_same_file(const std::string& one, const std::string& other) {
    std::error_code none;
    return one == other || std::filesystem::equivalent(one, other, none);
}

}  // namespace

void TMGeoApplication::modifiedChanged(tirva_win_info* figure) {
    if (windows.FrontHwnd && windows.FrontHwnd->info() == figure)
        enableMenu(CMD_REVERT, figure && figure->has_file && figure->modified);
    auto* document = TMGeoDocument::FindDocumentWith(figure);
    if (document && host.changed) host.changed(instance_of(&document->figureView));
}

// A file that is open already comes to the front instead.
TMFigureView* TMGeoApplication::create_new_figure_window(const std::string& path) {
    if (TMFigureView* open = path.empty() ? nullptr : get_already_opened_window(path)) {
        bringToFront(open);
        return open;
    }
    return host.open && host.open(path.c_str()) ? windows.FrontHwnd : nullptr;
}

TMFigureView* TMGeoApplication::get_already_opened_window(const std::string& path,
                                                          const TMFigureView* but) {
    for (TMGeoDocument* document : TMGeoDocument::openDocuments())
        if (&document->figureView != but && document->figureView.info() &&
            is_same_file(document->figureView.info()->path, path))
            return &document->figureView;
    return nullptr;
}

bool TMGeoApplication::enumChildWindows(const std::function<bool(TMFigureView*)>& visit) {
    const auto& open = TMGeoDocument::openDocuments();
    for (TMGeoDocument* document : std::vector(open))  // a visit may close any of them
        if (contains(open, document) && !visit(&document->figureView)) return false;
    return true;
}

how_much_read TMGeoApplication::replaceFigure(TMFigureView* view, const std::string& text,
                                              const std::string& path) {
    TMGeoDocument* document = TMGeoDocument::FindDocumentWith(view);
    return document ? document->replaceFigure(text, path) : READ_NONE;
}

void TMGeoApplication::bringToFront(TMFigureView* view) {
    if (NPP instance = instance_of(view); instance && host.show) host.show(instance);
}

void TMGeoApplication::closeWindow(TMFigureView* view) {
    NPP instance = instance_of(view);
    if (!instance || !host.close) return;
    if (auto* document = TMGeoDocument::FindDocumentWith(view)) document->close();
    host.close(instance);
}

bool TMGeoApplication::pageMayClose(TMFigureView* view) {
    if (host.may_close) return host.may_close(instance_of(view));
    auto* document = TMGeoDocument::FindDocumentWith(view);
    return document && document->mayClose();
}

bool TMGeoApplication::pageIsLoaded(TMFigureView* view) {
    return !host.loading || !host.loading(instance_of(view));
}

void TMGeoApplication::quit() {
    if (host.quit) host.quit();
}

// Dialogs. Their procedures may draw.

int TMGeoApplication::runDialog(dialog_id id, dialog_proc proc, page_procs pages) {
    const ViewLock lock(static_cast<FigureView*>(windows.FrontHwnd));
    mouse.mouse_is_down = false;  // nothing is held meanwhile
    const int item = Dialog::run(page_of(windows.FrontHwnd), id, std::move(proc), pages);
    mouse.mouse_is_down = false;  // the dialog took the release
    return item;
}

MessageTarget* TMGeoApplication::openDialog(dialog_id id, dialog_proc proc) {
    auto locked = [proc](DialogItems& items, unsigned message, std::intptr_t wparam) {
        const ViewLock lock(static_cast<FigureView*>(windows.FrontHwnd));
        return proc(items, message, wparam);
    };
    return Dialog::open(page_of(windows.FrontHwnd), id, locked);
}

// Menus and texts.

void TMGeoApplication::modifyMenu(int command, const std::string& text) {
    if (host.menu_text && !text.empty()) host.menu_text(command, text.c_str());
}

void TMGeoApplication::enableMenu(int command, bool on) {
    if (host.menu_enabled) host.menu_enabled(command, on);
}

void TMGeoApplication::checkMenu(int command, bool on) {
    if (host.menu_checked) host.menu_checked(command, on);
}

void TMGeoApplication::displayHelp(const std::string& text) {
    if (PluginView* page = page_of(windows.FrontHwnd))
        page->setStatusMessage(QString::fromStdString(text));
}

// Description and About.

void TMGeoApplication::toggleFigureDescription() {
    if (PluginView* page = page_of(windows.FrontHwnd)) page->toggleFigureDescription();
    update_description_menu();
}

void TMGeoApplication::descriptionChanged(TMFigureView* view) {
    if (PluginView* page = page_of(view); page && page->description)
        page->description->figureChanged();
}

bool TMGeoApplication::stepInDescription(TMFigureView* view, int lines) {
    PluginView* page = page_of(view);
    if (!page || !page->figureDescriptionVisible()) return false;
    page->description->step(lines);
    return true;
}

void TMGeoApplication::update_description_menu() {
    const PluginView* page = page_of(windows.FrontHwnd);
    modifyMenu(CMD_DESCRIPTION,
               page && page->figureDescriptionVisible() ? Hide_TextualDesc : Show_TextualDesc);
}

void TMGeoApplication::showAbout(bool as_splash) {
    closeSplasher();
    QWidget* ground = page_of(windows.FrontHwnd);
    if (!ground) ground = QApplication::activeWindow();
    if (!ground) return;
    aboutPanel = new AboutPanel(ground);
    as_splash ? aboutPanel->splash() : aboutPanel->display();
}

void TMGeoApplication::closeSplasher() {
    if (aboutPanel) aboutPanel->close();
}

// Bars. All pages have the same.

namespace {

void for_each_page(const std::function<void(PluginView&)>& visit) {
    for (TMGeoDocument* document : TMGeoDocument::openDocuments())
        if (PluginView* page = page_of(&document->figureView)) visit(*page);
}

}  // namespace

// A web page shows other figures beside the one in front.
void TMGeoApplication::shareHelp() {
    const PluginView* front = page_of(windows.FrontHwnd);
    for_each_page([&](PluginView& page) {
        if (front && page.failure().empty()) page.setStatusMessage(front->statusMessage());
    });
}

void TMGeoApplication::toolsChanged() {
    for_each_page([](PluginView& page) {
        page.topBar->menusChanged();
        page.sideBar->menusChanged();
    });
}

void TMGeoApplication::showTool(std::uint32_t place) {
    for_each_page([&](PluginView& page) {
        page.topBar->showTool(place);
        page.sideBar->showTool(place);
    });
}

void TMGeoApplication::showAttributeBar(bool on) {
    static MessageTarget bar;  // the kernel only asks whether there is one
    if (on && bars.special_menu_config) return;
    windows.AttributeWindow = on ? &bar : nullptr;
    for_each_page([&](PluginView& page) { page.sideBar->setVisible(on); });
    update_attribute_menu();
}

void TMGeoApplication::showSpringPalette(bool on) {
    if (on && springs) return springs->refresh();
    if (springs) {
        springs->hide();
        springs->deleteLater();  // one of its buttons may be asking for it
    }
    PluginView* page = on ? page_of(windows.FrontHwnd) : nullptr;
    springs = page ? new SpringPanel(page) : nullptr;
}

// There is one calculator. It comes along to the page that asks for it.
MessageTarget* TMGeoApplication::showCalculator() {
    PluginView* page = page_of(windows.FrontHwnd);
    auto* panel = static_cast<CalculatorPanel*>(calc.wcalculette);
    if (panel && panel->page == page) return panel;
    forget_calculator();
    if (panel) panel->sendMessage(WM_CLOSE, 0, 0);
    if (!page) return nullptr;
    return new CalculatorPanel(page, page->figureView(), [page](const std::function<void()>& act) {
        page->activate();
        const ViewLock lock(page->figureView());
        if (!lock || windows.FrontHwnd != page->figureView()) return;
        act();
        my_adjustmenu();
    });
}

int TMGeoApplication::chooseLine(const std::vector<coloured_line>& lines, TMPOINT where,
                                 const std::function<void(int)>& hover) {
    QtSystem::Question asked;
    if (auto answer = system->next_answer("which object")) {
        for (std::size_t i = 0; i < lines.size(); ++i)
            if (lines[i].text == *answer || std::to_string(i + 1) == *answer) return int(i);
        return -1;
    }
    PluginView* page = page_of(windows.FrontHwnd);
    if (!page) return -1;
    sys->my_setcursor(mouse.arrow);
    return ask_which_line(page, lines, page->figureView()->mapTo(page, QPoint(where.x, where.y)),
                          hover);
}

std::intptr_t TMGeoApplication::sendMessage(unsigned message, std::intptr_t wparam,
                                            std::intptr_t lparam) {
    if (message == WM_COMMAND) commandeMenu(int(wparam));
    if (message == WM_USER && wparam == USER_CHOOSE_TOOL) choix_menu(std::uint32_t(lparam));
    return 0;
}

}  // namespace tirva
