#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "designeragent/print/print_lines.h"
#include "reporting/universe/open_loops.h"

// A line of an integrity report, with the lines below it.
struct IntegrityResultItem {
    std::string text{};
    reporting::ElementReference element{};  // that the line is about; id 0: none
    reporting::JoinLoop loop{};             // joins of the loop that the line is about
    std::vector<IntegrityResultItem> children{};
};

struct IntegrityReport {
    std::vector<IntegrityResultItem> groups;
    std::size_t count = 0;       // of findings
    bool isComplete = false;     // false: it was stopped, or the database couldn't be reached
    bool hasNoDatabase = false;  // no connection could be opened
};

// "Joins: nothing found", "Joins: 1 finding", "Joins: 3 findings".
std::string summaryOf(const std::string& group, std::size_t count);

// A line for each finding, indented by two blanks for each level below the groups.
std::string textOf(const IntegrityReport& report);

// Writes the report to pages.
void printReport(const IntegrityReport& report, PrintLines& lines);
