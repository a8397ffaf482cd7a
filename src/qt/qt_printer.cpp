#include "qt/qt_printer.h"

#include "base/files.h"
#include "qt/qt_graf_port.h"
#include "qt/text.h"
#include "rendering/drawing_time.h"

#include <QApplication>
#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QTemporaryFile>

namespace tirva {

namespace {

page_setup setup_of(const QPageLayout& layout) {
    const QRectF sheet = layout.fullRect(QPageLayout::Point);
    const QMarginsF margins = layout.margins(QPageLayout::Point);
    return {.width = sheet.width(),
            .height = sheet.height(),
            .left = margins.left(),
            .top = margins.top(),
            .right = margins.right(),
            .bottom = margins.bottom(),
            .landscape = layout.orientation() == QPageLayout::Landscape};
}

QRectF rect_of(const paper_area& area) {
    return {area.x, area.y, area.width, area.height};
}

struct QtPaper : Paper {
    QtPaper(QPainter& p, const page_setup& s) : painter(p), sheet(s) {
        const double dots = painter.device()->logicalDpiX() / 72.;
        painter.scale(dots, dots);
        painter.translate(sheet.left, sheet.top);
        painter.setRenderHint(QPainter::LosslessImageRendering);  // else JPEG
        painter.setPen(QPen(Qt::black, 0.5, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    }

    page_setup setup() const override { return sheet; }

    void drawImage(const TMUniversalBitmap& image, const paper_area& area) override {
        painter.drawImage(rect_of(area), static_cast<const QtBitmap&>(image).image);
    }

    void drawBox(const paper_area& area, TMCOLOR fill) override {
        painter.setBrush(QColor::fromRgb(fill));
        painter.drawRect(rect_of(area));
    }

    void drawString(RPoint baseline, std::string_view text, double size, double room,
                    text_end end) override {
        const QFont font = qt_font({.size = 100});  // sizes are whole: a large one, scaled down
        const double scale = size / font.pixelSize();
        const QFontMetricsF metrics(font);
        const QString line =
            metrics.elidedText(QString::fromUtf8(text.data(), qsizetype(text.size())).simplified(),
                               Qt::ElideRight, room / scale);
        painter.save();
        painter.translate(baseline.x, baseline.y);
        painter.scale(scale, scale);
        painter.setFont(font);
        painter.drawText(QPointF(end == text_end::right ? -metrics.horizontalAdvance(line) : 0, 0),
                         line);
        painter.restore();
    }

    QPainter& painter;
    const page_setup sheet;
};

// False when the user gives up.
bool ask(QPrinter& printer) {
    QPointer dialog = new QPrintDialog(&printer, QApplication::activeWindow());
    dialog->setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintShowPageSize |
                       QPrintDialog::PrintCollateCopies);
    const bool accepted = dialog->exec() && dialog;  // its parent may take it along
    delete dialog;
    return accepted;
}

print_result print_pages(QPrinter& printer, const print_job& job, print_result failed) {
    const page_setup setup = setup_of(printer.pageLayout());
    printer.setFullPage(true);
    QPainter painter;
    if (!painter.begin(&printer)) return failed;
    QtPaper paper(painter, setup);
    for (int page = 0; page < job.pages; ++page) {
        if (page > 0 && !printer.newPage()) return failed;
        const drawing_time time(drawing_time::ON_PAPER);
        job.draw(paper, page);
        if (!drawing_time::was_up()) continue;
        printer.abort();
        return print_result::too_heavy;
    }
    const bool done = painter.end() && printer.printerState() != QPrinter::Error;
    return done ? print_result::printed : failed;
}

// Qt says nothing of a full disk, and would destroy the former file first.
print_result print_into(const QString& file, QPrinter& printer, const print_job& job) {
    QTemporaryFile draft(QDir::temp().filePath("tirva.XXXXXX.pdf"));
    if (!draft.open()) return print_result::file_failed;
    printer.setOutputFileName(draft.fileName());
    const print_result result = print_pages(printer, job, print_result::file_failed);
    if (result != print_result::printed) return result;
    const QByteArray pdf = draft.readAll();
    const bool written = pdf.trimmed().endsWith("%%EOF") &&
                         write_file(file.toStdString(), {pdf.data(), std::size_t(pdf.size())});
    return written ? result : print_result::file_failed;
}

}  // namespace

QPageLayout& QtPrinter::layout() {
    if (chosen_layout.isValid()) return chosen_layout;
    QPageSize size = QPrinterInfo::defaultPrinter().defaultPageSize();
    if (!size.isValid())
        size = QLocale().measurementSystem() == QLocale::ImperialUSSystem ? QPageSize::Letter
                                                                          : QPageSize::A4;
    return chosen_layout =
               QPageLayout(size, QPageLayout::Portrait, {15, 15, 15, 15}, QPageLayout::Millimeter);
}

page_setup QtPrinter::pageSetup() {
    return setup_of(layout());
}

void QtPrinter::setLandscape(bool on) {
    layout().setOrientation(on ? QPageLayout::Landscape : QPageLayout::Portrait);
}

print_result QtPrinter::print(const print_job& job, const std::string& file) {
    QPrinter printer(QPrinter::HighResolution);
    const QString name = QString::fromStdString(job.name);
    if (!file.empty()) {
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(QString::fromStdString(file));
    } else if (!chosen_printer.isEmpty()) {
        printer.setPrinterName(chosen_printer);
    } else if (!folder.isEmpty() || printer.outputFormat() == QPrinter::PdfFormat) {
        printer.setOutputFileName(QDir(folder.isEmpty() ? QDir::homePath() : folder)
                                      .filePath(QFileInfo(name).completeBaseName() + ".pdf"));
    }
    printer.setDocName(name);
    printer.setCreator("Tirva");
    printer.setPageLayout(layout());
    if (file.empty() && !ask(printer)) return print_result::cancelled;

    const page_setup setup = setup_of(printer.pageLayout());
    if (setup.calculatePrintWidth() < LEAST_PRINTED || setup.calculatePrintHeight() < LEAST_PRINTED)
        return print_result::no_room;
    chosen_layout = printer.pageLayout();
    const QString pdf = printer.outputFileName();
    chosen_printer = pdf.isEmpty() ? printer.printerName() : "";
    if (pdf.isEmpty()) return print_pages(printer, job, print_result::printer_failed);
    folder = QFileInfo(pdf).absolutePath();
    return print_into(pdf, printer, job);
}

}  // namespace tirva
