// Finds the figures in the text of a web page.
#pragma once
#include <QSize>
#include <QString>

#include <vector>

struct Element {
    QString reference;  // as the page gives it
    QSize size;
};

// Puts a blank picture of its size in the place of each <object> and <embed> that names a figure.
// The picture of element N is called "figure:N". Those past the twentieth show what the page
// offers to browsers without the plug-in.
std::vector<Element> takeElements(QString& html);
