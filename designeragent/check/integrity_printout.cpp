#include "designeragent/check/integrity_printout.h"

template <class Items>
static void printItems(const Items& items, int indent, PrintLines& lines) {
    for (const IntegrityResultItem& item : items) {
        lines.AddText({.text = item.text, .indent = indent, .size = 8});
        printItems(item.children, indent + 1, lines);
    }
}

void printReport(const std::deque<IntegrityResultItem>& groups, PrintLines& lines) {
    lines.AddText({.text = "Integrity check", .style = PrintStyle::title});
    lines.AddBlankLine();
    lines.AddBlankLine();
    printItems(groups, 1, lines);
}
