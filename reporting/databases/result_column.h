#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "reporting/databases/date_pattern.h"
#include "reporting/databases/value.h"
#include "reporting/universe/object_format.h"

namespace reporting {

enum class ValueType : std::uint8_t { number = 1, text = 2, date = 3 };

// The values that a result has for one of its columns, in the order of the rows. They lie side by side in the
// form of their type, so that a million rows fit in memory.
class ResultColumn {
public:
    ResultColumn(std::string_view columnName, ValueType columnType);

    const std::string& Name() const { return name; }
    ValueType Type() const { return type; }
    std::size_t Count() const { return missing.size(); }
    bool IsMissing(std::size_t row) const { return missing[row]; }
    Value At(std::size_t row) const;
    std::string_view TextAt(std::size_t row) const;  // of a column of texts, without a copy

    void AppendMissing();
    // Appends a value as a database writes it. False, and nothing appended: it isn't of the column's type.
    bool Append(std::string_view text);
    // Afterwards row i holds what row order[i] held.
    void Reorder(const std::vector<std::size_t>& order);

    ObjectFormat format;                 // how reports show the values
    std::optional<DatePattern> dates{};  // how the database writes them; nothing: by its own type for dates

private:
    // All texts in one, and where each ends.
    struct Texts {
        std::string characters;
        std::vector<std::size_t> ends;
    };
    using WholeNumbers = std::vector<std::int64_t>;  // until the first number that isn't whole
    using Numbers = std::vector<double>;
    using Dates = std::vector<DateTime>;

    void AppendNumber(const Value& number);
    void AppendCharacters(std::string_view text);

    std::string name;
    ValueType type;
    std::variant<WholeNumbers, Numbers, Dates, Texts> values;
    std::vector<bool> missing;
};

}  // namespace reporting
