#include "panels/calculator_panel.h"

#include "base/strings.h"
#include "base/utf8.h"
#include "measures/entry_rules.h"
#include "measures/state.h"
#include "platform/codes.h"
#include "platform/messages.h"
#include "qt/titles.h"
#include "tools/calculator.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QTimer>
#include <QToolButton>

namespace tirva {
namespace {

QPoint last_distance(24, 48);

struct key_place {
    int tag;
    const std::string* title;
    int columns = 1;
};
// clang-format off
const std::vector<key_place> key_rows[] = {
    {{CALC_INVERSE, &inv_str}, {CALC_SIN, &sin_str}, {CALC_COS, &cos_str}, {CALC_TAN, &tan_str},
     {CALC_OPEN, &openpar_str}, {CALC_CLOSE, &closepar_str}, {CALC_CLEAR, &clear_str}},
    {{CALC_PI, &pi_str}, {CALC_LN, &ln_str}, {CALC_LOG, &log_str}, {CALC_ABS, &abs_str},
     {CALC_TIMES, &per_str}, {CALC_OVER, &divide_str}, {CALC_QUIT, &off_str}},
    {{CALC_ROOT, &sqrt_str, 2}, {CALC_SQUARE, &power_str, 2},
     {CALC_PLUS, &plus_str}, {CALC_MINUS, &minus_str}, {CALC_EVALUATE, &egal_str}},
};
// clang-format on

QLineEdit* field(int tag, const std::string& name) {
    auto* line = new QLineEdit;
    line->setProperty("tag", tag);
    line->setAccessibleName(QString::fromStdString(name));
    line->setTextMargins(2, 2, 2, 2);
    return line;
}

// Results are bold. Messages are longer, and fit whatever the language and the size of letters.
QFont fitting(const QString& text, QFont font, bool is_result, int width) {
    constexpr int MARGINS = 10, NARROWEST = 50;
    font.setBold(is_result);
    for (int stretch = 100;
         stretch > NARROWEST && QFontMetrics(font).horizontalAdvance(text) > width - MARGINS;)
        font.setStretch(--stretch);
    return font;
}

}  // namespace

CalculatorPanel::CalculatorPanel(QWidget* over, QWidget* figure_view, bracket in)
    : FloatingPanel(over, last_distance),
      view(figure_view),
      in_figure(std::move(in)),
      formula(field(CALC_FORMULA, formulastr)),
      result(field(CALC_RESULT, Resultstr)) {
    setProperty("panel", true);
    auto* caption = new QLabel;
    set_title(caption, calculator_caption);
    caption->setStyleSheet("font-weight: bold");
    formula->setMaxLength(LONGEST_FORMULA);
    result->setReadOnly(true);
    result->setFocusPolicy(Qt::NoFocus);
    result->setContextMenuPolicy(Qt::NoContextMenu);
    result->setAlignment(Qt::AlignRight);
    result->setStyleSheet(
        "QLineEdit { background: palette(midlight); border: none; border-radius: 3px }");

    auto* grid = new QGridLayout(this);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setContentsMargins(9, 7, 9, 9);
    grid->setSpacing(3);
    int row = 0;
    for (QWidget* line : std::initializer_list<QWidget*>{caption, formula, result})
        grid->addWidget(line, row++, 0, 1, -1);
    for (const auto& keys : key_rows) {
        int column = 0;
        for (const key_place& k : keys) {
            grid->addWidget(key(k.tag, *k.title), row, column, 1, k.columns);
            column += k.columns;
        }
        ++row;
    }

    formula->installEventFilter(this);
    result->installEventFilter(this);
    connect(formula, &QLineEdit::textEdited, this, [this] { report(CALC_FORMULA_CHANGED); });
    connect(result, &QLineEdit::textChanged, this, [this](const QString& text) {
        result->setFont(fitting(text, font(), calc.formule_valide, result->width()));
        result->setToolTip(calc.formule_valide ? QString::fromStdString(result_helpstr) : text);
        result->setCursor(calc.formule_valide ? Qt::OpenHandCursor : Qt::ArrowCursor);
    });
    CalculateProc(items, WM_INITDIALOG, 0);
    grid->activate();
    place();
    show();
}

// Its page goes. The kernel may have been told before.
CalculatorPanel::~CalculatorPanel() {
    if (calc.items == &items) forget_calculator();
}

QWidget* CalculatorPanel::key(int tag, const std::string& title) {
    auto* button = new QToolButton;
    button->setProperty("tag", tag);
    set_title(button, title);
    button->setFocusPolicy(Qt::NoFocus);  // the formula keeps its caret
    button->setCheckable(tag == CALC_INVERSE);
    button->setMinimumSize(40, 28);
    button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    connect(button, &QAbstractButton::clicked, this, [=, this] { report(tag); });
    return button;
}

void CalculatorPanel::report(std::intptr_t command) {
    in_figure([&] { CalculateProc(items, WM_COMMAND, command); });
}

std::intptr_t CalculatorPanel::sendMessage(unsigned message, std::intptr_t wparam,
                                           std::intptr_t lparam) {
    if (message == WM_CHAR) {
        takeKey(std::uint32_t(wparam));
    } else if (message == EM_REPLACESEL) {
        formula->setFocus();
        const QString text = formula->text();
        const int begin = formula->hasSelectedText() ? formula->selectionStart()
                                                     : formula->cursorPosition(),
                  end = begin + int(formula->selectedText().size());
        formula->insert(QString::fromStdString(set_apart(text.left(begin).toStdString(),
                                                         reinterpret_cast<const char*>(lparam),
                                                         text.mid(end).toStdString())));
    } else if (message == WM_ACTIVATE && wparam) {  // the bar hands the keyboard to the view first
        QTimer::singleShot(0, this, [this] {
            if (calc.calculate_is_active && isVisible()) formula->setFocus();
        });
    } else if (message == WM_ACTIVATE || message == WM_CLOSE) {
        if (window()->focusWidget() == formula) view->setFocus();
        if (message == WM_CLOSE) hide(), deleteLater();  // one of its keys may be asking for it
    }
    return 0;
}

// A key that came to the figure. The next ones come to the formula.
void CalculatorPanel::takeKey(std::uint32_t key) {
    formula->setFocus();
    if (key == KEY_RETURN || key == '=')
        report(CALC_EVALUATE);
    else if (key == KEY_BACKSPACE)
        formula->backspace();
    else if (key == KEY_LEFT || key == KEY_RIGHT)
        formula->cursorForward(false, key == KEY_LEFT ? -1 : 1);
    else if (char32_t c = key; c >= ' ' && (c < KEY_LEFT || c > KEY_LAST))
        formula->insert(QString::fromUcs4(&c, 1));
}

void CalculatorPanel::mousePressEvent(QMouseEvent* event) {
    report(CALC_FORMULA);
    FloatingPanel::mousePressEvent(event);
}

bool CalculatorPanel::eventFilter(QObject* watched, QEvent* event) {
    if (watched == formula) return formulaEvent(event);
    if (watched == result) return resultEvent(event);
    return FloatingPanel::eventFilter(watched, event);
}

// Escape and the commands that a field has no use for are the figure's.
bool CalculatorPanel::formulaEvent(QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress) report(CALC_FORMULA);
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride)
        return false;
    auto* pressed = static_cast<QKeyEvent*>(event);
    const int key = pressed->key();
    const bool command = pressed->modifiers() & (Qt::ControlModifier | Qt::AltModifier) &&
                         key < Qt::Key_Escape && key != Qt::Key_A && key != Qt::Key_C &&
                         key != Qt::Key_V && key != Qt::Key_X;
    if (event->type() == QEvent::ShortcutOverride) return command;
    if (command || key == Qt::Key_Escape || key == Qt::Key_F1)
        QApplication::sendEvent(view, event);
    else if (key == Qt::Key_Return || key == Qt::Key_Enter || pressed->text() == "=")
        report(CALC_EVALUATE);
    else
        return false;
    return true;
}

