#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/universe/open_loops.h"

// One line of what an integrity check tells, with the lines below it.
struct IntegrityResultItem {
    std::string text{};
    reporting::ElementReference element{};  // that it speaks of; without an id: none
    reporting::JoinLoop loop{};             // the joins of the loop that it speaks of
    std::vector<IntegrityResultItem> children{};
};

struct IntegrityReport {
    std::vector<IntegrityResultItem> groups;
    std::size_t count = 0;       // of what was found
    bool isComplete = false;     // false: it was stopped, or the database couldn't be reached
    bool hasNoDatabase = false;  // nobody could connect to it
};

// "Joins: nothing found", "Joins: 1 finding", "Joins: 3 findings".
std::string summaryOf(const std::string& group, std::size_t count);

// A line for each finding, with two blanks for each level below the groups.
std::string textOf(const IntegrityReport& report);
