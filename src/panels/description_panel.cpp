#include "panels/description_panel.h"

#include "base/strings.h"
#include "commands/description_commands.h"
#include "commands/dispatcher.h"
#include "figure/store.h"
#include "panels/icons.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "qt/qt_system.h"
#include "qt/titles.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QTableView>

namespace tirva {

namespace {

constexpr int WIDTH = 270, NAME_WIDTH = 70;
constexpr int SHOWN_LETTERS = 400;  // of a cell; more would only take time to cut off

}  // namespace

// Words are made for the lines that are seen, when they are painted.
class DescriptionPanel::Lines : public QAbstractTableModel {
public:
    explicit Lines(DescriptionPanel* owner) : QAbstractTableModel(owner), panel(*owner) {}

    // Rows come and go at the end, so that the table stays where it was scrolled to.
    void show(figure_description fresh) {
        const int before = rowCount({}), after = int(fresh.lines.size());
        if (after > before) beginInsertRows({}, before, after - 1);
        if (after < before) beginRemoveRows({}, after, before - 1);
        shown = std::move(fresh);
        if (after > before) endInsertRows();
        if (after < before) endRemoveRows();
        if (after) Q_EMIT dataChanged(index(0, 0), index(after - 1, 1));
        Q_EMIT headerDataChanged(Qt::Horizontal, 0, 1);
    }
    const description_line& at(int row) const { return shown.lines[std::size_t(row)]; }
    const figure_description& description() const { return shown; }

    int rowCount(const QModelIndex&) const override { return int(shown.lines.size()); }
    int columnCount(const QModelIndex&) const override { return 2; }
    QVariant headerData(int column, Qt::Orientation, int role) const override {
        if (role != Qt::DisplayRole) return {};
        return QString::fromStdString(column ? type_column_str : object_column_str);
    }
    QVariant data(const QModelIndex& cell, int role) const override {
        if (role == Qt::ForegroundRole) return QColor(at(cell.row()).color);
        if (role == Qt::DisplayRole) return words(cell);
        if (role != Qt::ToolTipRole) return {};
        const QString all = words(cell);  // what the column cuts off
        const int room = panel.table->columnWidth(cell.column()) - 8;
        if (panel.table->fontMetrics().horizontalAdvance(all) <= room) return {};
        return "<p>" + all.toHtmlEscaped();
    }

private:
    QString words(const QModelIndex& cell) const {
        const current_figure_guard current(panel.view.info());
        const object* obj = ind2ptr(at(cell.row()).index);
        if (!obj) return {};
        const auto [name, type] = prepare_textual_object(obj, panel.options);
        return QString::fromStdString(cell.column() ? type : name).left(SHOWN_LETTERS);
    }

    DescriptionPanel& panel;
    figure_description shown;
};

// It selects no line by itself: the user's choice goes to the figure, whose selection it shows.
class DescriptionPanel::Table : public QTableView {
public:
    explicit Table(DescriptionPanel* owner) : panel(*owner) {
        setSelectionMode(SingleSelection);
        setSelectionBehavior(SelectRows);
        setEditTriggers(NoEditTriggers);
        setTabKeyNavigation(false);
        setFocusPolicy(Qt::TabFocus);  // a click leaves the keyboard with the figure
        setShowGrid(false);
        setWordWrap(false);
        setFrameShape(NoFrame);
        setHorizontalScrollMode(ScrollPerPixel);
        verticalHeader()->hide();
        verticalHeader()->setMinimumSectionSize(1);
        horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
        horizontalHeader()->setSectionsClickable(false);
        horizontalHeader()->setHighlightSections(false);
        horizontalHeader()->setStretchLastSection(true);
        QPalette paper = palette();  // the lines' colours are meant for white
        paper.setColor(QPalette::Base, Qt::white);
        setPalette(paper);
    }

protected:
    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        panel.chooseLine(rowAt(event->pos().y()));
        panel.view.setFocus();
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent*) override {}
    void mouseReleaseEvent(QMouseEvent*) override {}

