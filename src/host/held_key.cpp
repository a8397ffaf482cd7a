#include "host/held_key.h"

#include <QKeyEvent>

void HeldKey::see(const QEvent& event) {
    constexpr quint64 TOGETHER = 3;  // ms; no finger is as quick
    const auto key = [&]() -> const QKeyEvent& { return static_cast<const QKeyEvent&>(event); };
    switch (event.type()) {
        case QEvent::KeyRelease:
            released = key().key();
            when = key().timestamp();
            repeated = false;
            break;
        case QEvent::ShortcutOverride:  // comes first, and alone where a shortcut takes the key
        case QEvent::KeyPress:
            repeated = key().isAutoRepeat() ||
                       (key().key() == released && key().timestamp() - when < TOGETHER);
            break;
        case QEvent::MouseButtonPress:
            repeated = false;
            break;
        default:
            break;
    }
}
