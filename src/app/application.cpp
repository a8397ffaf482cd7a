#include "app/application.h"

#include "app/document.h"
#include "app/figure_view.h"
#include "app/web_document.h"
#include "base/screen.h"
#include "base/strings.h"
#include "commands/choice.h"
#include "commands/description.h"
#include "commands/dispatcher.h"
#include "commands/enabling.h"
#include "figure/figure.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/messages.h"
#include "platform/qt/system.h"
#include "platform/state.h"

#include <QGuiApplication>
#include <QScreen>

#include <cmath>

namespace tirva {

TMGeoApplication& engine() {
    static TMGeoApplication application;
    return application;
}

bool TMGeoApplication::start() {
    if (inited) return true;
    app = this;
    system = &install_qt_system();
    return inited = initGeoApplication();
}

bool TMGeoApplication::initGeoApplication() {
    computeScreenResolution();
    init_constructions_methods();
    return true;
}

void TMGeoApplication::computeScreenResolution() {
    const QScreen* main_screen = QGuiApplication::primaryScreen();
    screen.screen_resolution = main_screen->logicalDotsPerInch();
    screen.PixelPerCm = std::floor(screen.screen_resolution / 2.54 + 0.5);
    defaults.TOLERANCE = short(std::floor(2 * screen.PixelPerCm / 10 + 0.5));
}

void TMGeoApplication::takeSeparators() {
    if (number_formatstr.size() < 3) return;
    lang.pt_decimal = number_formatstr[0];
    lang.sep_milliers = number_formatstr[1];
    lang.sep_coord = number_formatstr[2];
}

// Commands.

bool TMGeoApplication::commandeMenu(int command) {
    auto* front = static_cast<FigureView*>(windows.FrontHwnd);
    ViewLock lock(front);
    TMGeoDocument* document = TMGeoDocument::currentDocument();
    switch (command) {
        case 102:
            return !document || (document->saveDocument(), true);
        case 103:
            return !document || (document->saveDocumentAs(), true);
        case 104:
            return !document || (document->revertDocumentToSaved(), true);
        default:
            break;
    }
    bool known = CommandProc(front, unsigned(command));
    my_adjustmenu();
    return known;
}

void TMGeoApplication::sendCurrentToolAction(std::uint32_t tool) {
    if (auto* front = static_cast<FigureView*>(windows.FrontHwnd))
        front->sendCurrentToolAction(tool, 0, true);
}

void TMGeoApplication::answer(const std::string& text) {
    system->answers.push_back(text);
}

void TMGeoApplication::advanceClock(int ms) {
    system->unattended = true;
    system->moveClock(unsigned(ms));
}

void TMGeoApplication::update_description_menu() {
    modifyMenu(40038, windows.FrontHwnd && is_textwin_visible(windows.FrontHwnd)
                          ? Hide_TextualDesc
                          : Show_TextualDesc);
}

// Documents and pages.

namespace {

PluginView* page_of(const TMFigureView* view) {
    auto* widget = dynamic_cast<const QWidget*>(view);
    while (widget && !dynamic_cast<const PluginView*>(widget)) widget = widget->parentWidget();
    return const_cast<PluginView*>(static_cast<const PluginView*>(widget));
}

NPP instance_of(const TMFigureView* view) {
    PluginView* page = page_of(view);
    return page ? static_cast<NPP>(page->instance) : nullptr;
}

}  // namespace

void TMGeoApplication::modifiedChanged(tirva_win_info* figure) {
    auto* document = TMGeoDocument::FindDocumentWith(figure);
    if (document && host.changed) host.changed(instance_of(&document->figureView));
}

TMFigureView* TMGeoApplication::create_new_figure_window(const std::string& path) {
    return host.open && host.open(path.c_str()) ? windows.FrontHwnd : nullptr;
}

TMFigureView* TMGeoApplication::get_already_opened_window(const std::string& path) {
    for (TMGeoDocument* document : TMGeoDocument::openDocuments())
        if (document->figureView.info() && document->figureView.info()->path == path)
            return &document->figureView;
    return nullptr;
}

bool TMGeoApplication::enumChildWindows(const std::function<bool(TMFigureView*)>& visit) {
    for (TMGeoDocument* document : std::vector(TMGeoDocument::openDocuments()))
        if (!visit(&document->figureView)) return false;
    return true;
}

void TMGeoApplication::bringToFront(TMFigureView* view) {
    if (NPP instance = instance_of(view); instance && host.show) host.show(instance);
}

void TMGeoApplication::closeWindow(TMFigureView* view) {
    if (NPP instance = instance_of(view); instance && host.close) host.close(instance);
}

void TMGeoApplication::quit() {
    if (host.quit) host.quit();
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

std::intptr_t TMGeoApplication::sendMessage(unsigned message, std::intptr_t, std::intptr_t) {
    if (message == WM_CLOSE) quit();
    return 0;
}

}  // namespace tirva
