// Plays random gestures on sample figures: each run is a script for the driver. A script that
// crashes, hangs or leaves a damaged figure is made as short as it can be and shown.
//   gestures [SEED [RUNS [GESTURES]]]
//   gestures SCRIPT
#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QPoint>
#include <QProcess>
#include <QSize>
#include <QTemporaryDir>

#include <sys/resource.h>

#include <cstdio>
#include <random>

namespace {

constexpr int SECONDS = 30;  // of processor time until a script counts as hanging

// The script.

struct Hand {
    Hand(unsigned seed, QStringList f) : random(seed), figures(std::move(f)) {}

    QStringList play(int gestures) {
        resize(520, 380);
        lines << one_of(figures);
        for (int i = 0; i < gestures; ++i) gesture();
        dismiss();
        return lines << "check";
    }

private:
    int below(int n) { return int(random() % unsigned(n)); }
    template <class List>
    typename List::value_type one_of(const List& list) {
        return list[below(int(list.size()))];
    }

    // Often a place used before: something is there now.
    QString place() {
        const int wide = below(8) ? 0 : 40;
        QPoint p(below(size.width() + 2 * wide) - wide, below(size.height() + 2 * wide) - wide);
        if (!spots.isEmpty() && below(3)) p = one_of(spots) + QPoint(below(5) - 2, below(5) - 2);
        if (spots.size() < 12)
            spots << p;
        else
            spots[below(12)] = p;
        return QString("%1 %2").arg(p.x()).arg(p.y());
    }
    void resize(int width, int height) {
        size = {width, height};
        lines << QString("size %1 %2").arg(width).arg(height);
    }
    QString held() { return below(8) ? "" : one_of(QStringList{" shift", " ctrl", " alt"}); }

