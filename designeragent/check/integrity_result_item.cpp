/*
 * Turns the findings of an integrity check into text, one line each, by a recursive walk that puts
 * a parent before its children.
 */
#include "designeragent/check/integrity_result_item.h"

#include <algorithm>

#include "platform/lists_in_words.h"

namespace {

void write(const std::vector<IntegrityResultItem>& findings, std::size_t level, std::string& text) {
    for (const IntegrityResultItem& finding : findings) {
        std::string line = finding.text;  // databases and SQL texts may bring line ends
        // A line end within a finding would break the indentation that shows its level. A carriage
        // return with a line feed becomes two blanks.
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
