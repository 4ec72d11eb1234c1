/*
 * Compares page counts from the preview, from printed files and from UniversePages itself, and
 * checks that a failed layout or PDF leaves the former one in place. The preview command returns
 * only when its dialog is closed, so a test queues a timer first. That timer's function then works
 * inside the dialog's event loop and ends it with reject.
 */
#include <QApplication>
#include <QPrintPreviewDialog>
#include <QPrintPreviewWidget>
#include <QPrinter>
#include <QTimer>
#include <filesystem>

#include "designeragent/windows/print/page_layout.h"
#include "designeragent/windows/print/universe_pages.h"
#include "tests/designer/plinth_test.h"
#include "tests/file_size_limit.h"

using enum DesignerCommand;

class PrintingTest : public PlinthTest {};

TEST_F(PrintingTest, LaysThePagesOutAnewWhenTheyAreTurned) {
    DesignerSettings& settings = frame->Settings();
    settings.printsObjectDetails = settings.printsTableDetails = settings.printsJoinDetails = true;
    int portrait = UniversePages(Document().Universe(), frame->Settings()).Count();
    int shown = 0, turned = 0;
    QTimer::singleShot(0, [&] {
        auto* preview = qobject_cast<QPrintPreviewDialog*>(QApplication::activeModalWidget());
        auto* pages = preview->findChild<QPrintPreviewWidget*>();
        // The pages have to be laid out before pageCount can tell their number.
        pages->updatePreview();
        shown = pages->pageCount();
        pages->setLandscapeOrientation();
        turned = pages->pageCount();
        preview->reject();
    });
    frame->Execute(printPreview);
    EXPECT_EQ(shown, portrait);
    EXPECT_GT(turned, portrait);  // fewer lines fit on each
}

// The printer's queue picks the pages of a list such as "1, 3-4" out of all.
TEST_F(PrintingTest, LeavesOutPagesOnlyForARange) {
    // Prints through the dialog's own printer and signal, but into a PDF file, and returns the
    // number of pages found there.
    auto countPrinted = [&](QPrinter::PrintRange range) {
        QTimer::singleShot(0, [&] {
            auto* preview = qobject_cast<QPrintPreviewDialog*>(QApplication::activeModalWidget());
            QPrinter& printer = *preview->printer();
            printer.setOutputFileName(QString::fromStdString(folder.Path("Shop.pdf")));
            printer.setPrintRange(range);
            // From 2 to 2 is one page. The same limits are set for AllPages, where they must have
            // no effect.
            printer.setFromTo(2, 2);
            Q_EMIT preview->paintRequested(&printer);
            preview->reject();
        });
        frame->Execute(printPreview);
        // Each page in the file has one such entry, so their number is that of the pages.
        return QByteArray::fromStdString(folder.Read("Shop.pdf")).count("/MediaBox");
    };
    EXPECT_EQ(countPrinted(QPrinter::PageRange), 1);
    EXPECT_EQ(countPrinted(QPrinter::AllPages),
              UniversePages(Document().Universe(), frame->Settings()).Count());
}

TEST_F(PrintingTest, RefusesPaperWithoutRoom) {
    UniversePages pages(Document().Universe(), frame->Settings());
    int count = pages.Count();
    PageSetup tiny{.width = 3000, .height = 3000};
    EXPECT_THROW(pages.UsePaper(tiny), std::runtime_error);
    // The refused paper must not disturb the layout that was there before.
    EXPECT_EQ(pages.Count(), count);
}

TEST_F(PrintingTest, APdfReplacesAnotherOnlyWhenItIsWhole) {
    UniversePages pages(Document().Universe(), frame->Settings());
    const std::string path = folder.Path("Shop.pdf");
    // Printing goes on while the inner function returns true. With five pages and a pageCount of
    // 4, page 5 is refused and the whole write returns false.
    auto write = [&](int pageCount) {
        return writePdf(QString::fromStdString(path), "Shop", pageSetupOf(Document().Universe()),
                        [&](QPagedPaintDevice& device) {
                            return pages.Print(device, 1, pages.Count(),
                                               [&](int page) { return page <= pageCount; });
                        });
    };
    ASSERT_TRUE(write(pages.Count()));
    auto size = std::filesystem::file_size(path);
    folder.Write("Shop.pdf", "an older one");
    EXPECT_FALSE(write(pages.Count() - 1));
    {
        // The limit is 100 bytes short of a whole file, so writing fails near the end. It lasts
        // for this block only.
        FileSizeLimit lacksEnd(size - 100);
        EXPECT_THROW(write(pages.Count()), std::runtime_error);
    }
    EXPECT_EQ(folder.Read("Shop.pdf"), "an older one");
}
