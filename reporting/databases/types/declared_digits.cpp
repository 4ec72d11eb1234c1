#include "reporting/databases/types/declared_digits.h"

#include <cstdlib>

#include "platform/unicode_case.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/database_error.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// Of DECIMAL(10,2), 2; of INTEGER and NUMERIC(10), 0.
std::optional<int> digitsIn(const std::string& typeName) {
    std::size_t open = typeName.find('('), comma = typeName.find(',');
    if (columnTypeNamed(typeName) != ColumnType::number) return std::nullopt;
    if (open != typeName.npos && comma != typeName.npos) return std::atoi(typeName.c_str() + comma + 1);
    bool isWhole = platform::toLowerUnicode(typeName).find("int") != typeName.npos || open != typeName.npos;
    return isWhole ? std::optional(0) : std::nullopt;
}

std::string textLiteral(const std::string& text) {
    std::string literal = "'";
    for (char c : text) literal.append(c == '\'' ? 2 : 1, c);
    return literal + '\'';
}

// What a query gives in its first row. A view that can't be read tells nothing.
std::vector<std::string> firstRow(Connection& connection, const std::string& sql) {
    constexpr int mostSeconds = 3;
    std::vector<std::string> values;
    try {
        ResultSet rows =
            connection.Read(sql, {.secondsToAnswer = mostSeconds, .secondsToFetch = mostSeconds});
        if (rows.RowCount() == 0) return {};
        for (const ResultColumn& column : rows.columns) values.push_back(toText(column.At(0)));
    } catch (const ConnectionLost&) {
        throw;
    } catch (const DatabaseError&) {
        if (connection.IsCancelled()) throw;
    }
    return values;
}

}  // namespace

DeclaredDigits::Digits DeclaredDigits::Of(const Table& table, const std::string& column) {
    const Table* original = table->IsAlias() ? universe.Tables().Find(table->aliasOf) : &table;
    if (!original) return {};
    std::string name = splitTableName((*original)->name).back();
    auto [types, isNew] = typeNames.try_emplace(name);
    if (isNew) {
        ResultSet rows =
            connection.Read("SELECT name, type FROM pragma_table_info(" + textLiteral(name) + ")", {},
                            {{"name", ValueType::text}, {"type", ValueType::text}});
        for (std::size_t row = 0; row < rows.RowCount(); ++row)
            types->second[platform::toLowerUnicode(rows.columns[0].TextAt(row))] =
                rows.columns[1].TextAt(row);
    }
    auto type = types->second.find(platform::toLowerUnicode(column));
    if (type == types->second.end()) return {};
    if (std::optional<int> digits = digitsIn(type->second)) return {digits};
    Column key{name, column};
    auto known = found.find(key);
    return known == found.end() ? found.emplace(key, ByValues(key)).first->second : known->second;
}

DeclaredDigits::Digits DeclaredDigits::ByValues(const Column& column) {
    constexpr int mostDigits = 6;
    std::string value = quoteIdentifier(column.second),
                digits = "CASE typeof(" + value + ") WHEN 'real' THEN CASE";
    for (int count = 0; count <= mostDigits; ++count) {
        std::string number = std::to_string(count);
        digits += " WHEN abs(" + value + "-round(" + value + ", " + number + "))<=1e-10*abs(" + value +
                  ") THEN " + number;
    }
    digits += " ELSE 99 END WHEN 'integer' THEN 0 END";
    std::vector<std::string> row =
        firstRow(connection, "SELECT max(digits), sum(" + value + "<>round(" + value +
                                 ", digits)) FROM (SELECT " + value + ", " + digits + " AS digits FROM " +
                                 quoteIdentifier(column.first) + " LIMIT 1000)");
    if (row.empty() || row[0].empty()) return {};
    int most = std::atoi(row[0].c_str());
    return most > mostDigits ? Digits{} : Digits{most, std::atoi(row[1].c_str()) > 0};
}

}  // namespace reporting
