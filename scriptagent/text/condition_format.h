#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "reporting/databases/query/query_conditions.h"

// The logical expression of a query's conditions in scripts, such as (#1 AND #2) OR #3, where #1 is the first
// condition.

struct ConditionFormat {
    std::optional<reporting::ConditionNode> root;  // nothing: a syntax error
    std::string error;
};

ConditionFormat parseConditionFormat(std::string_view text, std::size_t conditionCount);

std::string conditionFormatOf(const reporting::QueryConditions& conditions);  // empty: there are none
