#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/database_product.h"
#include "reporting/databases/date_pattern.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/result_column.h"
#include "reporting/universe/structure_elements.h"

namespace reporting {

// The left side of a comparison: the SQL expression of an object, with its name and type.
struct ComparedObject {
    std::string name;
    std::string expression;
    ValueType type = ValueType::text;
    const DatabaseProduct& product = productNamed("");
    std::optional<DatePattern> dates{};  // format of dates that the database keeps as texts
    // The type of the column that the expression gives as it is. Nothing: the expression computes its values.
    std::optional<ColumnType> column{};
};

// Read values in the user's own notation, such as 9/1/2023 and 1,5. Nothing: the text has another form.
struct ValueReaders {
    std::function<std::optional<DateTime>(std::string_view text)> date{};
    std::function<std::optional<double>(std::string_view text)> number{};
};

// Whether ";" separates values in an operand. Comparisons of texts with a single value take it as a
// character.
bool takesList(ConditionOperator comparison, ValueType type);

// The comparison in SQL. Its values are untrusted: each is read by the object's type and written as a
// literal. No other function puts such values into SQL. A day includes all its times, and a time its whole
// second. Throws a QueryError when a value has another type, or when there are too few or too many.
std::string comparisonText(const ComparedObject& object, ConditionOperator comparison,
                           const std::vector<std::string>& values, const ValueReaders& readers = {});

}  // namespace reporting
