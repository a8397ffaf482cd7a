#include "qt/qt_system.h"

#include "base/strings.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "qt/file_dialog.h"
#include "qt/plain_line.h"
#include "qt/qt_cursors.h"
#include "qt/qt_graf_port.h"
#include "qt/text.h"

#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QImageReader>
#include <QKeyEvent>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QPointer>
#include <QPushButton>
#include <QStandardPaths>
#include <QStyleOptionMenuItem>

#include <QFontDatabase>
#include <algorithm>
#include <chrono>
#include <ctime>

namespace tirva {

namespace {

QString text(const std::string& utf8) {
    return QString::fromUtf8(utf8.data(), qsizetype(utf8.size()));
}

bool same(const weak_target& a, const weak_target& b) {
    return !a.owner_before(b) && !b.owner_before(a);
}

// A menu whose lines can have the colour of the object they name.
struct PopUp : QMenu {
    using QMenu::QMenu;

    void fill(const std::vector<popup_item>& items) {
        for (auto& item : items) {
            if (item.separator) addSeparator();
            if (item.text.empty()) continue;
            auto* action = item.submenu.empty() ? addAction(title(item)) : submenu(item);
            action->setEnabled(item.enabled);
            action->setCheckable(item.checked);
            action->setChecked(item.checked);
            action->setData(item.id);
            if (item.color) action->setProperty("color", QColor(*item.color));
        }
    }

protected:
    void initStyleOption(QStyleOptionMenuItem* option, const QAction* action) const override {
        QMenu::initStyleOption(option, action);
        auto color = action ? action->property("color") : QVariant();
        if (!color.isValid()) return;
        option->palette.setColor(QPalette::Text, color.value<QColor>());
        option->palette.setColor(QPalette::ButtonText, color.value<QColor>());
        option->palette.setColor(QPalette::WindowText, color.value<QColor>());
    }

private:
    // Names of macros may hold what underlines a letter.
    static QString title(const popup_item& item) { return text(item.text).replace("&", "&&"); }
    QAction* submenu(const popup_item& item) {
        auto* menu = new PopUp(title(item), this);
        menu->fill(item.submenu);
        return addMenu(menu);
    }
};

// A window that its parent may delete while it waits for the user.
template <class Window>
struct Waiting {
    template <class... Arguments>
    explicit Waiting(Arguments&&... arguments)
        : window(new Window(std::forward<Arguments>(arguments)...)) {}
    ~Waiting() { delete window; }
    Window* operator->() const { return window; }
    explicit operator bool() const { return window; }
    QPointer<Window> window;
};

int find_item(const std::vector<popup_item>& items, const std::string& answer) {
    for (auto& item : items) {
        if (!item.submenu.empty()) {
            if (int found = find_item(item.submenu, answer)) return found;
        } else if (item.enabled && !item.text.empty() &&
                   (item.text == answer || std::to_string(item.id) == answer)) {
            return item.id;
        }
    }
    return 0;
}

}  // namespace

QWidget* front_widget() {
    return dynamic_cast<QWidget*>(windows.FrontHwnd);
}

QtSystem& install_qt_system() {
    static std::unique_ptr<QtSystem> system;
    system = std::make_unique<QtSystem>();
    sys = system.get();
    return *system;
}

QtSystem::QtSystem()
    : preferences(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                      "/tirva/preferences.ini",
                  QSettings::IniFormat) {
    qApp->installEventFilter(&modifiers);
    wake.setSingleShot(true);
    wake.setTimerType(Qt::PreciseTimer);
    QObject::connect(&wake, &QTimer::timeout, [this] {
        deliver();
        if (!stopped_at) fire();
        arm();
    });
}

std::uint32_t QtSystem::getTickCount() {
    using namespace std::chrono;
    return stopped_at
               ? *stopped_at
               : std::uint32_t(
                     duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

// Drawings ask before each object, and to ask the kernel takes longer than to draw a point. So it
// is asked only when some time has passed.
std::uint32_t QtSystem::processorTime() {
    using namespace std::chrono;
    const auto now = steady_clock::now();
    if (now - work_asked >= 10ms) {
        work_asked = now;
        worked = std::uint32_t(std::clock() / (CLOCKS_PER_SEC / 1000));
    }
    return worked;
}

// The application's own state lags behind by the key that is just pressed or released.
bool QtSystem::Modifiers::eventFilter(QObject*, QEvent* event) {
    // Qt makes these up when a dialog closes, without the keys that were held as it did.
    if (event->type() == QEvent::Enter || dynamic_cast<QHoverEvent*>(event)) return false;
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease)
        held = static_cast<QKeyEvent*>(event)->modifiers();
    else if (event->isInputEvent())
        held = static_cast<QInputEvent*>(event)->modifiers();
    alt_used = held & Qt::AltModifier && (alt_used || event->type() == QEvent::Shortcut);
    return false;
}

bool QtSystem::modifierKeyDown(int mod) {
    auto keys = modifiers.held;
    return (mod & MOD_SHIFT && keys & Qt::ShiftModifier) ||
           (mod & MOD_COMMAND && keys & Qt::ControlModifier) ||
           (mod & MOD_OPTION && keys & (Qt::AltModifier | Qt::MetaModifier) && !modifiers.alt_used);
}

void QtSystem::my_setcursor(TMCursor* cursor) {
    auto* view = front_widget();
    if (!view || !cursor) cursor = mouse.arrow;
    if (auto* shown = static_cast<QtCursor*>(cursor);
        view && shown && view->cursor() != shown->shape)
        view->setCursor(shown->shape);
    mouse.cursor_current = cursor;
}

void QtSystem::beep() {
    QApplication::beep();
}

// Questions.

bool QtSystem::in_dialog() const {
    return questions || QApplication::activeModalWidget() || QApplication::activePopupWidget();
}

std::optional<std::string> QtSystem::next_answer(const std::string& question) {
    if (answers.empty()) {
        if (!unattended) return {};
        unanswered.push_back(question);
        return "";
    }
    auto answer = std::move(answers.front());
    answers.pop_front();
    return answer;
}

int QtSystem::CautionAlert(int alert, const std::string& message) {
    struct Choice {
        int result;
        const std::string& title;
        const char* plain;
    };
    const bool saves = alert == ALERT_SAVE_CANCEL;
    const bool cancels = saves || alert == ALERT_OK_NO_CANCEL;
    std::vector<Choice> choices{{ANSWER_OK, saves ? save_changes_str : OKstr, "OK"}};
    if (cancels || alert == ALERT_OK_NO)
        choices.push_back({ANSWER_NO, saves ? dont_save_str : NOstr, "No"});
    if (cancels || alert == ALERT_OK_CANCEL)
        choices.push_back({ANSWER_CANCEL, cancelstr, "Cancel"});

    Question asked;
    if (auto answer = next_answer(message)) {
        for (auto& c : choices)
            if (!answer->empty() && (*answer == c.title || *answer == c.plain)) return c.result;
        return choices.back().result;
    }
    const QString words = text(message).replace('\t', "  ");  // tabs indent lists far too much
    Waiting<QMessageBox> box(QMessageBox::Warning, text(entete_impr), words, QMessageBox::NoButton,
                             QApplication::activeWindow());
    box->setTextFormat(Qt::PlainText);  // names of files and macros may look like markup
    std::vector<QAbstractButton*> buttons;
    for (auto& c : choices)  // of one role: every desktop leaves them in this order
        buttons.push_back(
            box->addButton(c.title.empty() ? c.plain : text(c.title), QMessageBox::ActionRole));
    box->setDefaultButton(static_cast<QPushButton*>(buttons.front()));
    box->setEscapeButton(buttons.back());
    box->exec();
    if (!box) return choices.back().result;
    auto pressed = std::find(buttons.begin(), buttons.end() - 1, box->clickedButton());
    return choices[std::size_t(pressed - buttons.begin())].result;
}

int QtSystem::askButton(const std::string& message, const std::string& more,
                        const std::vector<alert_button>& buttons) {
    const auto last = int(buttons.size()) - 1;
    Question asked;
    if (auto answer = next_answer(message)) {
        const auto named = std::ranges::find(buttons, *answer, &alert_button::text);
        return named != buttons.end() && named->enabled ? int(named - buttons.begin()) : last;
    }
    Waiting<QMessageBox> box(QMessageBox::Question, text(entete_impr), text(message),
                             QMessageBox::NoButton, QApplication::activeWindow());
    box->setTextFormat(Qt::PlainText);
    box->setInformativeText(text(more));
    QList<QAbstractButton*> shown;
    for (const alert_button& button : buttons) {
        shown << box->addButton(text(button.text), QMessageBox::ActionRole);  // keeps their order
        shown.back()->setEnabled(button.enabled);
    }
    box->setEscapeButton(shown.back());
    box->exec();
    return box && box->clickedButton() ? int(shown.indexOf(box->clickedButton())) : last;
}

int QtSystem::trackPopUp(const std::vector<popup_item>& items, TMPOINT where) {
    Question asked;
    if (auto answer = next_answer("menu")) return find_item(items, *answer);
    auto* view = front_widget();
    Waiting<PopUp> menu(view);
    menu->fill(items);
    mouse.track_popup_done = false;
    auto* chosen = menu->exec(view ? view->mapToGlobal(QPoint(where.x, where.y)) : QCursor::pos());
    mouse.track_popup_done = true;
    if (windows.FrontHwnd) windows.FrontHwnd->setFocus();
    return menu && chosen ? chosen->data().toInt() : 0;
}

// Where to save is asked even when nobody is there: a script answers in the dialog.
std::optional<chosen_file> QtSystem::askFile(const file_question& question) {
    Question asked;
    chosen_file chosen{.path = {}, .kind = question.kind};
    if (!answers.empty() || (unattended && !question.save)) {
        chosen.path = next_answer(question.title).value_or("");
        if (const int named = kind_of_file(chosen.path, question.kinds); named >= 0)
            chosen.kind = named;
    } else if (Waiting<FileDialog> dialog(QApplication::activeWindow(), question);
               dialog->exec() && dialog) {
        chosen = dialog->chosen();
    }
    if (chosen.path.empty()) return {};
    if (!question.save) return chosen;
    chosen.path = with_extension(chosen.path, question.kinds, chosen.kind);
    if (can_have_name(chosen.path, question.kinds, chosen.kind)) return chosen;
    return {};
}

std::optional<std::string> QtSystem::queuedAnswer() {
    return answers.empty() ? std::nullopt : next_answer({});
}

print_result QtSystem::print(const print_job& job) {
    Question asked;
    if (printer_file.empty() && unattended) return print_result::cancelled;
    return printer.print(job, std::exchange(printer_file, {}));
}

// The clipboard.

bool QtSystem::AddDataToPasteboard(const std::vector<flavour>& flavours) {
    auto* data = new QMimeData;  // the clipboard's from here on
    for (const auto& [type, bytes] : flavours)
        data->setData(text(type), QByteArray::fromStdString(bytes));
    QGuiApplication::clipboard()->setMimeData(data);
    return QGuiApplication::clipboard()->mimeData() == data;
}

std::optional<std::string> QtSystem::GetDataFromPasteboard(const std::string& type) {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (!data || !data->hasFormat(text(type))) return {};
    return data->data(text(type)).toStdString();
}

// Fonts, texts, images.

std::shared_ptr<TMFont> QtSystem::createFont(const car_info& style) {
    return std::make_shared<QtFont>(qt_font(style));
}
std::vector<std::string> QtSystem::fontFamilies() {
    std::vector<std::string> names;
    for (const QString& family : QFontDatabase::families(QFontDatabase::Latin))
        if (!QFontDatabase::isPrivateFamily(family)) names.push_back(family.toStdString());
    return names;
}

std::shared_ptr<const text_layout> QtSystem::layout(const rich_text& text, int width, int align) {
    if (auto line = QtPlainLine::of(text, width, align)) return line;
    return std::make_shared<QtTextLayout>(text, width, align);
}

std::shared_ptr<TMUniversalBitmap> QtSystem::createBitmap(int width, int height, double density) {
    return QtBitmap::create(width, height, density);
}

// Not of vector formats: what they show may name other files.
std::shared_ptr<TMUniversalBitmap> QtSystem::decodeImage(const std::string& bytes) {
    static const QList<QByteArray> formats{"png",  "jpeg", "gif", "bmp", "ico", "webp",
                                           "tiff", "pbm",  "pgm", "ppm", "xbm", "xpm"};
    QByteArray held = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&held);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);  // photos say how they were taken
    QImage image = formats.contains(reader.format()) ? reader.read() : QImage();
    if (image.isNull()) return nullptr;
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                            : QImage::Format_RGB32);
    return std::make_shared<QtBitmap>(std::move(image));
}

