#include "host/page_text.h"

#include <QPixmap>

#include <utility>

PageText::PageText(const QString& html, Source answer, QObject* parent)
    : QTextDocument(parent), source(std::move(answer)) {
    setUndoRedoEnabled(false);
    setDocumentMargin(20);
    setHtml(html);
}

QVariant PageText::nothing(int type) {
    if (type != ImageResource) return QString();
    QPixmap empty(1, 1);
    empty.fill(Qt::transparent);
    return empty;
}
