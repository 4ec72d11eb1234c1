/*
 * Prints macros into a PDF file in the fixture's folder and counts the pages by searching the
 * file's bytes. The tests cover a long text, a selection of it, and a range of pages behind the
 * end of a short text.
 */
#include "editor/windows/printing.h"

#include <QPrinter>
#include <filesystem>

#include "editor_windows/editor_fixture.h"

namespace {

class PrintingTest : public EditorTest {
protected:
    std::size_t PrintedPages(QPrinter::PrintRange range) {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFileName(QString::fromStdString(folder.Path("printed.pdf")));
        printer.setPrintRange(range);
        EXPECT_TRUE(printOn(printer, frame, Editor().Pane()));
        std::string file = folder.Read("printed.pdf");
        std::size_t pages = 0;
        // The line break in the pattern keeps "/Type /Pages", the node above the pages, out of the
        // count. Stepping on by one keeps the search from finding the same place again.
        for (std::size_t place = 0; (place = file.find("/Type /Page\n", place)) != std::string::npos; place++)
            pages++;
        return pages;
    }
};

TEST_F(PrintingTest, FillsPageAfterPage) {
    std::string text;
    for (int line = 1; line <= 300; line++) text += "Print " + std::to_string(line) + '\n';
    Open("long.orx", text);
    EXPECT_GT(PrintedPages(QPrinter::AllPages), 2u);
    Editor().Pane().Select({{100, 0}, {103, 2}});
    EXPECT_EQ(PrintedPages(QPrinter::Selection), 1u);
}

TEST_F(PrintingTest, PrintsNoBlankPageBehindTheText) {
    Open("short.orx", "Print 1\n");
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(QString::fromStdString(folder.Path("printed.pdf")));
    printer.setPrintRange(QPrinter::PageRange);
    // One line fills no second page, so pages 2 to 3 must give a message and no file.
    printer.setFromTo(2, 3);
    EXPECT_TRUE(printOn(printer, frame, Editor().Pane()));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("printed.pdf")));
    EXPECT_EQ(user.messages, QStringList("The text ends on page 1."));
}

}  // namespace
