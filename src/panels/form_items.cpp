// The controls that forms are made of, and what each reports.
#include "panels/form.h"

#include "panels/honeycomb.h"
#include "platform/messages.h"
#include "qt/titles.h"
#include "rendering/fonts.h"
#include "toolbox/color_chooser.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QSlider>
#include <QTabWidget>
#include <QToolButton>

namespace tirva {

namespace {

constexpr int PAGE_MARGIN = 12;
constexpr int NOTE_LETTERS = 46;  // in a line at least

template <class Control, class Signal>
Control* reporting(Form& form, Control* control, Signal signal, std::intptr_t how = 0) {
    QObject::connect(control, signal, &form, [=, &form] { form.report(control, how); });
    return control;
}

// A click leaves the keyboard where it is: Return stays OK.
template <class Button>
Button* pushed(Form& form) {
    auto* button = reporting(form, new Button, &QAbstractButton::clicked);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

void make_room(QWidget* control, int letters) {
    control->setMinimumWidth(letters * control->fontMetrics().averageCharWidth());
}

void confirm(Form& form) {
    if (auto* dialog = qobject_cast<QDialog*>(form.window())) dialog->accept();
}

QLabel* plain_label(Form&) {
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    return label;
}

QLabel* wrapped_label(Form& form) {
    QLabel* label = plain_label(form);
    label->setWordWrap(true);
    label->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    make_room(label, NOTE_LETTERS);
    return label;
}

QLineEdit* line_edit(Form& form, int letters) {
    struct Field : QLineEdit {
        QSize sizeHint() const override { return {minimumWidth(), QLineEdit::sizeHint().height()}; }
    };
    QLineEdit* edit = reporting(form, new Field, &QLineEdit::textEdited, TYPED);
    make_room(edit, letters + 2);
    return edit;
}

QComboBox* combo_box(Form& form) {
    auto* list = reporting(form, new QComboBox, &QComboBox::activated);
    list->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    list->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    return list;
}

struct IconButton : QToolButton {
    bool event(QEvent* event) override {
        if (event->type() == QEvent::ToolTip) setToolTip(text());
        return QToolButton::event(event);
    }
};

struct ColorWell : QPushButton, ItemNumber {
    int number() const override { return int(color); }
    void setNumber(int chosen) override {
        color = TMCOLOR(chosen) & 0xFFFFFF;
        setAccessibleDescription(QColor(color).name());
        update();
    }
    QSize sizeHint() const override {
        const int height = QPushButton::sizeHint().height();
        return {2 * height, height};
    }
    void paintEvent(QPaintEvent* event) override {
        QPushButton::paintEvent(event);
        QPainter painter(this);
        painter.setOpacity(isEnabled() ? 1 : 0.35);
        painter.setPen(palette().color(QPalette::Dark));
        painter.setBrush(QColor(color));
        painter.drawRect(rect().adjusted(5, 5, -6, -6));
    }
    TMCOLOR color = 0;
};

struct FontButton : QPushButton, ItemNumber {
    int number() const override { return font; }
    void setNumber(int chosen) override {
        font = static_cast<std::uint32_t>(chosen);
        setText(QString::fromStdString(tmGetFontName(font)).replace("&", "&&"));
    }
    std::uint32_t font = 0;
};

// Qt's chooser without its own palettes and buttons.
struct AnyColor : QColorDialog, ItemNumber {
    explicit AnyColor(int code_tag) {
        setOptions(NoButtons | DontUseNativeDialog);
        setWindowFlags(Qt::Widget);
        layout()->setContentsMargins(0, 0, 0, 0);
        for (QWidget* child : findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
            for (const char* kind : {"QLabel", "QPushButton", "QWellArray", "QDialogButtonBox"})
                if (child->inherits(kind)) child->hide();
        for (auto* edit : findChildren<QLineEdit*>())
            if (!edit->parent()->inherits("QAbstractSpinBox")) edit->setProperty("tag", code_tag);
    }
    int number() const override { return int(currentColor().rgb() & 0xFFFFFF); }
    void setNumber(int color) override { setCurrentColor(QRgb(color)); }
    void keyPressEvent(QKeyEvent* event) override { event->ignore(); }
};

struct TabPage : Form {
    using Form::Form;
    void showEvent(QShowEvent* event) override {
        if (!event->spontaneous()) tell(WM_PAINT, 0);
    }
};

}  // namespace

// Words.

form_item label(const std::string& title, int tag) {
    return {tag, plain_label, &title};
}
form_item label(int tag) {
    return {tag, plain_label};
}
form_item note(const std::string& title, int tag) {
    return {tag, wrapped_label, &title};
}
form_item note(int tag) {
    return {tag, wrapped_label};
}

// Fields.

form_item field(int tag, int letters) {
    return {tag, [=](Form& form) { return line_edit(form, letters); }};
}

form_item secret_field(int tag) {
    return {tag, [](Form& form) {
                QLineEdit* edit = line_edit(form, 20);
                edit->setEchoMode(QLineEdit::Password);
                return edit;
            }};
}

form_item text_area(int tag) {
    struct Area : QPlainTextEdit {
        QSize sizeHint() const override { return minimumSizeHint(); }
        QSize minimumSizeHint() const override { return {0, 4 * fontMetrics().lineSpacing()}; }
    };
    return {tag, [](Form& form) {
                auto* area = reporting(form, new Area, &QPlainTextEdit::textChanged, TYPED);
                area->setTabChangesFocus(true);
                make_room(area, 30);
                return area;
            }};
}

form_item field_with_list(int tag) {
    return {tag, [](Form& form) {
                QComboBox* list = combo_box(form);
                list->setEditable(true);
                list->setInsertPolicy(QComboBox::NoInsert);
                list->setCompleter(nullptr);
                // Else Return, and leaving the field, choose the entry that was typed.
                list->setDuplicatesEnabled(true);
                QObject::disconnect(list->lineEdit(), &QLineEdit::editingFinished, list, nullptr);
                list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
                list->setMinimumContentsLength(18);
                QObject::connect(list->lineEdit(), &QLineEdit::textEdited, &form,
                                 [list, &form] { form.report(list, TYPED); });
                return list;
            }};
}

// Choices.

form_item check(int tag, const std::string& title) {
    return {tag, [](Form& form) { return reporting(form, new QCheckBox, &QCheckBox::clicked); },
            &title};
}

form_item drop_down(int tag) {
    return {tag, combo_box};
}

form_item list(int tag) {
    return {tag, [](Form& form) {
                auto* list = reporting(form, new QListWidget, &QListWidget::itemSelectionChanged);
                QObject::connect(list, &QListWidget::itemDoubleClicked, &form,
                                 [&form] { confirm(form); });
                return list;
            }};
}

form_item slider(int tag, int most) {
    return {tag, [=](Form& form) {
                auto* slider = new QSlider(Qt::Horizontal);
                slider->setRange(0, most);
                return reporting(form, slider, &QSlider::valueChanged);
            }};
}

form_item honeycomb(int tag, bool double_click_is_ok) {
    return {tag, [=](Form& form) {
                auto* colors = new Honeycomb;
                colors->chosen = [colors, &form] { form.report(colors); };
                if (double_click_is_ok) colors->double_clicked = [&form] { confirm(form); };
                return colors;
            }};
}

form_item any_color(int tag, int code_tag) {
    return {tag, [=](Form& form) {
                return reporting(form, new AnyColor(code_tag), &QColorDialog::currentColorChanged);
            }};
}

form_item color_well(int tag) {
    return {tag, [](Form& form) {
                auto* well = new ColorWell;
                well->setFocusPolicy(Qt::TabFocus);
                QObject::connect(well, &QPushButton::clicked, &form, [well, &form] {
                    const QPointer<ColorWell> still_there = well;
                    TMCOLOR color = well->color;
                    if (!DoHexagonalPaletteDialog(color) || !still_there) return;
                    well->setNumber(int(color));
                    form.report(well);
                });
                return well;
            }};
}

form_item font_button(int tag) {
    return {tag, [](Form& form) {
                auto* button = pushed<FontButton>(form);
                button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
                return button;
            }};
}

// Buttons.

form_item button(int tag, const std::string& title) {
    return {tag, pushed<QPushButton>, &title};
}

form_item icon_button(int tag, const std::string& title, bool stays_down) {
    return {tag,
            [=](Form& form) {
                auto* button = pushed<IconButton>(form);
                button->setCheckable(stays_down);
                button->setAutoRaise(stays_down);
                return button;
            },
            &title};
}

// Items that hold others.

form_item group(const std::string& title, form_rows rows, int tag) {
    return {tag,
            [rows = std::move(rows)](Form& form) {
                auto* box = new QGroupBox;
                box->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
                form.arrange(box, rows);
                return box;
            },
            &title};
}

form_item part(int tag, form_rows rows) {
    return {tag, [rows = std::move(rows)](Form& form) {
                auto* holder = new QWidget;
                holder->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
                form.arrange(holder, rows);
                holder->layout()->setContentsMargins(0, 0, 0, 0);
                return holder;
            }};
}

form_item tabs(int tag, std::vector<tab_page> pages) {
    return {tag, [pages = std::move(pages)](Form& form) {
                auto* tabs = new QTabWidget;
                tabs->setUsesScrollButtons(false);
                for (const tab_page& described : pages) {
                    Form* page = form.pages.emplace_back(new TabPage(described.rows));
                    page->setContentsMargins(QMargins() + PAGE_MARGIN);
                    tabs->addTab(page, {});
                    set_title(page, *described.title);
                }
                return reporting(form, tabs, &QTabWidget::currentChanged);
            }};
}

form_item gap() {
    return {};
}

form_item own(int tag, std::function<QWidget*(Form&)> make, const std::string* title) {
    return {tag, [make = std::move(make), title](Form& form) {
                QWidget* widget = make(form);
                if (title) widget->setAccessibleName(QString::fromStdString(*title));
                return widget;
            }};
}

}  // namespace tirva