    void answer() {
        lines << "answer " + one_of(QStringList{"1", "2", "3", "4", "5", "7", "9", "12", "OK", "No",
                                                "Cancel", "figure.fig"});
    }
    void click() { lines << "click " + place() + held(); }
    void choose(int first_menu, int menus) {
        lines << QString("tool %1").arg((first_menu + below(menus)) << 16 | (1 + below(12)));
    }
    void drag() {
        lines << "press " + place() + held();
        for (int moves = below(4); moves >= 0; --moves) {
            lines << "move " + place() + held();
            if (!below(4)) lines << QString("wait %1").arg(1 + below(600));
        }
        if (!below(12)) return another_figure();
        if (!below(12)) key();
        if (!below(20)) command();
        lines << "release " + place() + held();
    }
    void key() {
        static const QStringList keys = {"Escape", "Tab", "Return", "Backspace", "Delete", "Left",
                                         "Right",  "Up",  "Down",   "Space",     "+",      "-",
                                         "0",      "1",   "7",      ".",         ",",      "a",
                                         "B",      "x",   "=",      "(",         ")",      "*",
                                         "/",      "é",   "α",      "F1",        "Space"};
        lines << "key " + one_of(keys) + held();
    }
    void command() {
        static const QList<int> commands = {100,   102,   103,   104,   107,   109,   111,   112,
                                            112,   40051, 110,   113,   114,   116,   118,   121,
                                            40023, 40024, 40026, 40039, 40040, 40042, 40058, 40059};
        if (below(2)) answer();
        const int chosen = one_of(commands);
        lines << QString("command %1").arg(chosen);
        if (chosen == 40023 || chosen == 40024) lines << one_of(figures);
    }
    // Whatever dialog is open by now gets some pushes; its page may go under it.
    void panel() {
        for (int i = below(5); i > 0; --i)
            lines << QString("poke %1 %2 %3")
                         .arg(below(60))
                         .arg(below(60))
                         .arg(one_of(QStringList{"7", "-3", "99999999999", "#12ab34", "é&<b>"}));
        if (!below(4)) key();
        const bool goes = !below(10);
        if (goes) lines << "close";
        dismiss();
        if (goes) lines << one_of(figures);  // under a dialog it would wait
    }
    void dismiss() { lines << QStringList(3, "dismiss"); }
    void dialog() {
        dismiss();
        if (below(3)) {
            static const QList<int> commands = {105, 106, 119, 120, 120, 50001};
            lines << QString("command %1").arg(one_of(commands));
        } else {
            lines << QString("tool %1").arg(0x8A0003 + below(6));
        }
        panel();
    }
    // Tools are picked up and dropped along the bar, wherever they stand by now. Other gestures
    // know their places: the arrangement is given up.
    void arrange() {
        dismiss();
        lines << "command 119";
        for (int i = below(6); i > 0; --i) {
            const QString button = QString("%1 -12").arg(below(size.width()));
            const QString cell = QString("%1 %2").arg(button.section(' ', 0, 0)).arg(below(120));
            lines << "click " + button << "press " + cell << "move " + place();
            if (!below(8)) key();
            lines << QString("release %1 -12").arg(below(size.width()));
        }
        lines << "key Escape";
        dismiss();
    }
    // Into a text, name, number or expression, new or old; or into the calculator.
    void write() {
        static const QStringList words =
            QString("A|12|-0.5|5x|sin(x)+a|$1$|é α|m\\2|1e9|*|more words than one line holds")
                .split('|');
        static const QStringList edits = {"Return", "Backspace", "Delete",    "Left shift",
                                          "Up",     "Down",      "Left ctrl", "a ctrl",
                                          "x ctrl", "c ctrl",    "v ctrl",    "r ctrl"};
        const QString tool = one_of(QStringList{"0x890001", "0x890002", "0x890002", "0x890003",
                                                "0x890004", "0x880006", "0x800001"});
        dismiss();
        lines << "tool " + tool << (tool == "0x800001" ? "doubleclick " : "click ") + place();
        for (int i = below(8); i >= 0; --i) {
            const int kind = below(10);
            if (kind < 4)
                lines << "type " + one_of(words);
            else if (kind < 7)
                lines << "key " + one_of(edits);
            else if (kind < 9)
                click();
            else
                choose(1001, 4);
        }
        if (!below(4)) lines << "key t ctrl", panel();
        if (tool != "0x880006" || below(3)) return;
        dismiss();
        lines << "tool " + tool << "type 2+1="
              << "push 1003";
        click();
    }
    void another_figure() {
        if (below(2)) lines << "close";
        dismiss();  // a figure waits for the answer to a question
        lines << one_of(figures);
    }
    // Any entry but the signed area, which files don't keep. A colour wants a click on a number.
    void object_menu() {
        static const QList<int> entries = {2, 4, 5, 8, 9, 12, 13, 14, 15, 17, 20, 24, 1001, 1002};
        if (below(4)) lines << "command 121";
        lines << QString("answer %1").arg(50000 + one_of(entries));
        lines << (below(6) ? "rightclick " + place() : "key Menu");
        if (below(2)) click();
    }
    // Shown or hidden; then its keys and its menu, if F6 happens to lead there.
    void description() {
        lines << "command 40038"
              << "key F6 shift";
        for (int i = below(5); i > 0; --i) {
            const QString key = one_of(QStringList{"Down", "Down", "Up", "End", "Menu"});
            if (key == "Menu") lines << QString("answer %1").arg(50007 + below(6));
            lines << "key " + key;
        }
        lines << "key Escape";
    }
    // At most one step for Undo.
    void step() {
        dismiss();
        lines << "command 121"
              << "mark";
        switch (below(9)) {
            case 0:
                choose(128, 11);
                click();
                break;
            case 1:
                lines << "tool " + one_of(QStringList{"0x820001", "0x820002", "0x830001"});
                click();
                click();
                break;
            case 2:
                lines << "tool 0x820005";
                for (int i = 0; i < 3; ++i) click();
                break;
            case 3:
                click();
                lines << "mark"
                      << "command 113";
                break;
            case 4:
                lines << "command 114";
                choose(1001, 11);
                break;
            case 5:
                click();
                lines << "mark"
                      << "key " + one_of(QStringList{"a", "7", "+", "-", ".", "Backspace", "é"});
                break;
            case 6:
                below(2) ? click() : void(lines << "command 114");
                lines << "mark" << one_of(QStringList{"command 109", "command 111"}) << "check_undo"
                      << "mark"
                      << "command 112";
                break;
            case 7:
                lines << QString("tool %1").arg(0x890002 + below(3)) << "click " + place()
                      << "type " + one_of(QStringList{"7", "2x", "-"}) << "key Backspace"
                      << "type " + one_of(QStringList{"1", "+"});
                break;
            default:
                lines << QString("tool %1").arg(0x800001 + below(4)) << "press " + place();
                for (int moves = below(3); moves >= 0; --moves) lines << "move " + place();
                lines << "release " + place();
        }
        dismiss();
        lines << "check_undo";
    }
    // Pulls one object or lets several springs go; anything may happen while they move.
    void animate() {
        if (below(2)) {
            lines << "tool 0x890008"
                  << "press " + place() << "move " + place() << "release " + place();
        } else {
            lines << "tool 0x890009";
            for (int i = 2 * below(3); i > 0; --i) click();
            lines << "key Return";
        }
        for (int i = below(3); i >= 0; --i) {
            lines << QString("wait %1").arg(1 + below(300));
            gesture();
        }
    }
    void mark_all() {
        const QString corner = QString("%1 %2").arg(size.width() - 2).arg(size.height() - 2);
        lines << QStringList{"press 2 2", "move 20 20", "move " + corner, "release " + corner};
    }
    // Random marks seldom make a macro: mostly something is built for it first.
    void macro() {
        dismiss();
        const QStringList two{"click " + place(), "click " + place()};
        if (below(3))
            lines << "tool " + one_of(QStringList{"0x820002", "0x830001", "0x840003", "0x840004"});
        lines << two << "tool 0x860001" << two << "tool 0x860002";
        below(2) ? mark_all() : click();
        lines << QStringList{"tool 0x860003", "wait 1", "key m"};
        if (below(2)) lines << "answer " + one_of(QStringList{"Replace", "Add"});
        if (below(4)) lines << "key Return";
        panel();
        lines << QString("tool %1").arg(0x860004 + below(2));
        for (int i = below(4); i >= 0; --i) click();
    }
    void replay() {
        dismiss();
        lines << (below(2) ? "command 115" : QString("click 7 %1").arg(size.height() - 7));
        for (int i = below(12); i > 0; --i)
            lines << "key " + one_of(QStringList{"Left", "Left", "Space", "Space", "Tab", "x"});
        lines << "wait 120";
        panel();
    }
    // Begins or ends a recording, or looks at one.
    void session() {
        dismiss();
        const QString name = one_of(QStringList{"one", "two", "three"});
        if (below(2)) {
            lines << "answer " + name << "command 40032";
            return dismiss();
        }
        lines << "command 40033" << QString("answer %1/%1_%2.fig").arg(name).arg(1 + below(4))
              << "command 40037";
        for (int i = below(30); i > 0; --i) lines << (below(5) ? "command 40034" : "command 40035");
        lines << one_of(figures);
    }
    void gesture() {
        if (!below(25)) replay();
        if (!below(50)) session();
        if (!below(25)) macro();
        if (!below(8)) step();
        if (!below(12)) animate();
        if (!below(12)) dialog();
        if (!below(40)) arrange();
        if (!below(16)) dismiss(), lines << "check_picture";
        if (!below(8)) write();
        if (!below(16)) lines << "check_picture";
        if (!below(30)) lines << "next";
        if (!below(60)) lines << QString("page_size %1 %2").arg(below(200)).arg(below(200));
        const int kind = below(100);
        if (kind < 25) {
            choose(128, 11);
            for (int i = below(6); i > 0; --i) click();
        } else if (kind < 40) {
            click();
        } else if (kind < 55) {
            drag();
        } else if (kind < 67) {
            for (int i = below(3); i >= 0; --i) key();
        } else if (kind < 75) {
            lines << "command 110";  // undo, redo
        } else if (kind < 81) {
            command();
        } else if (kind < 86) {
            choose(1001, 11);
        } else if (kind < 89) {
            below(3) ? object_menu() : description();
        } else if (kind < 92) {
            answer();
            click();
        } else if (kind < 94) {
            lines << "doubleclick " + place() + held();
        } else if (kind < 96) {
            lines << QString("wheel %1 %2").arg(place()).arg(below(7) - 3);
        } else if (kind < 98) {
            lines << QString("wait %1").arg(1 + below(1500));
        } else if (kind < 99) {
            resize(one_of(QList{300, 520, 700}), one_of(QList{300, 380, 600}));
        } else {
            another_figure();
        }
        if (!below(4)) panel();
    }

