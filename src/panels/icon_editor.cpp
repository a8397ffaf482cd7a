#include "panels/icon_editor.h"

#include "base/palette.h"
#include "figure/registry.h"
#include "panels/icons.h"
#include "platform/messages.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QPainter>
#include <QStyledItemDelegate>

namespace tirva {

namespace {

struct IconShown : QWidget, ItemIcon {
    void setIcon(const item_icon& shown) override {
        icon = *shown.icon;
        setFixedSize(shown.size, shown.size);
        update();
    }
    void paintEvent(QPaintEvent*) override {
        QPainter(this).drawImage(0, 0, icon_image(icon, width(), *this));
    }
    tool_icon icon{};
};

class IconEditor : public QWidget, public ItemIcon {
public:
    IconEditor(Form& owner, int size) : form(owner), cells(size), pitch(SIDE / size) {
        setFixedSize(SIDE + 1, SIDE + 1);
        setFocusPolicy(Qt::TabFocus);
        setCursor(Qt::CrossCursor);
        QVariantList middles;
        for (int i = 0; i < cells * cells; ++i) middles << square({i % cells, i / cells}).center();
        setProperty("cells", middles);
    }
    void setIcon(const item_icon& shown) override {
        icon = *shown.icon;
        update();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), QColor(GRISclair).lighter(112));
        const unsigned char* pixel = &icon[cells == 16 ? 0 : 256];
        for (int y = 0; y < cells; ++y)
            for (int x = 0; x < cells; ++x)
                painter.fillRect(square({x, y}), QColor(ExtendedIconColor[*pixel++]));
        painter.setPen(palette().color(hasFocus() ? QPalette::Highlight : QPalette::Dark));
        painter.drawRect(0, 0, SIDE, SIDE);
        painter.setPen(QPen(palette().highlight(), 2));
        if (hasFocus()) painter.drawRect(square(at).adjusted(-1, -1, 1, 1));
    }
    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        at = inside(cell_at(event->pos()));
        report(WM_LBUTTONDOWN, at);
    }
    // A quick hand leaves no gaps.
    void mouseMoveEvent(QMouseEvent* event) override {
        if (!(event->buttons() & Qt::LeftButton)) return;
        const QPoint from = std::exchange(at, cell_at(event->pos())), way = at - from;
        const int steps = std::max(std::abs(way.x()), std::abs(way.y()));
        for (int i = 1; i <= steps; ++i) report(WM_MOUSEMOVE, from + way * i / steps);
    }
    void mouseReleaseEvent(QMouseEvent*) override { at = inside(at); }
    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        const QPoint way((key == Qt::Key_Right) - (key == Qt::Key_Left),
                         (key == Qt::Key_Down) - (key == Qt::Key_Up));
        if (key == Qt::Key_Space) return report(WM_LBUTTONDOWN, at);
        if (way.isNull()) return event->ignore();
        at = inside(at + way);
        if (event->modifiers() & Qt::ShiftModifier) report(WM_MOUSEMOVE, at);
        update();
    }

private:
    static constexpr int SIDE = 192;

    QRect square(QPoint cell) const {
        return {cell * pitch + QPoint(1, 1), QSize(pitch - 1, pitch - 1)};
    }
    QPoint cell_at(QPoint p) const {
        return {p.x() < 0 ? -1 : p.x() / pitch, p.y() < 0 ? -1 : p.y() / pitch};
    }
    QPoint inside(QPoint cell) const {
        return {std::clamp(cell.x(), 0, cells - 1), std::clamp(cell.y(), 0, cells - 1)};
    }
    void report(unsigned message, QPoint cell) {
        if (cell == inside(cell))
            form.tell(message, (cell.y() * cells + cell.x()) << 16 | property("tag").toInt());
    }

    Form& form;
    const int cells, pitch;
    tool_icon icon{};
    QPoint at;  // the cell of the stroke, or of the keys' frame
};

class IconList : public QListWidget {
public:
    IconList(Form& owner, int done, int escaped_item) : form(owner), escaped(escaped_item) {
        setItemDelegate(new Wordless(this));
        hide();  // until the procedure unfolds it
        setViewMode(IconMode);
        setMovement(Static);
        setGridSize({CELL, CELL});
        setFixedSize(9 * CELL + 2 * frameWidth() + 20, 8 * CELL + 4);  // with a scroll bar
        connect(this, &QListWidget::itemSelectionChanged, this, [this] { form.report(this); });
        connect(this, &QListWidget::itemDoubleClicked, this,
                [this, done] { form.tell(WM_COMMAND, done); });
        connect(model(), &QAbstractItemModel::rowsInserted, this, [this](auto, int row) {
            item(row)->setToolTip("<nobr>" + item(row)->text().toHtmlEscaped());
        });
    }

protected:
    void showEvent(QShowEvent*) override { window()->installEventFilter(this); }
    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool escape = event->type() == QEvent::KeyPress && watched == window() &&
                            static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape && isVisible();
        if (escape) form.tell(WM_COMMAND, escaped);
        return escape || QListWidget::eventFilter(watched, event);
    }

private:
    static constexpr int CELL = 24;

    struct Wordless : QStyledItemDelegate {
        using QStyledItemDelegate::QStyledItemDelegate;
        QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
            return {CELL, CELL};
        }
        void paint(QPainter* painter, const QStyleOptionViewItem& option,
                   const QModelIndex& entry) const override {
            if (option.state & QStyle::State_Selected)
                paint_button_ground(*painter, option.rect, *option.widget, true);
            entry.data(Qt::DecorationRole).value<QIcon>().paint(painter, option.rect);
        }
    };

    Form& form;
    const int escaped;
};

}  // namespace

form_item icon_editor(int tag, int size, const std::string& title) {
    return own(
        tag, [=](Form& form) { return new IconEditor(form, size); }, &title);
}

form_item icon_shown(int tag) {
    return own(tag, [](Form&) { return new IconShown; });
}

form_item icon_list(int tag, int done, int escaped, const std::string& title) {
    return own(
        tag, [=](Form& form) { return new IconList(form, done, escaped); }, &title);
}

}  // namespace tirva