std::shared_ptr<TMUniversalBitmap> QtSystem::imageFromPixels(
    int width, int height, const std::vector<unsigned char>& pixels) {
    if (width <= 0 || height <= 0 || pixels.size() / 4 / std::size_t(width) < std::size_t(height))
        return nullptr;
    QImage image(pixels.data(), width, height, width * 4, QImage::Format_RGBA8888);
    return std::make_shared<QtBitmap>(
        image.mirrored().convertToFormat(QImage::Format_ARGB32_Premultiplied));
}

// Messages and timers.

void QtSystem::postMessage(weak_target target, unsigned message, std::intptr_t wparam,
                           std::intptr_t lparam) {
    messages.push_back({std::move(target), message, wparam, lparam});
    arm();
}

void QtSystem::deliver() {
    // What a message posts is delivered at the next pass.
    for (auto n = messages.size();
         n > 0 && !messages.empty() && !in_dialog() && !mouse.mouse_is_down; --n) {
        auto m = std::move(messages.front());
        messages.pop_front();
        if (auto target = m.target.lock()) (*target)->sendMessage(m.message, m.wparam, m.lparam);
    }
}

// A live timer keeps its period: setting it again changes nothing.
void QtSystem::setTimer(weak_target target, int id, unsigned ms, std::function<void()> tick) {
    for (auto& t : timers)
        if (same(t->target, target) && (id == -1 || t->id == id)) return;
    timers.push_back(
        std::make_shared<Timer>(Timer{std::move(target), id, std::max(1u, ms), std::move(tick),
                                      getTickCount() + std::max(1u, ms)}));
    arm();
}

