// The words of a web page, set by Qt.
#pragma once
#include <QTextDocument>
#include <QVariant>

#include <functional>

// Asks its page alone for pictures and style sheets: else Qt looks for them among the local files.
class PageText : public QTextDocument {
public:
    // Answers a picture as a QPixmap, a style sheet as a QString.
    using Source = std::function<QVariant(int type, const QUrl& name)>;
    PageText(const QString& html, Source source, QObject* parent = nullptr);

    static QVariant nothing(int type);  // for what isn't there

protected:
    QVariant loadResource(int type, const QUrl& name) override { return source(type, name); }

private:
    const Source source;
};

// For some pages of a few hundred bytes Qt takes hours, or all memory, and can't be stopped. A
// process can: whether one of its own sets this page within a second of work.
bool canBeSet(const QString& html);

// That process: main() leaves everything to it when it is called with this word.
inline constexpr char TRIAL[] = "--try-to-set-page";
int setOnTrial(int argc, char** argv);