    std::mt19937 random;
    QStringList figures, lines;
    QSize size;
    QList<QPoint> spots;
};

QFileInfoList samples() {
    QFileInfoList found;
    for (const char* folder :
         {"/examples", "/tests/fuzz/corpus", "/tests/scripts", "/tests/gestures"})
        found << QDir(PROJECT_DIR + QString(folder))
                     .entryInfoList({"*.fig"}, QDir::Files, QDir::Name);
    return found;
}

// Each script has its own copies of the samples: it may save them.
// Answers what went wrong, without places that differ from run to run; empty when all is well.
QString fault(const QStringList& lines, QString* report = nullptr) {
    QTemporaryDir folder;
    for (const QFileInfo& figure : samples())
        QFile::copy(figure.filePath(), folder.filePath(figure.fileName()));
    QFile script(folder.filePath("script.txt"));
    if (!script.open(QIODevice::WriteOnly)) return script.errorString();
    script.write(lines.join('\n').toUtf8() + "\n");
    script.close();
    QProcess driver;
    driver.setWorkingDirectory(folder.path());
    driver.setProcessChannelMode(QProcess::MergedChannels);
    driver.setChildProcessModifier([] {
        rlimit time{SECONDS, SECONDS};
        setrlimit(RLIMIT_CPU, &time);
        rlimit no_core{0, 0};
        setrlimit(RLIMIT_CORE, &no_core);
    });
    driver.start(QCoreApplication::applicationDirPath() + "/drive", {script.fileName()});
    const bool ended = driver.waitForFinished(10 * SECONDS * 1000);  // others may work too
    const QStringList output = QString::fromUtf8(driver.readAll()).split('\n', Qt::SkipEmptyParts);
    if (report) *report = output.mid(0, 60).join('\n');
    if (!ended) {
        driver.kill();
        driver.waitForFinished();
        return "it waits for ever";
    }
    for (const QString& line : output)
        if (line.startsWith("SUMMARY: ") || line.contains("runtime error: ")) return line;
    if (driver.exitStatus() == QProcess::CrashExit)
        return QString("it ends with a signal, or after %1 seconds of work").arg(SECONDS);
    return driver.exitCode() ? output.value(output.size() - 1).section(": ", 2) : QString();
}

// Leaves out lines, many at a time, then fewer, as long as the same fault remains.
QStringList shortest(QStringList lines, const QString& reason) {
    for (qsizetype part = lines.size() / 2; part > 0; part /= 2)
        for (qsizetype end = lines.size(); end > 0; end -= part) {
            QStringList fewer = lines;
            const qsizetype from = std::max<qsizetype>(0, end - part);
            fewer.remove(from, end - from);
            if (fault(fewer) == reason) lines = fewer;
        }
    return lines;
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QFile script(argc > 1 ? argv[1] : "");
    if (script.open(QIODevice::ReadOnly)) {
        QString report;
        const QString reason = fault(QString::fromUtf8(script.readAll()).split('\n'), &report);
        std::printf("%s\n", report.toUtf8().constData());
        return !reason.isEmpty();
    }
    auto number = [&](int place, int otherwise) {
        return argc > place ? std::atoi(argv[place]) : otherwise;
    };
    const int seed = number(1, 1), runs = number(2, 1), gestures = number(3, 200);
    // The crowded one has a bit of everything.
    QStringList figures(3, "new");
    figures << QStringList(6, "open crowd.fig");
    for (const QFileInfo& figure : samples()) figures << "open " + figure.fileName();
    for (int i = 0; i < runs; ++i) {
        const QStringList lines = Hand(unsigned(seed + i), figures).play(gestures);
        const QString reason = fault(lines);
        if (reason.isEmpty()) continue;
        std::printf("Seed %d: %s\n", seed + i, reason.toUtf8().constData());
        std::fflush(stdout);
        const QStringList few = shortest(lines, reason);
        QString report;
        fault(few, &report);
        std::printf("This script shows it, played by gestures FILE:\n%s\n\n%s\n",
                    few.join('\n').toUtf8().constData(), report.toUtf8().constData());
        return 1;
    }
    return 0;
}
