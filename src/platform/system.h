// What the kernel asks of the system: clock, pointer, keys, alerts, pop-up menus, fonts, images,
// timers and posted messages. One object answers all of it; tests put their own in its place.
#pragma once
#include "platform/file_question.h"
#include "platform/graf_port.h"
#include "platform/message_target.h"
#include "platform/paper.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct popup_item {
    int id = 0;
    std::string text{};
    bool checked = false, enabled = true, separator = false;
    std::optional<TMCOLOR> color{};
    std::vector<popup_item> submenu{};
};

// The clipboard holds one thing in several forms, each under its MIME type.
struct flavour { std::string type, bytes; };
inline constexpr const char *FLAVOUR_OBJECTS = "application/x-tirva-objects", *FLAVOUR_PNG = "image/png", *FLAVOUR_TIFF = "image/tiff",
                            *FLAVOUR_RTF = "text/rtf", *FLAVOUR_TEXT = "text/plain";

struct alert_button {
    std::string text;
    bool enabled = true;
};

struct System {
    virtual ~System() = default;

    // Clock, pointer, keys.
    virtual std::uint32_t getTickCount() { return 0; }           // milliseconds
    virtual std::uint32_t processorTime() { return 0; }          // milliseconds that the program has worked
    virtual bool modifierKeyDown(int /*MOD_*/) { return false; }
    virtual void my_setcursor(TMCursor*) {}
    virtual void beep() {}

    // Questions. Each waits for the answer.
    virtual int CautionAlert(int /*ALERT_*/, const std::string& /*text*/) { return 1; }  // 1 OK, 0 No, 2 Cancel
    // The place of the button chosen. The last one cancels.
    virtual int askButton(const std::string& /*text*/, const std::string& /*more*/, const std::vector<alert_button>& all) {
        return int(all.size()) - 1;
    }
    virtual int trackPopUp(const std::vector<popup_item>&, TMPOINT /*window point*/) { return 0; }  // the chosen id, 0 for none
    // A name to save under has its kind's extension, or is refused with a message.
    virtual std::optional<chosen_file> askFile(const file_question&) { return {}; }
    virtual std::optional<std::string> queuedAnswer() { return {}; }  // given in advance by a script; it stands for a dialog

    // The clipboard. What comes from it is outside input.
    virtual bool AddDataToPasteboard(const std::vector<flavour>&) { return false; }  // in place of all it holds
    virtual std::optional<std::string> GetDataFromPasteboard(const std::string& /*type*/) { return {}; }

    // Fonts, texts, images.
    virtual std::shared_ptr<TMFont> createFont(const car_info&) { return nullptr; }  // answers a face for any style
    virtual std::vector<std::string> fontFamilies() { return {}; }
    virtual std::shared_ptr<const text_layout> layout(const rich_text&, int /*width, 0 for free*/, int /*0 left, 1 centred, 2 right*/ = 0) {
        return nullptr;
    }
    virtual std::shared_ptr<TMUniversalBitmap> createBitmap(int /*width*/, int /*height*/, double /*density*/ = 1) {  // white
        return nullptr;
    }
    virtual std::shared_ptr<TMUniversalBitmap> decodeImage(const std::string& /*bytes*/) { return nullptr; }
    virtual std::shared_ptr<TMUniversalBitmap> imageFromPixels(
        int /*width*/, int /*height*/, const std::vector<unsigned char>& /*red, green, blue, alpha; bottom row first*/) {
        return nullptr;
    }

    // Printing. All figures share one page setup, which the print dialog can change.
    virtual page_setup pageSetup() { return {}; }
    virtual void setLandscape(bool) {}
    virtual print_result print(const print_job&) { return print_result::cancelled; }  // asks where first

    // Messages and timers. A target that is gone is passed over; nothing is delivered while a dialog, a menu or a drag runs.
    virtual void postMessage(weak_target, unsigned /*message*/, std::intptr_t /*wparam*/, std::intptr_t /*lparam*/) {}
    virtual void setTimer(weak_target, int /*id*/, unsigned /*ms*/, std::function<void()> = {}) {}  // repeats; no function: WM_TIMER
    virtual void killTimer(weak_target, int /*id, -1 for all*/) {}

    // Preferences, kept between sessions.
    virtual std::optional<std::string> GetUserDefault(const std::string& /*key*/) { return {}; }
    virtual void SetUserDefault(const std::string& /*key*/, const std::string& /*value*/) {}
    virtual bool saveUserDefaults() { return true; }  // to disk, at once; false when that fails
};

inline System no_system;                // answers nothing: enough for computing figures
inline System* sys = &no_system;        // never null
// clang-format on

}  // namespace tirva
