// Printing, Page Layout and Whole Page; PDF files are judged by poppler.
#include "commands/printing.h"

#include "base/files.h"
#include "base/meanwhile.h"
#include "base/strings.h"
#include "commands/page_layout.h"
#include "files/management.h"
#include "files/picture.h"
#include "platform/commands.h"
#include "qt/qt_dialog_items.h"
#include "qt/qt_graf_port.h"
#include "support/figure_fixture.h"
#include "support/figure_in_a_page.h"
#include "support/other_programs.h"
#include "support/temporary_folder.h"

#include <QAbstractButton>
#include <QApplication>
#include <QImage>
#include <QKeyEvent>

#include <filesystem>

namespace tirva {
namespace {

// As soon as the next dialog waits: gets its drawing page, and a way to push its buttons.
void in_overview(const auto& act) {
    QTimer::singleShot(0, [act] {
        QtDialogItems items(QApplication::activeModalWidget());
        act(*items.getDlgItem(ITEM_OVERVIEW),
            [&](int item) { static_cast<QAbstractButton*>(items.getDlgItem(item))->click(); });
    });
}

struct Printing : FigureInAPage, FigureBuilder {
    temporary_folder folder;
    const std::string pdf = folder / "page.pdf";
    QtSystem& system = static_cast<QtSystem&>(*sys);

    Printing() { system.unattended = true; }

