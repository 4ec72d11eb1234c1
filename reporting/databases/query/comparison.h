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

namespace reporting {

// What a condition compares: an expression in SQL with the name and type of its object.
struct ComparedObject {
    std::string name;
    std::string expression;
    ValueType type = ValueType::text;
    const DatabaseProduct& product = productNamed("");
    std::optional<DatePattern> dates{};  // how its database keeps dates; nothing: by its own type for them
};

// Read what users write in another way than databases, such as 9/1/2023 and 1,5. Nothing: it is another text.
struct ValueReaders {
    std::function<std::optional<DateTime>(std::string_view text)> date{};
    std::function<std::optional<double>(std::string_view text)> number{};
};

// Whether a text with ";" stands for several values there. No number or date has one, but texts may.
bool takesList(ConditionOperator comparison, ValueType type);

// The comparison in SQL. The values come from outside: each is read by the object's type and written so that
// it can't be anything else. Nothing else puts such values into SQL. A day stands for all its moments, and a
// time for its whole second. Throws a QueryError when a value is of another type, missing or too much.
std::string comparisonText(const ComparedObject& object, ConditionOperator comparison,
                           const std::vector<std::string>& values, const ValueReaders& readers = {});

}  // namespace reporting
