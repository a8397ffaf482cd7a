// Plays random gestures on sample figures: each run is a script for the driver. A script that
// crashes, hangs or leaves a damaged figure is made as short as it can be and shown.
//   gestures [SEED [RUNS [GESTURES]]]
//   gestures SCRIPT
#include "hand.h"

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
    return output.value(output.size() - 1).section(": ", 1).remove(QRegularExpression("[-.0-9]"));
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

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QFile script(argc > 1 ? argv[1] : "");
    if (script.open(QIODevice::ReadOnly))
        return !is_sound(script.fileName(), QString::fromUtf8(script.readAll()).split('\n'));
    auto number = [&](int place, int otherwise) {
        return argc > place ? std::atoi(argv[place]) : otherwise;
    };
    const int first = number(1, 1), runs = number(2, 1), gestures = number(3, 100);
    for (int seed = first; seed < first + runs; ++seed)
        if (!is_sound(QString("Seed %1").arg(seed), random_script(unsigned(seed), gestures)))
            return 1;
    return 0;
}
