// Plays random gestures on sample figures: each run is a script for the driver. A script that
// crashes, hangs or leaves a damaged figure is made as short as it can be and shown.
//   gestures [SEED [RUNS [GESTURES]]]
//   gestures SCRIPT
// Or follows recipes, and then changes each object that they have made: one by name, or every
// fourth.
//   gestures RECIPE
//   gestures recipes 1|2|3|4
#include "hand.h"
#include "recipes.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <sys/resource.h>

#include <cstdio>

namespace {

constexpr int PATIENCE = 30 * 60 * 1000;  // ms; the driver itself ends a line that works too long

// Each script has its own copies of the samples: it may save them.
// Answers what went wrong, without numbers that differ from run to run; empty when all is well.
QString fault(const QStringList& lines, QString* report = nullptr) {
    QTemporaryDir folder;
    for (const QString& sample : samples()) {
        QDir().mkpath(QFileInfo(folder.filePath(sample)).path());
        if (!QFile::copy(PROJECT_DIR "/" + sample, folder.filePath(sample)))
            return sample + " is missing";
    }
    QFile script(folder.filePath("script.txt"));
    if (!script.open(QIODevice::WriteOnly)) return script.errorString();
    script.write(lines.join('\n').toUtf8() + "\n");
    script.close();
    QProcess driver;
    driver.setWorkingDirectory(folder.path());
    driver.setProcessChannelMode(QProcess::MergedChannels);
    driver.setChildProcessModifier([] {
        rlimit no_core{0, 0};
        setrlimit(RLIMIT_CORE, &no_core);
    });
    driver.start(QCoreApplication::applicationDirPath() + "/drive", {script.fileName()});
    const bool ended = driver.waitForFinished(PATIENCE);
    QStringList output = QString::fromUtf8(driver.readAll()).split('\n', Qt::SkipEmptyParts);
    output.removeIf([](const QString& line) {  // Qt's remarks on working without a screen
        return line.startsWith("This plugin does not") || line.startsWith("Mouse event at");
    });
    if (report) *report = output.mid(0, 60).join('\n');
    if (!ended) {
        driver.kill();
        driver.waitForFinished();
        return "it waits for ever";
    }
    for (const QString& line : output)
        if (line.startsWith("SUMMARY: ") || line.contains("runtime error: ")) return line;
    if (driver.exitStatus() == QProcess::CrashExit) return "it ends with a signal";
    if (!driver.exitCode()) return {};
    const QString reason = output.filter("script.txt:").value(0).section(": ", 1);
    return "it fails: " + QString(reason).remove(QRegularExpression("[-.0-9]"));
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

// Tells what goes wrong, if anything does, and the least that it takes.
bool is_sound(const QString& name, QStringList lines) {
    QString report;
    const QString reason = fault(lines, &report);
    if (reason.isEmpty()) return true;
    std::printf("%s: %s\n", qPrintable(name), report.toUtf8().constData());
    std::fflush(stdout);
    if (const int failed = report.section("script.txt:", 1).section(':', 0, 0).toInt())
        lines = lines.mid(0, failed);
    std::printf("This script shows it, played by gestures FILE:\n%s\n",
                shortest(lines, reason).join('\n').toUtf8().constData());
    return false;
}

// Each object is deleted, and redefined as anything it can be: by the first objects, by the last,
// by new points and by some of both.
QStringList changes_of_each(int objects) {
    constexpr int KINDS = 8;
    const auto object = [=](int n) { return QString("object %1").arg(std::clamp(n, 1, objects)); };
    const QStringList by[] = {{object(1), object(2), object(3), object(1)},
                              {object(objects), object(objects - 1), object(objects - 2)},
                              {"340 40", "430 100", "60 300"},
                              {object(3), "340 40", object(objects)}};
    QStringList lines{"tool Pointer"};
    const auto change = [&](const QStringList& steps) {
        lines << QStringList{"mark"} + steps +
                     QStringList{"dismiss", "tool Pointer", "check_change"};
    };
    for (int n = 1; n <= objects; ++n) {
        change({"click " + object(n), "key Delete"});
        for (int kind = 1; kind <= KINDS; ++kind)
            for (const QStringList& parents : by) {
                QStringList steps{"tool Redefine Object",
                                  "click " + object(n) + QString(" choosing 5000%1").arg(kind)};
                for (const QString& parent : parents) steps << "click " + parent;
                change(steps);
            }
    }
    return lines;
}

bool is_sound(const recipe& r) {
    QStringList lines{"size 520 380", "new"};
    lines += lines_of(r, places_of_recipes([](int n) { return n / 2; }));
    lines += QStringList{"dismiss", "objects"};
    QString report;
    if (!fault(lines, &report).isEmpty()) return is_sound(r.name, lines);
    const int objects = report.section(" objects", 0, 0).section('\n', -1).toInt();
    return is_sound(r.name, lines + QStringList{"check", "careless"} + changes_of_each(objects));
}

bool are_sound(int share) {
    constexpr int SHARES = 4;
    bool sound = true;
    for (int place = 0; const recipe& r : recipes())
        if (++place % SHARES == share % SHARES) sound = is_sound(r) && sound;
    return sound;
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QFile script(argc > 1 ? argv[1] : "");
    if (script.open(QIODevice::ReadOnly))
        return !is_sound(script.fileName(), QString::fromUtf8(script.readAll()).split('\n'));
    auto number = [&](int place, int otherwise) {
        return argc > place ? std::atoi(argv[place]) : otherwise;
    };
    const QString what = argc > 1 ? argv[1] : "";
    if (what == "recipes") return !are_sound(number(2, 1));
    for (const recipe& r : recipes())
        if (what == r.name) return !is_sound(r);
    const int first = number(1, 1), runs = number(2, 1), gestures = number(3, 100);
    for (int seed = first; seed < first + runs; ++seed)
        if (!is_sound(QString("Seed %1").arg(seed), random_script(unsigned(seed), gestures)))
            return 1;
    return 0;
}
