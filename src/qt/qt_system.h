// The system as the kernel asks for it, answered with Qt. Its clock can be stopped and moved on by
// hand, and its questions answered in advance: so everything runs in tests, without waiting.
#pragma once
#include "platform/system.h"
#include "qt/qt_printer.h"

#include <QSettings>
#include <QTimer>

#include <chrono>
#include <deque>
#include <list>

class QWidget;

namespace tirva {

struct QtSystem : System {
    QtSystem();

    std::uint32_t getTickCount() override;
    std::uint32_t processorTime() override;
    bool modifierKeyDown(int mod) override;
    void my_setcursor(TMCursor* cursor) override;
    void beep() override;

    int CautionAlert(int alert, const std::string& text) override;
    int askButton(const std::string& message, const std::string& more,
                  const std::vector<alert_button>& buttons) override;
    int trackPopUp(const std::vector<popup_item>& items, TMPOINT where) override;
    std::optional<chosen_file> askFile(const file_question& question) override;
    std::optional<std::string> queuedAnswer() override;

    bool AddDataToPasteboard(const std::vector<flavour>& flavours) override;
    std::optional<std::string> GetDataFromPasteboard(const std::string& type) override;

    std::shared_ptr<TMFont> createFont(const car_info& style) override;
    std::vector<std::string> fontFamilies() override;
    std::shared_ptr<const text_layout> layout(const rich_text& text, int width, int align) override;
    std::shared_ptr<TMUniversalBitmap> createBitmap(int width, int height, double density) override;
    std::shared_ptr<TMUniversalBitmap> decodeImage(const std::string& bytes) override;
    std::shared_ptr<TMUniversalBitmap> imageFromPixels(
        int width, int height, const std::vector<unsigned char>& pixels) override;

    page_setup pageSetup() override { return printer.pageSetup(); }
    void setLandscape(bool on) override { printer.setLandscape(on); }
    print_result print(const print_job& job) override;

    void postMessage(weak_target target, unsigned message, std::intptr_t wparam,
                     std::intptr_t lparam) override;
    void setTimer(weak_target target, int id, unsigned ms, std::function<void()> tick) override;
    void killTimer(weak_target target, int id) override;

    std::optional<std::string> GetUserDefault(const std::string& key) override;
    void SetUserDefault(const std::string& key, const std::string& value) override;
    bool saveUserDefaults() override;

    // For tests. From the first call on the clock stands still; each call moves it on and lets
    // everything happen that falls due until then.
    void moveClock(unsigned ms);
    // Of the next questions: a button's or item's text, an item's number, a path.
    std::deque<std::string> answers;
    std::string printer_file;  // the next printing goes into this PDF file without a question
    bool unattended = false;   // a question without an answer counts as cancelled and is noted here
    std::vector<std::string> unanswered;

    // For panels that ask a question themselves.
    struct Question {  // counts as a dialog while it lives
        Question() { ++questions; }
        ~Question() { --questions; }
    };
    static bool asks() { return questions; }  // the answer is about the figure in front
    // The answer given in advance; an empty one when nobody is there to ask.
    std::optional<std::string> next_answer(const std::string& question);

private:
    struct Message {
        weak_target target;
        unsigned message;
        std::intptr_t wparam, lparam;
    };
    struct Timer {
        weak_target target;
        int id;
        unsigned period;
        std::function<void()> tick;
        std::uint32_t due;
        bool killed = false;
    };
    struct Modifiers : QObject {  // as the last event had them
        bool eventFilter(QObject*, QEvent* event) override;
        Qt::KeyboardModifiers held;
        bool alt_used = false;  // for the letter of a button: it means nothing else until let go
    };
    bool in_dialog() const;
    void deliver();
    void fire();
    void arm();

    Modifiers modifiers;
    QtPrinter printer;
    std::deque<Message> messages;
    std::list<std::shared_ptr<Timer>> timers;
    QTimer wake;
    QSettings preferences;
    std::optional<std::uint32_t> stopped_at;
    std::chrono::steady_clock::time_point work_asked;
    std::uint32_t worked = 0;  // milliseconds, as of then
    static inline int questions = 0;
};

// Makes Qt answer the kernel, from a clean state. A QApplication must exist.
QtSystem& install_qt_system();

QWidget* front_widget();  // of the view that commands act on, or null

}  // namespace tirva
