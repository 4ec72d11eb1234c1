#include <QApplication>
#include <QPrintPreviewDialog>
#include <QPrintPreviewWidget>
#include <QTimer>

#include "designeragent/windows/universe_pages.h"
#include "tests/designer/plinth_test.h"

using enum DesignerCommand;

class PrintingTest : public PlinthTest {};

TEST_F(PrintingTest, LaysThePagesOutAnewWhenTheyAreTurned) {
    frame->Settings().printFlags = -1;  // all there is
    int portrait = UniversePages(Document().Universe(), frame->Settings()).Count();
    int shown = 0, turned = 0;
    QTimer::singleShot(0, [&] {
        auto* preview = qobject_cast<QPrintPreviewDialog*>(QApplication::activeModalWidget());
        auto* pages = preview->findChild<QPrintPreviewWidget*>();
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

TEST_F(PrintingTest, RefusesPaperWithoutRoom) {
    UniversePages pages(Document().Universe(), frame->Settings());
    int count = pages.Count();
    PageSetup tiny{.width = 3000, .height = 3000};
    EXPECT_THROW(pages.UsePaper(tiny), std::runtime_error);
    EXPECT_EQ(pages.Count(), count);
}
