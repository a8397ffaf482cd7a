#include "panels/bar.h"

#include "base/palette.h"
#include "base/strings.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "panels/dialog.h"
#include "panels/honeycomb.h"
#include "panels/icons.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "qt/qt_system.h"
#include "qt/text.h"
#include "toolbox/color_chooser.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"
#include "toolbox/profile.h"
#include "toolbox/state.h"

#include <QAbstractButton>
#include <QApplication>
#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include <algorithm>

namespace tirva {

namespace {

constexpr int MARGIN = 3, FRAME = 2, STEP = 8;  // round the buttons, round an icon, between icons
constexpr int HOLD = 200;                       // ms until a pressed button opens its list
constexpr int CORNER = 9;                       // the mark of a list, in pixels

std::vector<list_cell> cells_of(const menu& m) {
    std::vector<list_cell> cells;
    if (has_colors(m)) {
        cells = honeycomb_cells({});
        cells.push_back({.text = QString::fromStdString(other_color_str)});
    }
    for (std::size_t i = 1; i < m.items.size(); ++i) {
        const menu_item& item = m.items[i];
        cells.push_back({.text = QString::fromStdString(tool_name(item)),
                         .icon = &icon_of(item),
                         .separator = item.separator});
    }
    return cells;
}

// As the preferences say. The usual size stands for that of the system's own font.
QFont font_of_lists(const QFont& own) {
    const car_info &wanted = defaults.menu_font, usual = tirva2_profile().menu_font;
    QFont font = qt_font(wanted);
    if (wanted.font) return font;
    if (!wanted.face && wanted.size == usual.size) return own;
    font.setFamily(own.family());
    font.setPixelSize(std::max(1, QFontInfo(own).pixelSize() * wanted.size / usual.size));
    return font;
}

// For the keyboard and for those who have the screen read to them. The bar does all the rest.
struct Button : QAbstractButton {
    explicit Button(Bar* bar) : QAbstractButton(bar) {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setFocusPolicy(Qt::ClickFocus);  // one stop for the whole bar, not one for each button
        show();
    }
    void paintEvent(QPaintEvent*) override {}
    void keyPressEvent(QKeyEvent* event) override { event->ignore(); }
    void keyReleaseEvent(QKeyEvent* event) override { event->ignore(); }
    void focusInEvent(QFocusEvent*) override { static_cast<Bar*>(parentWidget())->tellFocus(); }
    void focusOutEvent(QFocusEvent*) override { static_cast<Bar*>(parentWidget())->tellFocus(); }
};

}  // namespace

Bar::Bar(QWidget* page, Kind k, Choice choice)
    : QWidget(page), kind(k), send(std::move(choice)), in_hand(tool.last_choice) {
    setMouseTracking(true);
    setCursor(Qt::ArrowCursor);
    hold.setSingleShot(true);
    connect(&hold, &QTimer::timeout, this, [this] { open(pressed); });
    arrange();
}

Bar::~Bar() {
    if (dragging) QApplication::restoreOverrideCursor();
    delete list;
}

const std::vector<std::unique_ptr<menu>>& Bar::menus() const {
    return kind == TOOLS ? bars.tools_menus : bars.settings_menus;
}

bool Bar::arranging() const {
    return kind == TOOLS && bars.special_menu_config;
}

const menu& Bar::menuOf(int button) const {
    return std::size_t(button) < menus().size() ? *menus()[std::size_t(button)] : *bars.trash_menu;
}

void Bar::menusChanged() {
    letGo();
    if (list) list->close();
    hold.stop();
    pressed = pointed = -1;
    arrange();
}

void Bar::showTool(std::uint32_t place) {
    if (place >> 16 < PEN_MENU) in_hand = place;
    nameButtons();
    update();
}

// Places.

// Where large icons find no room, as in a small page, the bar has small ones, in as many rows as
// they need.
void Bar::arrange() {
    const std::size_t wanted = menus().size() + arranging();
    for (; buttons.size() > wanted; buttons.pop_back()) {
        if (buttons.back()->hasFocus()) buttons.front()->setFocus();
        buttons.back()->hide();
        buttons.back()->deleteLater();
    }
    while (buttons.size() < wanted) {
        auto* added = new Button(this);
        connect(added, &Button::clicked, this, [this, i = int(buttons.size())] { take(i); });
        buttons.push_back(added);
    }
    int rows = placeButtons(bars.toolIconSize);
    if (rows > 1) rows = placeButtons(16);
    const int thickness = rows * (icon_size + STEP) + 2 * MARGIN;
    kind == TOOLS ? setFixedHeight(thickness) : setFixedWidth(thickness);
    nameButtons();
    update();
}

// The trash stands at the end of the first row, with free space before it.
int Bar::placeButtons(int size) {
    icon_size = size;
    const int side = size + STEP, length = kind == TOOLS ? width() : height();
    const int room = length - (arranging() ? 2 * side + MARGIN : 0);
    QPoint at(MARGIN, MARGIN);  // along the bar and across it
    for (std::size_t i = 0; i < menus().size(); ++i) {
        at.rx() += 5 * menus()[i]->gap;
        if (i && at.x() + side > room) at = {MARGIN, at.y() + side};
        buttons[i]->setGeometry({kind == TOOLS ? at : at.transposed(), QSize(side, side)});
        at.rx() += side;
    }
    if (buttons.size() > menus().size())
        buttons.back()->setGeometry(length - MARGIN - side, MARGIN, side, side);
    return at.y() / side + 1;
}

// The focus comes to the tool in hand.
void Bar::nameButtons() {
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        const menu& m = menuOf(int(i));
        buttons[i]->setProperty("tag", m.id);
        buttons[i]->setAccessibleName(name(m));
        if (!i || std::uint32_t(m.id) == in_hand >> 16) setFocusProxy(buttons[i]);
    }
}

