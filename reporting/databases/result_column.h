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

// A column of a result. Its values are stored in an array of their own type, so that a million rows fit in
// memory.
class ResultColumn {
public:
    ResultColumn(std::string_view columnName, ValueType columnType);

    const std::string& Name() const { return name; }
    ValueType Type() const { return type; }
    std::size_t Count() const { return missing.size(); }
    bool IsMissing(std::size_t row) const { return missing[row]; }
    Value At(std::size_t row) const;
    std::string_view TextAt(std::size_t row) const;  // only for columns of texts; doesn't copy
    std::string ExactText(std::size_t row) const;    // with all digits from the database

    void AppendMissing();
    // Appends a value as a database writes it. False: the value has another type, and wasn't appended.
    bool Append(std::string_view text);
    void AppendReal(float number);
    void BecomeText();
    // Moves the value of row order[i] to row i.
    void Reorder(const std::vector<std::size_t>& order);

    ObjectFormat format;                 // how reports show the values
    std::optional<DatePattern> dates{};  // format of dates that the database keeps as texts
    std::string typeName{};              // the driver's name for the type, if the driver described the column
    bool mayBecomeText = false;          // if a value has another type

private:
    // All texts in one string, with the end of each.
    struct Texts {
        std::string characters;
        std::vector<std::size_t> ends;

        void Append(std::string_view text);
        std::string_view At(std::size_t index) const;
    };
    using Numbers = std::vector<double>;
    using Dates = std::vector<DateTime>;

    bool AppendNumber(std::string_view text);
    bool AppendDate(std::string_view text);
    void KeepExact(std::size_t row, std::string_view text);
    std::optional<std::string_view> FindExact(std::size_t row) const;

    std::string name;
    ValueType type;
    std::variant<Numbers, Dates, Texts> values;
    std::vector<bool> missing;
    std::vector<std::size_t> exactRows;  // rows whose numbers have more digits than a double, ascending
    Texts exactTexts;
};

}  // namespace reporting
