#include "panels/ambiguity_menu.h"

#include "panels/list_panel.h"

#include <QEventLoop>
#include <QTimer>

namespace tirva {

int ask_which_line(QWidget* page, const std::vector<coloured_line>& lines, QPoint where,
                   const std::function<void(int)>& hover) {
    if (!page || lines.empty()) return -1;
    std::vector<list_cell> cells;
    for (const coloured_line& line : lines)
        cells.push_back({.text = QString::fromStdString(line.text), .color = QColor(line.color)});
    int chosen = -1;
    QEventLoop waiting;
    auto* list = new ListPanel(page, ListPanel::COLUMN, std::move(cells), -1);
    QTimer blink;  // ends before the list does
    QObject::connect(&blink, &QTimer::timeout, [&] { hover(list->pointed()); });
    list->done = [&](int line) {
        chosen = line;
        blink.stop();
        waiting.quit();
    };
    blink.start(20);
    list->open(where, 0);
    waiting.exec();
    return chosen;
}

}  // namespace tirva
