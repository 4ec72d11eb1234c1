/*
 * Lays out an integrity report for printing: a title, two blank lines, then the findings as a
 * tree.
 */
#include "designeragent/check/integrity_printout.h"

static void printItems(const std::vector<IntegrityResultItem>& items, int indent, PrintLines& lines) {
    for (const IntegrityResultItem& item : items) {
        // Sets a line that has others below it apart from them.
        int linesBelow = item.children.empty() ? 0 : 1;
        lines.AddText({.text = item.text, .indent = indent, .size = 8, .linesBelow = linesBelow});
        printItems(item.children, indent + 1, lines);
    }
}

void printReport(const IntegrityReport& report, PrintLines& lines) {
    lines.AddText({.text = "Integrity check", .style = PrintStyle::title});
    lines.AddBlankLine();
    lines.AddBlankLine();
    printItems(report.groups, 1, lines);
}
