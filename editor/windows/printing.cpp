/*
 * Prints the text of a pane page by page in the pane's own font. printText asks for the printer
 * and the range, then printOn measures the font for that printer, turns the range into lines by
 * planFor and draws them under a progress dialog. Page numbers depend on the lines per page, so
 * the plan can be made only after the measuring.
 */
#include "editor/windows/printing.h"

#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QProgressDialog>

#include "editor/text/print_plan.h"
#include "editor/text/text_columns.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/text_edit.h"
#include "windows/engine_text.h"

namespace {

PrintPlan planFor(const QPrinter& printer, const EditableText& text, std::size_t linesPerPage) {
    std::size_t lineCount = text.Lines().Count();
    if (printer.printRange() == QPrinter::Selection) return planSelection(text.Selection(), linesPerPage);
    // A first page of 0 means that no range was entered, and the whole text is printed.
    if (printer.printRange() == QPrinter::PageRange && printer.fromPage() > 0)
        return planPages(lineCount, linesPerPage, std::size_t(printer.fromPage()),
                         std::size_t(printer.toPage()));
    return planAll(lineCount, linesPerPage);
}

}  // namespace

void printText(MainFrame& frame, TextEdit& pane, const QString& name) {
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(name);
    QPrintDialog dialog(&printer, &frame);
    // The choice of printing the selection is offered only if there is one.
    dialog.setOption(QAbstractPrintDialog::PrintSelection, !pane.Text().Selection().IsEmpty());
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    if (dialog.exec() == QDialog::Accepted && !printOn(printer, frame, pane))
        frame.Bars().ShowPrompt("The text was not printed to its end.");
}

bool printOn(QPrinter& printer, MainFrame& frame, TextEdit& pane) {
    // Measured for the printer, whose resolution differs from the screen's. All sizes below are in
    // its units.
    QFontMetricsF metrics(pane.font(), &printer);
    // A height of 6600 and a spacing of 100 give 66 - 2 = 64 lines. At least one line is kept, as
    // the page number is found by dividing by this.
    auto linesPerPage = std::size_t(std::max(1, int(printer.height() / metrics.lineSpacing()) - 2));
    // A width of 4800 and an x of 60 give 80 columns. Longer lines are cut there, not wrapped.
    auto columns = std::size_t(std::max(1.0, printer.width() / metrics.horizontalAdvance(u'x')));
    PrintPlan plan = planFor(printer, pane.Text(), linesPerPage);
    // The chosen pages lie behind the end of the text. The message has told the user, so true
    // avoids a second one in printText.
    if (plan.PageCount() == 0) {
        std::size_t lastPage = planAll(pane.Text().Lines().Count(), linesPerPage).PageCount();
        frame.Ask().ShowMessage(QString("The text ends on page %1.").arg(lastPage));
        return true;
    }

    QPainter painter;
    if (!painter.begin(&printer)) return false;
    painter.setFont(pane.font());
    QProgressDialog progress(&frame);
    progress.setWindowTitle("Print Status");
    progress.setWindowModality(Qt::WindowModal);
    progress.setRange(0, int(plan.PageCount()));
    for (std::size_t line = plan.firstLine, row = 0; line < plan.endLine; line++, row++) {
        // A new page starts only when a further line needs it, so a full last page isn't followed
        // by a blank one.
        if (row == linesPerPage) {
            row = 0;
            if (!printer.newPage()) return false;
        }
        if (row == 0) {
            std::size_t number = (line - plan.firstLine) / linesPerPage;
            progress.setLabelText(QString("Print page %1 of %2.").arg(number + 1).arg(plan.PageCount()));
            // For a modal dialog setValue also processes events, so a click on Cancel is known to
            // the next line.
            progress.setValue(int(number));
            if (progress.wasCanceled()) {
                printer.abort();
                return false;
            }
        }
        // Tabs become blanks before the cut, so that the columns count as they are seen.
        const std::string text = withBlanksForTabs(pane.Text().Lines()[line].text).substr(0, columns);
        // The point is the baseline of the text, so row 0 is drawn one line spacing down.
        painter.drawText(QPointF(0, metrics.lineSpacing() * qreal(row + 1)), fromEngineText(text));
    }
    return painter.end();
}
