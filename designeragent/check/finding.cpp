/*
 * Writes nested findings as indented text, and makes the heading of a group from its number of
 * findings.
 */
#include "designeragent/check/finding.h"

namespace {

void Write(const std::vector<Finding>& findings, std::size_t level, std::string& text) {
    for (const Finding& finding : findings) {
        // Two blanks for each level: a finding at level 2 begins with four.
        text += std::string(2 * level, ' ') + finding.text + '\n';
        Write(finding.children, level + 1, text);
    }
}

}  // namespace

std::string summaryOf(const std::string& group, std::size_t count) {
    if (count == 0) return group + ": nothing found";
    return group + ": " + std::to_string(count) + (count == 1 ? " finding" : " findings");
}

std::string textOf(const IntegrityReport& report) {
    std::string text;
    Write(report.groups, 0, text);
    return text;
}
