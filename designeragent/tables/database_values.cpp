/*
 * Builds the query for a table or column and holds the rows it returns for display. The
 * constructor reads them once, cuts them to the wanted number and finds out which columns are
 * numeric. After that only Sort changes them, by applying one list of row numbers to all columns,
 * so that rows stay together.
 */
#include "designeragent/tables/database_values.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "designeragent/settings/user_right.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_text.h"

using namespace reporting;

// For 3 the result is 0, 1, 2: a starting order for Sort, or the rows to keep when there are too
// many.
static std::vector<std::size_t> firstRows(std::size_t count) {
    std::vector<std::size_t> order(count);
    std::iota(order.begin(), order.end(), 0);
    return order;
}

RightLevel rightToSeeValues() {
    constexpr int number = 93;
    return userRight(number);
}

// The table must be in the universe. An alias is known only there, so the query has to name the
// table behind it.
ValuesSource ValuesSource::Of(const Universe& universe, ElementId table, std::string column) {
    const Table* shown = universe.Tables().Find(table);
    if ((*shown)->IsAlias()) shown = universe.Tables().Find((*shown)->aliasOf);
    return {(*shown)->name, std::move(column), universe.Definition().sqlNames};
}

std::string ValuesSource::Sql(bool isDistinct) const {
    std::string from = quoteTableName(table, names);
    std::string what = column.empty() ? "*" : from + '.' + quoteIdentifier(column, names);
    return std::string("SELECT ") + (isDistinct ? "DISTINCT " : "") + what + " FROM " + from;
}

DatabaseValues::DatabaseValues(Connection& connection, const std::string& sql, std::size_t mostRows,
                               std::string titleOfFirst)
    : title(std::move(titleOfFirst)) {
    QueryLimits limits;
    // For 100 rows it asks for 101; if 101 come, hasMore is set and the last one is dropped again.
    // With 0 the limit stays 0 and hasMore false.
    limits.rows = mostRows == 0 ? 0 : mostRows + 1;  // a further row shows that there are more
    limits.characters = longestValue;
    rows = connection.Read(sql, limits);
    hasMore = mostRows != 0 && RowCount() > mostRows;
    if (hasMore) Reorder(firstRows(mostRows));
    for (std::size_t column = 0; column < ColumnCount(); column++) hasNumbers.push_back(HoldsNumbers(column));
}

// Some drivers return numbers as text. These count as numbers.
Value DatabaseValues::ValueAt(std::size_t row, std::size_t column) const {
    Value value = rows.columns[column].At(row);
    const auto* text = std::get_if<std::string>(&value);
    Value number = text ? parseNumber(*text) : value;
    // Whole numbers become double, so that 2 and 2.5 compare as the same type. Text that isn't a
    // number is returned as it was.
    if (const auto* whole = std::get_if<std::int64_t>(&number)) return double(*whole);
    return isMissing(number) ? value : number;
}

// Missing values don't count either way, but a column that has nothing else isn't numeric. A
// single text is enough to say no.
bool DatabaseValues::HoldsNumbers(std::size_t column) const {
    bool hasSome = false;
    for (std::size_t row = 0; row < RowCount(); row++) {
        Value value = ValueAt(row, column);
        if (isMissing(value)) continue;
        if (!std::holds_alternative<double>(value)) return false;
        hasSome = true;
    }
    return hasSome;
}

std::string DatabaseValues::TextAt(std::size_t row, std::size_t column) const {
    // Uses the value as read and not ValueAt, so that a text such as "007" keeps its zeros.
    std::string text = toText(rows.columns[column].At(row));
    // Space and control characters lie below '!'. Without the cast, bytes of UTF-8 above 127 could
    // be negative and be cut off as blanks.
    auto isBlank = [](char c) { return static_cast<unsigned char>(c) < '!'; };
    while (!text.empty() && isBlank(text.back())) text.pop_back();
    return text;
}

int DatabaseValues::WidthOf(std::size_t column) const {
    constexpr std::size_t longestTitle = 26, longestText = 20, margin = 2;
    // A title of 30 characters counts as 26 and a text of 50 as 20, so this column gets 26 + 2 =
    // 28.
    std::size_t width = std::min(countCharacters(NameOf(column)), longestTitle);
    for (std::size_t row = 0; row < RowCount(); row++)
        width = std::max(width, std::min(countCharacters(TextAt(row, column)), longestText));
    return int(width + margin);
}

void DatabaseValues::Reorder(const std::vector<std::size_t>& order) {
    for (ResultColumn& column : rows.columns) column.Reorder(order);
}

void DatabaseValues::Sort(std::size_t column, bool isDescending) {
    std::vector<Value> values;  // in which numbers come before texts
    for (std::size_t row = 0; row < RowCount(); row++) values.push_back(ValueAt(row, column));
    std::vector<std::size_t> order = firstRows(RowCount());
    // Descending order swaps the operands instead of reversing the result, so rows with equal
    // values keep their order in both directions.
    std::ranges::stable_sort(order, [&](std::size_t one, std::size_t other) {
        return isDescending ? values[other] < values[one] : values[one] < values[other];
    });
    Reorder(order);
}
