#include "host/page_text.h"

#include <QFile>
#include <QGuiApplication>
#include <QPainter>
#include <QPixmap>
#include <QProcess>
#include <QRegularExpression>
#include <QTextOption>

#include <sys/resource.h>
#include <sys/time.h>

#include <utility>

namespace {

// What Qt reads otherwise than browsers do.
QString adapted(QString html) {
    constexpr auto any_case = QRegularExpression::CaseInsensitiveOption;
    // It takes all that follows for the link's contents, and hides it.
    html.replace(QRegularExpression("(<link\\b[^<>]*+>)", any_case), "\\1</link>");
    // It has no name for younger kinds of blocks.
    constexpr char younger[] =
        R"((</?)(?:section|article|main|nav|header|footer|aside|figure|figcaption)\b)";
    html.replace(QRegularExpression(younger, any_case), "\\1div");
    // An image joins the last line of a block that has ended, or a rule. So do words, behind some.
    const QString inlines = R"((?=(?:\s|</?(?:a|b|i|u|em|strong|font|span)\b[^<>]*+>)*+)";
    for (const char* joined :
         {R"((</(?:h[1-6]|p|center|pre|blockquote|[uod]l)\s*+>|<hr\b[^<>]*+>)%1<img\b))",
          R"((</(?:div|form)\s*+>)%1(?:[^<\s]|<img\b)))"})
        html.replace(QRegularExpression(QString(joined).arg(inlines), any_case), "\\1<div></div>");
    return html;
}

}  // namespace

PageText::PageText(const QString& html, Source answer, QObject* parent)
    : QTextDocument(parent), source(std::move(answer)) {
    setUndoRedoEnabled(false);
    setDocumentMargin(20);
    setHtml(adapted(html));
}

QVariant PageText::nothing(int type) {
    if (type != ImageResource) return QString();
    QPixmap empty(1, 1);
    empty.fill(Qt::transparent);
    return empty;
}

bool canBeSet(const QString& html) {
    QProcess trial;
    trial.setStandardErrorFile(QProcess::nullDevice());
    trial.start(QCoreApplication::applicationFilePath(), {TRIAL});
    trial.write(html.toUtf8());
    trial.closeWriteChannel();
    return trial.waitForFinished(10'000) && trial.exitStatus() == QProcess::NormalExit &&
           trial.exitCode() == 0;
}

int setOnTrial(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    QFile input;
    if (!input.open(stdin, QIODevice::ReadOnly)) return 1;
    const QString html = QString::fromUtf8(input.readAll());

    const rlimit no_core{0, 0}, stack{4 << 20, RLIM_INFINITY};  // half of what the program has
    const itimerval longest{{}, {1, 0}};
    setrlimit(RLIMIT_CORE, &no_core);
    setrlimit(RLIMIT_STACK, &stack);
    setitimer(ITIMER_PROF, &longest, nullptr);  // ends the process

    PageText text(html, [](int type, const QUrl&) { return PageText::nothing(type); });
    QImage window(1000, 700, QImage::Format_RGB32);
    text.setTextWidth(window.width());
    text.size();  // of all of it
    QPainter painter(&window);
    text.drawContents(&painter, window.rect());
    return 0;
}