int Bar::buttonAt(QPoint where) const {
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i]->geometry().contains(where)) return int(i);
    return -1;
}

QPoint Bar::button(int id) const {
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (menuOf(int(i)).id == id) return buttons[i]->geometry().center();
    return {};
}

// Mouse.

void Bar::mousePressEvent(QMouseEvent* event) {
    letGo();
    const QPoint where = event->position().toPoint();
    if (event->button() == Qt::RightButton)
        return chooseIconSize(event->globalPosition().toPoint());
    if (event->button() != Qt::LeftButton) return;
    const int button = buttonAt(where);
    if (button < 0) return send(POINTER_TOOL, 0);
    const menu& m = menuOf(button);
    pressed = button;
    const QPoint corner = buttons[std::size_t(button)]->geometry().bottomRight() - where;
    if (opensAtOnce(m) || std::max(corner.x(), corner.y()) < CORNER + FRAME) return open(button);
    hold.start(HOLD);
    update();
}

void Bar::mouseMoveEvent(QMouseEvent* event) {
    if (std::exchange(pointed, buttonAt(event->position().toPoint())) != pointed) update();
}

void Bar::leaveEvent(QEvent*) {
    pointed = -1;
    update();
}

void Bar::mouseReleaseEvent(QMouseEvent* event) {
    if (!hold.isActive()) return;
    hold.stop();
    const int button = std::exchange(pressed, -1);
    update();
    if (buttonAt(event->position().toPoint()) == button) take(button);
}

bool Bar::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QWidget::event(event);
    auto* help = static_cast<QHelpEvent*>(event);
    const int button = buttonAt(help->pos());
    if (button < 0) {
        QToolTip::hideText();
    } else {
        const QString text = name(menuOf(button)).toHtmlEscaped();
        QToolTip::showText(help->globalPos(), "<span>" + text + "</span>", this,
                           buttons[std::size_t(button)]->geometry());
    }
    return true;
}

QString Bar::name(const menu& m) const {
    if (m.id == TRASH_MENU) return QString::fromStdString(trash_str);
    return QString::fromStdString(kind == TOOLS ? tool_name(m.items[0]) : settings_name(m));
}

// Keys.

int Bar::focused() const {
    const auto found = std::find(buttons.begin(), buttons.end(), focusWidget());
    return found == buttons.end() ? -1 : int(found - buttons.begin());
}

void Bar::keyPressEvent(QKeyEvent* event) {
    const int button = focused(), key = event->key();
    if (button < 0) return event->ignore();
    if (carried && carryByKey(key)) return;
    const bool level = kind == TOOLS;
    if (key == (level ? Qt::Key_Right : Qt::Key_Down)) {
        step(button, 1);
    } else if (key == (level ? Qt::Key_Left : Qt::Key_Up)) {
        step(button, -1);
    } else if (key == Qt::Key_Home) {
        step(-1, 1);
    } else if (key == Qt::Key_End) {
        step(int(buttons.size()), -1);
    } else if (key == (level ? Qt::Key_Down : Qt::Key_Right)) {
        openForKeys();
    } else if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space) {
        opensAtOnce(menuOf(button)) ? openForKeys() : take(button);
    } else if (key == Qt::Key_Escape) {
        if (QWidget* figure = front_widget()) figure->setFocus();
    } else {
        event->ignore();
    }
}

