/*
 * Gives an integrity report its two forms, plain text and printed lines. Both walk the tree of
 * findings recursively, a parent before its children, and indent by depth. summaryOf makes the
 * heading of a group from its count.
 */
#include "designeragent/check/integrity_report.h"

#include <algorithm>

#include "platform/lists_in_words.h"

namespace {

void write(const std::vector<IntegrityResultItem>& findings, std::size_t level, std::string& text) {
    for (const IntegrityResultItem& finding : findings) {
        std::string line = finding.text;  // error messages and SQL texts can have several lines
        // Keeps each finding on one line of the text; otherwise the rest of a long message would
        // lose its indentation and look like a finding of its own.
        std::ranges::replace_if(
            line, [](char c) { return c == '\n' || c == '\r'; }, ' ');
        text += std::string(2 * level, ' ') + line + '\n';
        write(finding.children, level + 1, text);
    }
}

}  // namespace

std::string summaryOf(const std::string& group, std::size_t count) {
    if (count == 0) return group + ": nothing found";
    return group + ": " + platform::countText(count, "finding", "findings");
}

std::string textOf(const IntegrityReport& report) {
    std::string text;
    write(report.groups, 0, text);
    return text;
}

static void printItems(const std::vector<IntegrityResultItem>& items, int indent, PrintLines& lines) {
    for (const IntegrityResultItem& item : items) {
        int linesBelow = item.children.empty() ? 0 : 1;
        lines.AddText({.text = item.text, .indent = indent, .size = 8, .linesBelow = linesBelow});
        printItems(item.children, indent + 1, lines);
    }
}

void printReport(const IntegrityReport& report, PrintLines& lines) {
    lines.AddText({.text = "Integrity check", .style = PrintStyle::title});
    lines.AddBlankLine();
    lines.AddBlankLine();
    // The groups begin at indent 1, which sets them off from the title.
    printItems(report.groups, 1, lines);
}