    void keyPressEvent(QKeyEvent* event) override {
        if (event->key() == Qt::Key_Escape) return panel.view.setFocus();
        const int all = model()->rowCount();
        const int page = std::max(1, viewport()->height() / verticalHeader()->defaultSectionSize());
        const std::pair<int, int> moves[] = {{Qt::Key_Up, -1},        {Qt::Key_Down, 1},
                                             {Qt::Key_PageUp, -page}, {Qt::Key_PageDown, page},
                                             {Qt::Key_Home, -all},    {Qt::Key_End, all}};
        for (auto [key, count] : moves)
            if (event->key() == key) return panel.step(count);
        event->ignore();  // F6 leads on
    }

    void contextMenuEvent(QContextMenuEvent* event) override { panel.openMenu(event->globalPos()); }

private:
    DescriptionPanel& panel;
};

DescriptionPanel::DescriptionPanel(TMFigureView& shown, Runner runner)
    : view(shown), in_front(std::move(runner)), lines(new Lines(this)), table(new Table(this)) {
    setObjectName("Description");
    setMinimumWidth(NAME_WIDTH);
    setMaximumWidth(WIDTH);
    setFocusProxy(table);
    table->setModel(lines);
    table->setColumnWidth(0, NAME_WIDTH);
    applyFont();

    auto* title = new QLabel;
    set_title(title, description_title);
    title->setBuddy(table);
    QFont bold = title->font();
    bold.setBold(true);
    title->setFont(bold);
    auto* closer = new CloseButton(this);
    connect(closer, &QAbstractButton::clicked, this,
            [this] { in_front([] { CommandProc(CMD_DESCRIPTION); }); });

    auto* head = new QHBoxLayout;
    head->setContentsMargins(6, 4, 4, 4);
    head->addWidget(title, 1);
    head->addWidget(closer);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(1, 0, 0, 0);
    all->setSpacing(0);
    all->addLayout(head);
    all->addWidget(table, 1);

    due.setSingleShot(true);
    connect(&due, &QTimer::timeout, this, [this] {
        askPasswords();
        refresh();
    });
}

void DescriptionPanel::figureChanged() {
    if (isVisible() && !due.isActive()) due.start(0);
}

bool DescriptionPanel::isBehind() const {
    const current_figure_guard current(view.info());
    return isVisible() && !due.isActive() && describe_figure(options) != lines->description();
}

void DescriptionPanel::showEvent(QShowEvent*) {
    refresh();
}

void DescriptionPanel::refresh() {
    const current_figure_guard current(view.info());
    figure_description fresh = describe_figure(options);
    const int selected = fresh.selected, before = lines->description().selected;
    if (selected != before) table->selectionModel()->clear();
    lines->show(std::move(fresh));
    if (selected == before || selected < 0) return;
    table->selectRow(selected);
    table->scrollTo(table->currentIndex());
}

void DescriptionPanel::applyFont() {
    QFont letters = options.font.empty() ? font() : QFont(QString::fromStdString(options.font));
    letters.setPointSize(options.size);
    table->setFont(letters);
    table->horizontalHeader()->setFont(font());
    table->verticalHeader()->setDefaultSectionSize(
        qRound((options.size + 4) * logicalDpiY() / 72.));
}

void DescriptionPanel::step(int count) {
    refresh();
    chooseLine(
        std::min(std::max(lines->description().selected + count, 0), lines->rowCount({}) - 1));
}

void DescriptionPanel::chooseLine(int row) {
    if (row < 0) return;
    in_front([line = lines->at(row)] { select_described_object(line); });
    refresh();
}

void DescriptionPanel::openMenu(QPoint on_screen) {
    if (mouse.mouse_is_down) return;
    const QPoint where = dynamic_cast<QWidget&>(view).mapFromGlobal(on_screen);
    const bool has_keyboard = table->hasFocus();
    in_front([&] {
        rightButtonMenuForTextWindow(options, {where.x(), where.y()});
        applyFont();
        refresh();
        if (has_keyboard) table->setFocus();
    });
}

// Of macros that were applied since their steps are listed. The question waits for a quiet moment.
void DescriptionPanel::askPasswords() {
    const bool quiet = !QtSystem::asks() && !mouse.mouse_is_down && !build.drag_en_cours;
    if (options.intermediate_objects && quiet && windows.FrontHwnd == &view)
        in_front([] { ask_macro_passwords(); });
}

}  // namespace tirva
