// Reads a script and plays it from the event loop, so that it goes on while a dialog waits.
#include "driver.h"

#include <QApplication>
#include <QFile>
#include <QMenu>
#include <QPointer>
#include <QThread>
#include <QTimer>
#include <QWidget>

#include <sys/time.h>

#include <csignal>
#include <cstdio>
#include <stdexcept>
#include <vector>

void fail(const QString& reason) {
    throw std::runtime_error(reason.toStdString());
}

QString Words::take(const char* what) {
    if (left.isEmpty()) fail(QString("%1 is missing").arg(what));
    return left.takeFirst();
}

int Words::number(const char* what) {
    QString word = take(what);
    bool whole = false;
    int value = word.toInt(&whole, 0);
    if (!whole) fail(word + " is not a whole number");
    return value;
}

QString Words::rest(const char* what) {
    QString all = left.join(' ');
    left.clear();
    if (all.isEmpty()) fail(QString("%1 is missing").arg(what));
    return all;
}

QString plain(QString title) {
    for (qsizetype at = title.indexOf('&'); at >= 0; at = title.indexOf('&', at + 1))
        title.remove(at, 1);
    return title.simplified();
}

QPoint Words::point() {
    int x = number("x");
    return {x, number("y")};
}

Qt::KeyboardModifiers Words::modifiers() {
    static const std::map<QString, Qt::KeyboardModifier> names = {
        {"ctrl", Qt::ControlModifier}, {"shift", Qt::ShiftModifier}, {"alt", Qt::AltModifier}};
    Qt::KeyboardModifiers held;
    while (!left.isEmpty()) {
        auto found = names.find(left.first());
        if (found == names.end()) break;
        held |= found->second;
        left.removeFirst();
    }
    return held;
}

QRgb Words::color() {
    QString word = take("a colour");
    if (word.size() != 7 || !QColor::isValidColor(word))
        fail(word + " is not a colour like #12ab34");
    return QColor(word).rgb();
}

namespace {

// From now on the line in hand may work so long; then the program ends and names it.
void limit_time(const QString& line) {
    constexpr int SECONDS = 40;
    static QByteArray last_words;
    last_words = line.toUtf8() + ": it hangs\n";
    std::signal(SIGPROF, [](int) {
        std::fputs(last_words.constData(), stderr);
        std::_Exit(1);
    });
    const itimerval once{.it_interval = {}, .it_value = {SECONDS, 0}};
    setitimer(ITIMER_PROF, &once, nullptr);
}

// A step is a line, or what follows each line.
struct Player {
    void step();
    bool is_free() const;
    void run(const QString& line);
    void finish(int failed);

    QString name;
    QStringList script;
    const Lines& lines;
    std::function<void()> after_each;

    struct Running {
        int loop_level;
        QPointer<QWidget> dialog;  // that waited when it began
    };
    std::vector<Running> running{};
    int steps = 0, status = 0;
    bool finished = false;
};

// No step is under way, or the last one has opened a dialog that waits.
bool Player::is_free() const {
    if (running.empty()) return true;
    const QWidget* dialog = QApplication::activeModalWidget();
    return dialog && dialog != running.back().dialog &&
           QThread::currentThread()->loopLevel() > running.back().loop_level;
}

void Player::run(const QString& line) {
    Words words{line.simplified().split(' ', Qt::SkipEmptyParts)};
    if (words.left.isEmpty() || words.left.first().startsWith('#')) return;
    const QString command = words.left.takeFirst();
    if (command == "quit") return finish(0);
    if (command == "careless") return void(careless = true);
    const auto found = lines.find(command);
    if (found == lines.end()) fail("no such command");
    try {
        found->second(words);
    } catch (const std::runtime_error&) {
        if (careless && !command.startsWith("check") && command != "mark") return;
        throw;
    }
    if (!words.left.isEmpty()) fail("too much: " + words.left.join(' '));
}

void Player::step() {
    if (finished) return;
    QTimer::singleShot(0, qApp, [this] { step(); });
    if (!is_free()) {
        // Menus of Qt's own, as on a scroll bar, take no answer from a script.
        if (auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget())) menu->close();
        return;
    }
    const int line = steps / 2;
    if (line == script.size()) return finish(0);
    const QString place = QString("%1:%2: ").arg(name).arg(line + 1) + script[line].trimmed();
    limit_time(place);
    running.push_back({QThread::currentThread()->loopLevel(), QApplication::activeModalWidget()});
    try {
        steps++ % 2 ? after_each() : run(script[line]);
    } catch (const std::exception& reason) {
        std::fprintf(stderr, "%s: %s\n", qPrintable(place), reason.what());
        finish(1);
    }
    running.pop_back();
}

// Dialogs that wait are cancelled.
void Player::finish(int failed) {
    status |= failed;
    finished = true;
    QCoreApplication::exit();
}

}  // namespace

int play(const QString& script, const Lines& lines, const std::function<void()>& after_each) {
    QFile file(script);
    if (!file.open(QIODevice::ReadOnly)) {
        std::fprintf(stderr, "%s: %s\n", qPrintable(script), qPrintable(file.errorString()));
        return 1;
    }
    static Player player{script, QString::fromUtf8(file.readAll()).split('\n'), lines, after_each};
    QTimer::singleShot(0, qApp, [] { player.step(); });
    QCoreApplication::exec();
    return player.status;
}
