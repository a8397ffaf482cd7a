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

// Loads the plug-in that lies beside this program, or was installed with it. Answers why it could
// not, or an empty text. A plug-in that is told of another browser shows a message instead of
// figures.
QString loadPlugin(const TirvaHost& host, bool other_browser = false);

inline constexpr char FIGURE_TYPE[] = "application/x-tirva-figure";

QString hostText(int which);  // HOST_, in the user's language
void showWarning(QWidget* over, const QString& text);

// The area of one figure: a whole tab, or an element of a web page.
class Page : public QWidget {
public:
    explicit Page(QWidget* parent = nullptr);
    ~Page() override;

    // Streams a file to a new figure. Its address is its path, or where this copy came from; an
    // empty one makes an empty figure. The page must be shown already. Answers why the file could
    // not be read, or an empty text.
    QString open(const QString& address, const QString& file);
    void place(const QRect& frame);  // also when only more or less of it is seen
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