void QtSystem::killTimer(weak_target target, int id) {
    std::erase_if(timers, [&](auto& t) {
        bool gone = t->target.expired() || (same(t->target, target) && (id == -1 || t->id == id));
        t->killed |= gone;
        return gone;
    });
}

// Lets the timers tick that are due. Missed ticks are dropped. Those with a function are silent
// while a dialog or menu is open, those without tick only then.
void QtSystem::fire() {
    auto now = getTickCount();
    for (auto& t : std::vector(timers.begin(), timers.end())) {
        if (t->killed || std::int32_t(now - t->due) < 0) continue;
        t->due += t->period;
        if (std::int32_t(now - t->due) >= 0) t->due = now + t->period;
        auto target = t->target.lock();
        if (!target)
            killTimer(t->target, t->id);
        else if (t->tick && !in_dialog())
            t->tick();
        else if (!t->tick && in_dialog())
            (*target)->sendMessage(WM_TIMER, t->id, 0);
    }
}

void QtSystem::arm() {
    std::optional<int> pause;
    if (!messages.empty()) pause = in_dialog() || mouse.mouse_is_down ? 10 : 0;
    if (!stopped_at)
        for (auto& t : timers)
            pause = std::min(pause.value_or(INT_MAX),
                             std::max(0, std::int32_t(t->due - getTickCount())));
    if (pause)
        wake.start(*pause);
    else
        wake.stop();
}

