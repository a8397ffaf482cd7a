#include "host/page.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QMessageBox>
#include <QPainter>

#include <dlfcn.h>

namespace {

const char* agent = "Tirva (Firefox)";

int16_t getValue(NPP, int32_t variable, void* value) {
    if (variable != NPNVsupportsCoreGraphicsBool) return NPERR_GENERIC_ERROR;
    *static_cast<uint8_t*>(value) = 1;
    return NPERR_NO_ERROR;
}

NPNetscapeFuncs browser = {
    .size = sizeof browser,
    .version = 11,
    .useragent = [](NPP) { return agent; },
    .getvalue = getValue,
    .setvalue = [](NPP, int32_t, void*) -> int16_t { return NPERR_NO_ERROR; },
};

// The place of the figure. It passes paint events on, which matter in another browser only.
struct ChildView : QWidget {
    ChildView(Page* page, NP_CGContext& c) : QWidget(page), instance(page->instance()), context(c) {
        setObjectName("ChildView");
    }
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        context.context = &painter;
        NPEvent event{UPDATE_EVENT};
        library.functions.event(instance, &event);
        context.context = nullptr;
    }
    NPP instance;
    NP_CGContext& context;
};

}  // namespace

QString loadPlugin(const TirvaHost& host, bool other_browser) {
    if (other_browser) agent = "Tirva";
    const QString folder = QCoreApplication::applicationDirPath();
    QString path = folder + "/libtirva_plugin.so";
    if (!QFileInfo::exists(path)) path = folder + "/../lib/tirva/libtirva_plugin.so";
    void* handle = dlopen(path.toLocal8Bit().constData(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    if (!handle) return QString::fromLocal8Bit(dlerror());
    auto initialize = reinterpret_cast<decltype(&NP_Initialize)>(dlsym(handle, "NP_Initialize"));
    auto entry_points =
        reinterpret_cast<decltype(&NP_GetEntryPoints)>(dlsym(handle, "NP_GetEntryPoints"));
    auto interface =
        reinterpret_cast<decltype(&TirvaHostInterface)>(dlsym(handle, "TirvaHostInterface"));
    if (!initialize || !entry_points || !interface) return path + " is not the figure plug-in.";
    if (initialize(&browser) != NPERR_NO_ERROR ||
        entry_points(&library.functions) != NPERR_NO_ERROR || library.functions.version != 11 ||
        library.functions.size != sizeof library.functions)
        return "The figure plug-in could not start.";
    library.plugin = interface(&host);
    return {};
}

QString hostText(int which) {
    return QString::fromUtf8(library.plugin->text(which));
}

// Names come from pages, and are no markup.
void showWarning(QWidget* over, const QString& text) {
    QMessageBox box(QMessageBox::Warning, "Tirva", text, QMessageBox::Ok, over);
    box.setTextFormat(Qt::PlainText);
    box.exec();
}

Page::Page(QWidget* parent) : QWidget(parent), child(new ChildView(this, context)) {
    setBackgroundRole(QPalette::Window);
    setAutoFillBackground(true);
}

Page::~Page() {
    library.functions.destroy(&npp, nullptr);
}

QString Page::open(const QString& address, const QString& file) {
    if (library.functions.newp(FIGURE_TYPE, &npp, 1, 0, nullptr, nullptr, nullptr) !=
        NPERR_NO_ERROR)
        return "The figure plug-in refuses this page.";
    setWindow();
    const QByteArray url = address.toUtf8();
    NPStream stream{url.constData(), uint32_t(QFileInfo(file).size())};
    uint16_t kind = 0;
    library.functions.newstream(&npp, FIGURE_TYPE, &stream, false, &kind);
    library.functions.asfile(&npp, &stream, file.toUtf8().constData());
    library.functions.destroystream(&npp, &stream, 0);
    setWindow();
    return QString::fromUtf8(library.plugin->failure(&npp));
}

void Page::place(const QRect& frame) {
    setGeometry(frame);
    resizeEvent(nullptr);
}

void Page::resizeEvent(QResizeEvent*) {
    child->setGeometry(rect());
    setWindow();
}

void Page::setWindow() {
    if (!npp.pdata || child->size().isEmpty()) return;
    auto frame = [&](const QWidget* w) { return QRect(w->mapTo(window(), QPoint()), w->size()); };
    const QRect whole = frame(child);
    QRect seen = whole;
    for (const QWidget* around = this; around; around = around->parentWidget())
        seen &= frame(around);
    context.window = window();
    window_record = {&context,
                     whole.x(),
                     whole.y(),
                     uint32_t(whole.width()),
                     uint32_t(whole.height()),
                     {uint16_t(seen.top()), uint16_t(seen.left()), uint16_t(seen.bottom() + 1),
                      uint16_t(seen.right() + 1)},
                     1};
    library.functions.setwindow(&npp, &window_record);
}
