/*
 * Connects the commands for paper, preview and printing with the pages of a universe. Preview and
 * print both lay out the pages first and end in PrintOn, which fits them to the paper of the
 * printer and limits the page range. From there the pages go to the printer, or through writePdf
 * when the output is a file. The paper chosen in the page setup is kept in the definition of the
 * universe, so it is changed by a document command.
 */
#include "designeragent/windows/print/universe_printing.h"

#include <QApplication>
#include <QMainWindow>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrintPreviewDialog>
#include <QPrinter>
#include <QProgressDialog>

#include "designeragent/windows/print/page_layout.h"
#include "designeragent/windows/print/universe_pages.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/application/exporting.h"
#include "reporting/application/progress.h"

UniversePrinting::UniversePrinting(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    using enum DesignerCommand;
    // The commands keep a pointer to this object, so it must stay at its address as long as they
    // can be run.
    universe.commands.Add(choosePaper, [this] { ChoosePaper(); });
    universe.commands.Add(printPreview, [this] { ShowPreview(); });
    universe.commands.Add(print, [this] {
        // The layout comes before the print dialog, so a universe with nothing to print is
        // reported before the user chooses a printer.
        UniversePages pages = LayOut();
        Print(pages, QString::fromStdString(universe.Document().Name()));
    });
}

void UniversePrinting::ChoosePaper() {
    UniverseDocument& document = universe.Document();
    // This printer only carries the page layout into the dialog and back; nothing is printed on
    // it.
    QPrinter printer;
    printer.setPageLayout(pageLayoutOf(pageSetupOf(document.Universe())));
    QPageSetupDialog dialog(&printer, &universe.Frame().Window());
    if (dialog.exec() != QDialog::Accepted) return;
    PageSetup chosen = pageSetupFrom(printer.pageLayout());
    // Margins that leave no room are refused before the command runs, so they don't get into the
    // universe.
    chosen.RequireRoom();
    document.Run("Page Setup", [&](reporting::Universe& changed) {
        changed.ModifyDefinition(
            [&](reporting::UniverseDefinition& definition) { definition.pageSetup = chosen.ToText(); });
    });
}

UniversePages UniversePrinting::LayOut() const {
    // Lasts until the returned pages are built, as the result is constructed before local objects
    // are destroyed.
    reporting::BusyTime layingOut(universe.Frame().Progress());
    return {universe.Document().Universe(), universe.Frame().Settings()};
}

void UniversePrinting::ShowPreview() {
    UniversePages pages = LayOut();
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(QString::fromStdString(universe.Document().Name()));
    printer.setPageLayout(pageLayoutOf(pageSetupOf(universe.Document().Universe())));
    QPrintPreviewDialog preview(&printer, &universe.Frame().Window());
    preview.resize(universe.Frame().Window().size());
    // The preview asks for its pages again when the user changes the paper or its orientation. The
    // captured locals are still there, because exec returns only after the dialog has closed.
    QObject::connect(&preview, &QPrintPreviewDialog::paintRequested, &preview, [&](QPrinter* shown) {
        // An exception must not pass through Qt's signal delivery, so the work is wrapped here and
        // not around exec.
        universe.Frame().Attempt([&] { PrintOn(*shown, pages, preview); });
    });
    preview.exec();
}

void UniversePrinting::Print(UniversePages& pages, const QString& title) const {
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(title);
    printer.setPageLayout(pageLayoutOf(pageSetupOf(universe.Document().Universe())));
    QWidget* active = QApplication::activeWindow();  // may be the integrity report
    QWidget& asking = active ? *active : universe.Frame().Window();
    QPrintDialog dialog(&printer, &asking);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    if (dialog.exec() == QDialog::Accepted) PrintOn(printer, pages, asking);
}

// Uses the paper that the user has chosen in the print dialog.
void UniversePrinting::PrintOn(QPrinter& printer, UniversePages& pages, QWidget& window) const {
    // Does nothing if the paper is the one the pages were laid out for; otherwise their number may
    // change, so the range is worked out afterwards.
    pages.UsePaper(pageSetupFrom(printer.pageLayout()));
    // For a list such as "1, 3, 5-7" all pages are sent, and the print queue selects from them.
    bool isRange = printer.printRange() == QPrinter::PageRange && printer.toPage() > 0;
    // The range is cut to the pages there are. Of 5 pages, 2 to 9 becomes 2 to 5, while 7 to 9
    // leaves first at 7 and last at 5, which is refused below.
    int first = isRange ? std::max(1, printer.fromPage()) : 1;
    int last = isRange ? std::min(printer.toPage(), pages.Count()) : pages.Count();
    if (first > last) throw std::runtime_error("The last page is " + std::to_string(pages.Count()) + '.');
    QProgressDialog progress(&window);
    progress.setWindowModality(Qt::WindowModal);
    progress.setRange(first, last);
    // The progress window appears only if the printing is expected to take longer than a second.
    progress.setMinimumDuration(1000);
    auto printPages = [&](QPagedPaintDevice& device) {
        return pages.Print(device, first, last, [&](int page) {
            progress.setLabelText(QString("Print page %1 of %2.").arg(page).arg(last));
            // For a modal progress dialog setValue also handles waiting events, so that a click on
            // Cancel is noticed by the lines below.
            progress.setValue(page);
            if (progress.wasCanceled()) printer.abort();
            return !progress.wasCanceled();
        });
    };
    // When QPrinter fails to write a file, it leaves an incomplete one and reports no error.
    QString path = printer.outputFileName();
    // Stands before the printing, so that a refused path ends the work with nothing written.
    if (!path.isEmpty()) reporting::refuseLinkOutOfFolder(universe.Document().Folder(), path.toStdString());
    // An empty file name means a real printer. Both ways run the same printPages, since a printer
    // and a PDF writer are both paged devices.
    bool isWhole = path.isEmpty()
                       ? printPages(printer)
                       : writePdf(path, printer.docName(), pageSetupFrom(printer.pageLayout()), printPages);
    if (!isWhole) universe.Frame().ShowStatus(printer.docName() + " was not printed to its end.");
}