// The pressed result keeps the mouse: the view hears of its moves, and a release there is a click.
bool CalculatorPanel::resultEvent(QEvent* event) {
    const QEvent::Type type = event->type();
    const bool press = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (!press && type != QEvent::MouseMove && type != QEvent::MouseButtonRelease) return false;
    const auto* mouse_event = static_cast<QMouseEvent*>(event);
    if (press && mouse_event->button() == Qt::LeftButton) {
        report(CALC_FORMULA);
        in_figure([this] { carries_result = ResultWndProc(WM_LBUTTONDOWN); });
    }
    if (press || !carries_result) return true;
    const QPointF global = mouse_event->globalPosition(), where = view->mapFromGlobal(global);
    const auto pass_on = [&](QEvent::Type what, Qt::MouseButton button, Qt::MouseButtons held) {
        QMouseEvent passed(what, where, global, button, held, Qt::NoModifier);
        QApplication::sendEvent(view, &passed);
    };
    pass_on(QEvent::MouseMove, Qt::NoButton, Qt::NoButton);
    if (type == QEvent::MouseMove) return true;
    carries_result = false;
    if (view->rect().contains(where.toPoint()) &&
        !rect().contains(mapFromGlobal(global).toPoint())) {
        pass_on(QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton);
        pass_on(QEvent::MouseButtonRelease, Qt::LeftButton, Qt::NoButton);
    }
    return true;
}

}  // namespace tirva
