// The system's print dialog and its printers, of which a PDF file is one.
#pragma once
#include "platform/paper.h"

#include <QPageLayout>
#include <QString>

namespace tirva {

// What the user chose lasts until the program ends.
class QtPrinter {
public:
    page_setup pageSetup();
    void setLandscape(bool on);
    // Asks where to print, unless a PDF file is given.
    print_result print(const print_job& job, const std::string& file);

private:
    QPageLayout& layout();

    QPageLayout chosen_layout;  // invalid until first needed: asking for printers takes time
    QString chosen_printer;     // empty: the system's own
    QString folder;             // of the last PDF file
};

}  // namespace tirva
