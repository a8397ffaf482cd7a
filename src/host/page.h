// The browser's part: loads the plug-in and gives it pages, each with one figure.
#pragma once
#include "platform/host_interface.h"

#include <QString>
#include <QWidget>

// The loaded plug-in; empty until loadPlugin().
struct Library {
    const TirvaPlugin* plugin = nullptr;
    NPPluginFuncs functions{};
};
inline Library library;

// Loads the plug-in that lies beside this program. Answers why it could not, or an empty text.
// A plug-in that is told of another browser shows a message instead of figures.
QString loadPlugin(const TirvaHost& host, bool other_browser = false);

// A page with an area for one figure. A web page may stand here one day.
class Page : public QWidget {
public:
    explicit Page(QWidget* parent = nullptr);
    ~Page() override;

    // Streams the file to a new figure; an empty path makes an empty one. The page must be shown
    // already. Answers why the file could not be read, or an empty text.
    QString open(const QString& path);
    NPP instance() { return &npp; }
    QWidget* area() { return child; }

protected:
    void resizeEvent(QResizeEvent*) override;
    void moveEvent(QMoveEvent*) override { setWindow(); }

private:
    void setWindow();

    QWidget* child;  // what the plug-in looks for in the window
    NPP_t npp{};
    NP_CGContext context{};
    NPWindow window_record{};
};