void Bar::openForKeys() {
    open(focused());
    if (list) list->pointAtCurrent();
}

// The help line speaks of the tool that Return would take.
void Bar::tellFocus() {
    update();
    if (kind == SETTINGS || carried) return;
    const int button = focused();
    const menu* m =
        button >= 0 && buttons[std::size_t(button)]->hasFocus() ? &menuOf(button) : nullptr;
    if (m && m->id == TRASH_MENU) return app->displayHelp(trash_str);
    if (m) return show_tool_help(m->items[std::size_t(shown_item(*m))]);
    tellToolInHand();
}

void Bar::tellToolInHand() const {
    if (kind == SETTINGS || carried) return;
    if (arranging()) return app->displayHelp(arrange_tools_help);
    if (const menu_item* tool = find_tool(in_hand)) show_tool_help(*tool);
}

// From the last button to the first, and back.
void Bar::step(int button, int by) {
    const int count = int(buttons.size());
    buttons[std::size_t((button + by + count) % count)]->setFocus();
}

// Lists.

// The button says what is in force rather than what a click would do.
bool Bar::opensAtOnce(const menu& m) const {
    return arranging() || in_force(m) || (kind == SETTINGS && m.id != TEXT_SIZE_MENU);
}

void Bar::open(int button) {
    if (list) list->close();
    hold.stop();
    const menu& m = menuOf(button);
    if (m.id == TRASH_MENU && m.items.size() == 1) return;
    pressed = button;
    const QRect place = buttons[std::size_t(button)]->geometry();
    const auto shape = has_colors(m)   ? ListPanel::HONEYCOMB
                       : kind == TOOLS ? ListPanel::COLUMN
                                       : ListPanel::ROW;
    list = new ListPanel(parentWidget(), shape, cells_of(m),
                         has_colors(m) ? honeycomb_cell(m.color) : shown_item(m) - 1);
    list->setFont(font_of_lists(list->font()));
    list->hovered = [this, id = m.id](int cell) { showPointed(id, cell); };
    list->outside = [this, button](QPoint global, bool click) { follow(button, global, click); };
    list->beyond = [this, button](QPoint direction) {
        const int by = kind == TOOLS ? direction.x() : direction.y();
        if (!by) return;
        step(button, by);
        openForKeys();
    };
    list->done = [this, id = m.id](int cell) { listClosed(id, cell); };
    if (arranging())
        list->grabbed = [this, id = m.id](int cell, bool by_mouse) {
            pickUp(std::uint32_t(id << 16 | (cell + 1)), by_mouse);
        };
    list->opener = QRect(mapTo(window(), place.topLeft()), place.size());
    list->open(mapToParent(kind == TOOLS ? place.bottomLeft() + QPoint(0, MARGIN)
                                         : place.topRight() + QPoint(MARGIN, 0)),
               icon_size);
    if (Dialog* dialog = Dialog::staying(); dialog && list)
        dialog->uncover({list->mapToGlobal(QPoint()), list->size()});
    update();
}

void Bar::showPointed(int id, int cell) {
    update();
    if (kind == SETTINGS) return;
    if (cell < 0 && arranging()) return tellToolInHand();
    const menu_item* tool = find_tool(cell < 0 ? in_hand : std::uint32_t(id << 16 | (cell + 1)));
    if (!tool) return;
    show_tool_help(*tool);
    buttons[std::size_t(pressed)]->setAccessibleName(QString::fromStdString(tool_name(*tool)));
}

// The pointer left the list of a button: lists open as it goes along the bar.
void Bar::follow(int button, QPoint global, bool click) {
    const int other = buttonAt(mapFromGlobal(global));
    if (other < 0 || (click && other == button)) return;
    if (click && kind == TOOLS && !arranging())
        take(other);
    else if (click ? arranging() : other != pressed)
        open(other);
}