    void print_to(const std::string& file) {
        system.printer_file = file;
        engine().commandeMenu(CMD_PRINT);
    }
    // As another program shows the page: 50 pixels are a centimetre.
    QImage printed() { return QImage::fromData(output_of("pdftoppm", {"-r", "127", pdf.c_str()})); }
    // From the middle of the page, millimetres.
    QRect ink() {
        const QImage sheet = printed();
        QRect all;
        for (int y = 0; y < sheet.height(); ++y)
            for (int x = 0; x < sheet.width(); ++x)
                if (qGray(sheet.pixel(x, y)) < 200) all |= QRect(x, y, 1, 1);
        const QRectF r = all.translated(-sheet.rect().center());
        return QRectF(r.topLeft() / 5, r.size() / 5).toRect();
    }
    // Without its ends; centimetres from the middle of the view.
    object* segment(double x1, double y1, double x2, double y2) {
        const TMRECT seen = page->figureView()->intBounds();
        auto end = [&](double x, double y) {
            object* made = point((seen.left + seen.right) / 2 + x * screen.PixelPerCm,
                                 (seen.top + seen.bottom) / 2 + y * screen.PixelPerCm);
            made->settings.visible = false;
            return made;
        };
        return make(classe_segment, {end(x1, y1), end(x2, y2)});
    }
};

void expect_near(const QRect& found, const QRect& wanted) {
    EXPECT_NEAR(found.x(), wanted.x(), 1);
    EXPECT_NEAR(found.y(), wanted.y(), 1);
    EXPECT_EQ(found.width(), wanted.width());
    EXPECT_EQ(found.height(), wanted.height());
}

TEST_F(Printing, KeepsCentimetresAndLeavesTheFigureAlone) {
    object* selected = segment(0, 0, 5, 0);
    segment(0, 0, 0, 12);  // beyond the view
    build.info->selection->push_back({selected});
    const TMRECT seen = page->figureView()->intBounds();
    const figure_change modified = build.info->modified;
    print_to(pdf);
    expect_near(ink(), {0, 0, 50, 120});
    EXPECT_EQ(read_file(pdf)->find("DCTDecode"), std::string::npos);  // JPEG
    EXPECT_EQ(page->figureView()->intBounds().top, seen.top);
    EXPECT_EQ(build.info->selection->size(), 1u);
    EXPECT_EQ(build.info->modified, modified);
    EXPECT_FALSE(printingInProgress());
}

// The view is wider than an upright sheet.
TEST_F(Printing, AsksBeforeTheSheetCutsAnObject) {
    window.resize(1300, 700);
    page->resize(1300, 700);
    run_deferred();
    const double half = page->figureView()->width() / 2. / screen.PixelPerCm;
    ASSERT_GT(half, 13);
    make(classe_droite, {segment(-1, 0, 1, 0)->parents[0], segment(-1, 1, 1, 1)->parents[0]}, 1);
    print_to(pdf);
    EXPECT_TRUE(read_file(pdf)) << "a line has no end";

    segment(0, 2, 12, 2);
    const std::string other = folder / "other.pdf";
    print_to(other);
    EXPECT_FALSE(read_file(other)) << "nobody agreed";
    system.answers = {"OK"};
    print_to(other);
    EXPECT_TRUE(read_file(other));

    system.setLandscape(true);
    print_to(folder / "turned.pdf");
    EXPECT_TRUE(read_file(folder / "turned.pdf"));
}

TEST_F(Printing, LooksTheSameInPresentationMode) {
    segment(0, 0, 5, 2)->settings.graph_type = 3;
    object* text = make(classe_text, {});
    text->text()->text = "Hello";
    print_to(pdf);
    const QImage plain = printed();
    engine().commandeMenu(CMD_PRESENTATION);
    print_to(pdf);
    const QImage in_presentation = printed();
    engine().commandeMenu(CMD_PRESENTATION);
    EXPECT_FALSE(plain.isNull());
    EXPECT_EQ(in_presentation, plain);
}

TEST_F(Printing, TheReplayMarkerReachesNeitherPaperNorPicture) {
    segment(0, 0, 1, 0)->settings.visible = false;
    FigureView* shown = page->figureView();
    shown->InvalidateRect(nullptr);
    const QPoint marker(7, shown->height() - 8);
    ASSERT_LT(qGray(shown->grab().toImage().pixel(marker)), 100);
    EXPECT_EQ(static_cast<QtBitmap&>(*figure_picture(shown)).image.pixelColor(marker), Qt::white);
    const TMRECT seen = shown->intBounds();
    shown->printRect = {seen.left, seen.bottom, seen.left, seen.bottom};
    print_to(pdf);
    EXPECT_FALSE(printed().isNull());
    EXPECT_TRUE(ink().isEmpty());
}

TEST_F(Printing, GivesWhatLiesInTheFrameOfThePageLayout) {
    segment(0, 0, 5, 0);
    segment(0, 0, 0, 2);
    build.info->name = "plan.fig";
    auto lay_out = [&](int centimetres_right, int end, int checked) {
        in_overview([&](QWidget& drawing_page, const auto& push) {
            push(checked);
            for (int i = 0; i < centimetres_right; ++i) {
                QKeyEvent right(QEvent::KeyPress, Qt::Key_Right, Qt::NoModifier);
                QCoreApplication::sendEvent(&drawing_page, &right);
            }
            push(end);
        });
        engine().commandeMenu(CMD_PAGE_LAYOUT);
    };
    lay_out(3, IDOK, ITEM_ORIENTATION);
    lay_out(9, IDCANCEL, ITEM_ORIENTATION);
    page->figureView()->SetOriginDD(900, 900);  // the sheet stays
    print_to(pdf);
    expect_near(ink(), {-30, 0, 50, 20});
    EXPECT_GT(printed().width(), printed().height());

    system.printer_file = pdf;
    lay_out(0, ITEM_PRINT, ITEM_FILE_TITLE);
    EXPECT_EQ(output_of("pdftotext", {pdf.c_str(), "-"}).trimmed(), "plan.fig");
}

TEST_F(Printing, TheViewGoesWhereItsFrameIsDraggedOnTheWholePage) {
    const TMRECT seen = page->figureView()->intBounds();
    in_overview([&](QWidget& drawing_page, const auto& push) {
        auto mouse = [&](QEvent::Type what, QPointF at) {
            QMouseEvent event(what, at, at, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
            QCoreApplication::sendEvent(&drawing_page, &event);
        };
        for (const QPoint from : {QPoint(9, 9), drawing_page.rect().center()}) {  // beside, on it
            mouse(QEvent::MouseButtonPress, from);
            mouse(QEvent::MouseMove, from + QPoint(30, -900));
            mouse(QEvent::MouseButtonRelease, from + QPoint(30, -900));
        }
        push(IDOK);
    });
    engine().commandeMenu(CMD_WHOLE_PAGE);
    EXPECT_EQ(page->figureView()->intBounds().left, seen.left + 400);
    EXPECT_EQ(page->figureView()->intBounds().top, build.FullDrawingPage.top);
}

TEST_F(Printing, PagesCarryRealText) {
    system.printer_file = pdf;
    EXPECT_TRUE(print({"steps", 3, [](Paper& paper, int page) {
                           paper.drawString({0, 12}, "étape " + std::to_string(page), 12, 200);
                       }}));
    EXPECT_EQ(output_of("pdftotext", {pdf.c_str(), "-"}).replace("\n", ""),
              "étape 0\fétape 1\fétape 2\f");
}

TEST_F(Printing, AFileThatCannotBeWrittenIsReportedAndCancelIsNot) {
    engine().commandeMenu(CMD_PRINT);
    EXPECT_TRUE(system.unanswered.empty());
    print_to(folder / "no such folder" / "page.pdf");
    print_to(folder);
    EXPECT_EQ(system.unanswered, std::vector(2, filewritefailedstr));
}

TEST_F(Printing, AFigureThatIsTooHeavyIsNeitherPrintedNorExportedInPart) {
    struct : QtSystem {
        std::uint32_t now = 0;
        std::uint32_t processorTime() override { return now += 20'000; }
    } slow;
    slow.unattended = true;
    slow.printer_file = pdf;
    segment(0, 0, 5, 0);
    const meanwhile working(sys, &slow);
    engine().commandeMenu(CMD_PRINT);
    EXPECT_FALSE(SaveToFile(page->figureView(), SAVE_MODE_PNG, nullptr, folder / "a.png"));
    EXPECT_FALSE(SaveToFile(page->figureView(), SAVE_MODE_HTML, nullptr, folder / "a.html"));
    EXPECT_EQ(slow.unanswered, std::vector(3, too_heavy_str));
    EXPECT_TRUE(std::filesystem::is_empty(folder));
}

TEST_F(Printing, TheSheetIsCentredAndStaysOnTheDrawingPage) {
    screen.PixelPerCm = 72 / 2.54;
    auto corners = [](const TMRECT& r) { return std::array{r.left, r.top, r.right, r.bottom}; };
    const TMRECT seen{-450, -300, 450, 300};
    sheet letter = sheet_on(seen, {612, 792, 72, 72, 72, 72});
    EXPECT_EQ(corners(letter.frame), (std::array{-234, -324, 234, 324}));
    letter.move_to({9000, -9000});
    EXPECT_EQ(corners(letter.paper()), (std::array{2000 - 612, -2000, 2000, -2000 + 792}));

    sheet poster = sheet_on({1000, 1000, 1200, 1200}, {1000, 5000, 0, 0, 0, 0});
    poster.move_to({0, 0});
    EXPECT_EQ(corners(poster.frame), (std::array{-500, -2500, 500, 2500}));
}

}  // namespace
}  // namespace tirva
