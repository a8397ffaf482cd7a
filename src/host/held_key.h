// A key that is held down goes on being pressed. The system marks only some of these presses; the
// others come right after a release, both at the same moment.
#pragma once
#include <QEvent>

class HeldKey {
public:
    void see(const QEvent& event);             // each one of the application
    bool repeats() const { return repeated; }  // the last press

private:
    int released = 0;
    quint64 when = 0;  // ms
    bool repeated = false;
};
