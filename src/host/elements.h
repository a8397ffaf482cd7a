// Finds the figures in the text of a web page.
#pragma once
#include <QSize>
#include <QString>

#include <vector>

struct Element {
    QString reference;  // as the page gives it
    QSize size;
};

// What the blank picture is called that keeps room for it in the page.
inline QString pictureOf(std::size_t element) {
    return QString("figure:%1").arg(element);
}

// Puts a blank picture of its size in the place of each <object> and <embed> that names a figure.
// Those past the twentieth show what the page offers to browsers without the plug-in.
std::vector<Element> takeElements(QString& html);
