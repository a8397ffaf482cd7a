// What a page calls. In a browser that shows no figures a message takes the figure's place.
#include "app/engine.h"
#include "app/view.h"
#include "app/web_document.h"
#include "base/files.h"
#include "base/meanwhile.h"
#include "base/strings.h"
#include "figure/figure.h"
#include "files/comparison.h"
#include "files/picture.h"
#include "files/state.h"
#include "panels/description_panel.h"
#include "platform/graf_port.h"
#include "platform/host_interface.h"
#include "plugin/object_places.h"
#include "plugin/self_check.h"
#include "toolbox/menus.h"

#include <QPainter>
#include <QPointer>

#include <cstring>
#include <memory>
#include <optional>
#include <string>

namespace tirva {

namespace {

const char* const stringC =
    "Tirva Vexa Firefox Plugin:\n"
    "\n"
    "Ce navigateur ne permet pas d'ouvrir les figures Tirva Vexa.\n"
    "Veuillez utilser Firefox\n"
    "\n"
    "This navigator can't open Tirva Vexa files.\n"
    "Please use Firefox.\n";

NPNetscapeFuncs* browser = nullptr;

struct PluginInstanceData {
    NPP instance;
    NPWindow window{};  // as given last
    QPointer<PluginView> view{};
    std::optional<std::string> url{};  // of the figure that has arrived; its place may come later
    std::string file{};
    bool isFirefox = false;
};

PluginInstanceData* data(NPP instance) {
    return instance ? static_cast<PluginInstanceData*>(instance->pdata) : nullptr;
}

QRect frame(const NPWindow& w) {
    return {w.x, w.y, int(w.width), int(w.height)};
}

void drawPlugin(const PluginInstanceData& figure) {
    if (figure.isFirefox || !figure.window.window || !figure.window.window->context) return;
    auto* painter = static_cast<QPainter*>(figure.window.window->context);
    QRect area(0, 0, int(figure.window.width), int(figure.window.height));
    painter->save();
    painter->fillRect(area, QColor::fromRgbF(0.95f, 0.95f, 0.95f));
    painter->setPen(QPen(QColor::fromRgbF(0.5f, 0.5f, 0.5f), 3));
    painter->drawRect(area);
    painter->setPen(Qt::black);
    QFontMetricsF metrics = painter->fontMetrics();
    double baseline = 5;
    for (const QString& line : QString(stringC).split('\n')) {
        baseline += metrics.ascent() + metrics.descent();
        painter->drawText(QPointF(5, baseline), line);
    }
    painter->restore();
}

int16_t NPP_New(const char*, NPP instance, uint16_t, int16_t, char*[], char*[], void*) {
    uint8_t core_graphics = 0;
    if (browser->getvalue(instance, NPNVsupportsCoreGraphicsBool, &core_graphics) !=
            NPERR_NO_ERROR ||
        !core_graphics)
        return NPERR_INCOMPATIBLE_VERSION_ERROR;
    browser->setvalue(instance, NPPVpluginDrawingModel,
                      reinterpret_cast<void*>(std::intptr_t(NPDrawingModelCoreGraphics)));
    const char* agent = browser->useragent(instance);
    instance->pdata = new PluginInstanceData{.instance = instance,
                                             .isFirefox = agent && std::strstr(agent, "Firefox")};
    return NPERR_NO_ERROR;
}

int16_t NPP_Destroy(NPP instance, void**) {
    std::unique_ptr<PluginInstanceData> figure(data(instance));
    if (!figure) return NPERR_NO_ERROR;
    instance->pdata = nullptr;
    if (figure->view) figure->view->webPlugInDestroy();
    return NPERR_NO_ERROR;
}

int16_t NPP_SetWindow(NPP instance, NPWindow* window) {
    PluginInstanceData* figure = data(instance);
    if (!figure || !window) return NPERR_NO_ERROR;
    figure->window = *window;
    if (!figure->isFirefox || !window->window) return NPERR_NO_ERROR;
    if (!figure->view) {
        auto* top = static_cast<QWidget*>(window->window->window);
        figure->view = PluginView::create(top, frame(*window), instance);
        if (figure->view && figure->url) figure->view->setUrl(*figure->url, figure->file);
    } else {
        const NPRect& c = window->clip;
        figure->view->setClip(frame(*window),
                              QRect(QPoint(c.left, c.top), QPoint(c.right - 1, c.bottom - 1)));
    }
    return NPERR_NO_ERROR;
}

int16_t NPP_NewStream(NPP, const char*, NPStream*, uint8_t, uint16_t* stream_type) {
    *stream_type = NP_ASFILEONLY;
    return NPERR_NO_ERROR;
}

void NPP_StreamAsFile(NPP instance, NPStream* stream, const char* file) {
    PluginInstanceData* figure = data(instance);
    if (!figure) return;
    figure->url = stream->url ? stream->url : "";
    figure->file = file ? file : "";
    if (figure->view) figure->view->setUrl(*figure->url, figure->file);
}

int16_t NPP_HandleEvent(NPP instance, void* event) {
    PluginInstanceData* figure = data(instance);
    if (figure && event && static_cast<NPEvent*>(event)->what == UPDATE_EVENT) drawPlugin(*figure);
    return 0;
}

PluginView* view_of(NPP instance) {
    PluginInstanceData* figure = data(instance);
    return figure ? figure->view.data() : nullptr;
}

// Valid until the next call.
const char* answer(const std::string& text) {
    static std::string last;
    last = text;
    return last.c_str();
}

std::string fault_of(PluginView* page) {
    if (!page || !page->figureView()->info()) return {};
    if (page->description && page->description->isBehind()) return "the description is out of date";
    return find_fault(*page->figureView()->info());
}

std::string difference_of(PluginView* was, PluginView* is) {
    if (!was || !is || !was->figureView()->info() || !is->figureView()->info()) return {};
    return first_difference(*was->figureView()->info(), *is->figureView()->info(), true);
}

bool draw(PluginView* page, const char* path) {
    if (!page || !page->figureView()->info()) return false;
    const meanwhile no_traces(page->figureView()->info()->traces, {});  // files have none
    const auto picture = figure_picture(page->figureView());
    return picture && write_file(path, picture->encoded("png"));
}

std::string place_in(PluginView* page, int object) {
    return page && page->figureView()->info() ? place_of_object(*page->figureView(), object) : "";
}

// clang-format off
const TirvaPlugin plugin = {
    .command = [](int id) -> int { return engine().commandeMenu(id); },
    .choose_tool = [](uint32_t tool) { engine().sendCurrentToolAction(tool); },
    .tool_named = [](const char* name) { return place_of_tool(name); },
    .activate = [](NPP n) { if (auto* v = view_of(n)) v->activate(); },
    .open = [](const char* path) { engine().create_new_figure_window(path); },
    .open_tools = [](const char* path) -> int { return engine().openTools(path); },
    .busy = [](NPP n) -> int { auto* v = view_of(n); return v && v->busy(); },
    .pixels = [](NPP n) -> int64_t { auto* v = view_of(n); return v ? v->pixels() : 0; },
    .save = [](NPP n, const char* path) -> int { auto* v = view_of(n); return v && v->save(path); },
    .may_close = [](NPP n) -> int { auto* v = view_of(n); return !v || v->mayClose(); },
    .title = [](NPP n) { auto* v = view_of(n); return answer(v ? v->title() : ""); },
    .path = [](NPP n) { auto* v = view_of(n); return answer(v ? v->path() : ""); },
    .modified = [](NPP n) -> int { auto* v = view_of(n); return v && v->modified(); },
    .failure = [](NPP n) { auto* v = view_of(n); return answer(v ? v->failure() : ""); },
    .text = [](int which) { return answer(host_texts[which]); },
    .answer = [](const char* text) { engine().answer(text); },
    .fault = [](NPP n) { return answer(fault_of(view_of(n))); },
    .difference = [](NPP was, NPP is) { return answer(difference_of(view_of(was), view_of(is))); },
    .draw = [](NPP n, const char* path) -> int { return draw(view_of(n), path); },
    .taken_apart_at_saving = []() -> int { return files.taken_apart_at_saving; },
    .place = [](NPP n, int object) { return answer(place_in(view_of(n), object)); },
    .advance_clock = [](int ms) { engine().advanceClock(ms); },
    .print_to = [](const char* path) { engine().printTo(path); },
};
// clang-format on

}  // namespace

}  // namespace tirva