void QtSystem::moveClock(unsigned ms) {
    stopped_at = getTickCount();
    auto end = *stopped_at + ms;
    for (;;) {
        QCoreApplication::processEvents();
        deliver();
        std::shared_ptr<Timer> next;
        for (auto& t : timers)
            if (!next || std::int32_t(t->due - next->due) < 0) next = t;
        if (!next || std::int32_t(next->due - end) > 0) break;
        if (std::int32_t(next->due - *stopped_at) > 0) stopped_at = next->due;
        fire();
    }
    stopped_at = end;
}

// Preferences.

std::optional<std::string> QtSystem::GetUserDefault(const std::string& key) {
    auto value = preferences.value(text(key));
    return value.isValid() ? std::optional(value.toString().toStdString()) : std::nullopt;
}

void QtSystem::SetUserDefault(const std::string& key, const std::string& value) {
    preferences.setValue(text(key), text(value));
}

bool QtSystem::saveUserDefaults() {
    preferences.sync();
    if (preferences.status() == QSettings::NoError) return true;
    // It never forgets an error, such as a broken line that it found at the start. Another one of
    // the same file shares what is still to be written, and tries again.
    QSettings anew(preferences.fileName(), QSettings::IniFormat);
    anew.sync();
    return anew.status() == QSettings::NoError;
}

}  // namespace tirva