void Bar::listClosed(int id, int cell) {
    list = nullptr;
    pressed = -1;
    nameButtons();
    update();
    tellToolInHand();
    const menu* m = cell < 0 ? nullptr : find_menu_index(id);
    if (!m) return;
    if (!has_colors(*m)) return choose(*m, cell + 1, 0);
    TMCOLOR color = cell < NB_COLOR_MAX ? INDHEXCOLORTOTMCOLOR(cell) : m->color;
    if (cell < NB_COLOR_MAX || DoHexagonalPaletteDialog(color)) choose(*m, 1, color);
}

void Bar::take(int button) {
    const menu& m = menuOf(button);
    choose(m, shown_item(m), m.color);
}

void Bar::choose(const menu& m, int item, TMCOLOR color) {
    if (bars.special_menu_config) return;
    const auto place = std::uint32_t(m.id) << 16 | std::uint32_t(item);
    if (kind == SETTINGS && !has_colors(m)) select_menu(place);
    send(place, color);
}

void Bar::chooseIconSize(QPoint global) {
    send(POINTER_TOOL, 0);
    const QWidget* view = front_widget();
    if (!view) return;
    const QPoint where = view->mapFromGlobal(global);
    const std::vector<popup_item> sizes{
        {.id = 16, .text = iconesmallsizestr, .checked = bars.toolIconSize == 16},
        {.id = 32, .text = iconebigsizestr, .checked = bars.toolIconSize == 32}};
    const int size = my_trackpopupmenu(sizes, {where.x(), where.y()});
    if (!size || size == bars.toolIconSize) return;
    bars.toolIconSize = size;
    app->toolsChanged();
}

// Pictures.

bool Bar::in_force(const menu& m) const {
    return kind == TOOLS ? !arranging() && in_hand >> 16 == std::uint32_t(m.id)
                         : bars.graph_palette_visible[std::size_t(m.id - PEN_MENU)];
}

void Bar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QColor ground = palette().color(QPalette::Window), ink = palette().color(QPalette::Text);
    painter.fillRect(rect(), ground);
    painter.setPen(mix(ground, ink, 0.2));
    if (kind == TOOLS)
        painter.drawLine(rect().bottomLeft(), rect().bottomRight());
    else
        painter.drawLine(rect().topRight(), rect().bottomRight());
    for (std::size_t i = 0; i < buttons.size(); ++i) paintButton(painter, int(i));
}

void Bar::paintButton(QPainter& painter, int button) const {
    const menu& m = menuOf(button);
    const QRect place = buttons[std::size_t(button)]->geometry().adjusted(1, 1, -1, -1);
    const bool chosen = button == pressed || (in_force(m) && (pressed < 0 || kind == SETTINGS));
    const QColor ground = palette().color(QPalette::Window), ink = palette().color(QPalette::Text);
    painter.setRenderHint(QPainter::Antialiasing);
    if (chosen || button == pointed) paint_button_ground(painter, place, *this, chosen);

    // While its list is open the button shows the tool under the pointer.
    const int seen = list && button == pressed && !has_colors(m) ? list->pointed() + 1 : 0;
    const bool carries = carried && !dragging && buttons[std::size_t(button)]->hasFocus();
    const tool_icon& icon = carries ? icon_of(*find_tool(carried))
                            : seen  ? icon_of(m.items[std::size_t(seen)])
                                    : button_icon(m);
    const QPoint corner = place.topLeft() + QPoint(STEP / 2 - 1, STEP / 2 - 1);
    painter.drawImage(corner, icon_image(icon, icon_size, *this,
                                         has_colors(m) ? std::optional(m.color) : std::nullopt));

    // A list is there: it opens downwards or to the right.
    const int t = icon_size > 16 ? 3 : 2;
    const QPoint tip = place.bottomRight() - QPoint(t, t) / 2;
    painter.setPen(Qt::NoPen);
    painter.setBrush(mix(ground, ink, 0.65));
    painter.drawPolygon(
        kind == TOOLS
            ? QPolygon({tip + QPoint(-2 * t, -t), tip + QPoint(0, -t), tip - QPoint(t, 0)})
            : QPolygon({tip + QPoint(-t, -2 * t), tip + QPoint(-t, 0), tip - QPoint(0, t)}));
    if (!buttons[std::size_t(button)]->hasFocus()) return;
    painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(place.adjusted(1, 1, -1, -1), 3, 3);
}

}  // namespace tirva