using namespace tirva;

int16_t NP_Initialize(NPNetscapeFuncs* functions) {
    browser = functions;
    return PluginView::webPlugInInitialize() ? NPERR_NO_ERROR : NPERR_GENERIC_ERROR;
}

int16_t NP_GetEntryPoints(NPPluginFuncs* functions) {
    functions->size = sizeof *functions;
    functions->version = 11;
    functions->newp = NPP_New;
    functions->destroy = NPP_Destroy;
    functions->setwindow = NPP_SetWindow;
    functions->newstream = NPP_NewStream;
    functions->destroystream = [](NPP, NPStream*, int16_t) -> int16_t { return NPERR_NO_ERROR; };
    functions->asfile = NPP_StreamAsFile;
    functions->writeready = [](NPP, NPStream*) -> int32_t { return 0; };
    functions->write = [](NPP, NPStream*, int32_t, int32_t, void*) -> int32_t { return 0; };
    functions->print = [](NPP, void*) {};
    functions->event = NPP_HandleEvent;
    functions->urlnotify = [](NPP, const char*, int16_t, void*) {};
    functions->getvalue = [](NPP, int32_t, void*) -> int16_t { return NPERR_GENERIC_ERROR; };
    functions->setvalue = [](NPP, int32_t, void*) -> int16_t { return NPERR_GENERIC_ERROR; };
    return NPERR_NO_ERROR;
}

// The engine lives until the process ends.
void NP_Shutdown() {}

const TirvaPlugin* TirvaHostInterface(const TirvaHost* host) {
    engine().setHost(*host);
    return &plugin;
}
