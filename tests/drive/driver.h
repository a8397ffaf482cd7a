// What the driver's files share: the words of a line, the lines by name, the page in hand.
#pragma once
#include <QColor>
#include <QPoint>
#include <QStringList>

#include <functional>
#include <map>

class QWidget;

[[noreturn]] void fail(const QString& reason);  // the line, and with it the script

// After the line "careless", for random scripts: only the checks can fail, what can't be done is
// skipped, and there is always a figure.
inline bool careless = false;

// The words of a line after its command.
struct Words {
    QStringList left;

    QString take(const char* what);
    int number(const char* what);
    QString rest(const char* what);
    QPoint point();
    Qt::KeyboardModifiers modifiers();
    QRgb color();
};

using Lines = std::map<QString, std::function<void(Words&)>>;
Lines panel_lines();  // dialogs, panels, bars; from now on it watches which of them open

// Runs the event loop, and from it the script; after_each follows each line, once all that it set
// off has ended or waits for the user. Answers how many lines failed: none or one.
int play(const QString& script, const Lines& lines, const std::function<void()>& after_each);

QString serverAddress();  // of the driver's own, which starts when it is first asked
void serve();             // what it has held back

QString plain(QString title);  // without the marks of shortcuts

void settle();
QWidget* figureView();
QWidget* keyboardOwner();
void typeCharacter(const QString& character, Qt::KeyboardModifiers held = {});
