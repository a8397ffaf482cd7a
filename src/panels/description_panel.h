// The table beside a figure that lists its objects.
#pragma once
#include "editing/description.h"

#include <QTimer>
#include <QWidget>

#include <functional>

class QTableView;

namespace tirva {

class DescriptionPanel : public QWidget {
public:
    // Runs a function with the figure in front, and keeps its page alive meanwhile.
    using Runner = std::function<void(const std::function<void()>&)>;
    DescriptionPanel(TMFigureView& view, Runner in_front);

    void figureChanged();   // the lines follow before the next paint; hidden, when they are shown
    void step(int count);   // selects the object so many lines further down
    bool isBehind() const;  // the figure changed, and nobody told; for tests

protected:
    void showEvent(QShowEvent*) override;

private:
    class Lines;
    class Table;

    void refresh();
    void applyFont();
    void chooseLine(int row);
    void openMenu(QPoint on_screen);
    void askPasswords();

    TMFigureView& view;
    Runner in_front;
    description_options options;
    Lines* lines;
    QTableView* table;
    QTimer due;
};

}  // namespace tirva
