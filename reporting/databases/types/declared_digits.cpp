/*
 * Finds out how many digits behind the point the numbers of a SQLite column have, from its
 * declared type or, where that isn't enough, from its values. Of is the way in, and keeps the
 * types of each table and the findings on columns for later calls. FirstRow adds the time of each
 * question to `spent`; once that exceeds a second, HaveMore and ByValues ask nothing more.
 * Digits{} stands for having found nothing certain.
 */
#include "reporting/databases/types/declared_digits.h"

#include <cstdlib>

#include "platform/unicode_case.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/types/side_question.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// Of DECIMAL(10,2), 2; of INTEGER and NUMERIC(10), 0. FLOAT(53) counts bits.
std::optional<int> digitsIn(const std::string& typeName) {
    std::size_t open = typeName.find('('), comma = typeName.find(',');
    if (columnTypeNamed(typeName) != ColumnType::number) return std::nullopt;
    // atoi stops at the parenthesis: of DECIMAL(10,2) it reads "2)" and gives 2.
    if (open != typeName.npos && comma != typeName.npos) return std::atoi(typeName.c_str() + comma + 1);
    const std::string name = platform::toLowerUnicode(typeName);
    auto has = [&](const char* part) { return name.find(part) != name.npos; };
    if (has("float") || has("double") || has("real")) return std::nullopt;
    // A plain NUMERIC promises no number of digits, so its values have to tell.
    return has("int") || open != name.npos ? std::optional(0) : std::nullopt;
}

// True for a number that has so many digits behind the point, but for the noise of binary numbers. SQLite
// takes several times as long to round one.
std::string hasDigits(const std::string& value, int count) {
    // Shifts the point and measures the distance to the nearest whole number. With a count of 2,
    // 12.34 becomes 1234 and passes, while 12.345 becomes 1234.5, is 0.5 away and fails.
    const std::string units = "abs(" + value + ")*1e" + std::to_string(count);
    return "abs(" + units + "-CAST(" + units + "+0.5 AS INTEGER))<=1e-10*" + units;
}

}  // namespace

std::vector<std::string> DeclaredDigits::FirstRow(const std::string& sql) {
    constexpr int mostSeconds = 1;
    const std::clock_t start = std::clock();
    std::vector<std::string> row = firstRow(connection, sql, mostSeconds);
    spent += std::clock() - start;
    return row;
}

DeclaredDigits::Digits DeclaredDigits::Of(const Table& table, const std::string& column, bool isComputed) {
    // The database knows only the original table, not the universe's alias for it.
    const Table* original = table->IsAlias() ? universe.Tables().Find(table->aliasOf) : &table;
    if (!original) return {};
    std::string name = splitTableName((*original)->name).back();
    // The entry stays even if the table turns out to have no columns, so it isn't asked for again.
    auto [types, isNew] = typeNames.try_emplace(name);
    if (isNew) {
        ResultSet rows = connection.Read("SELECT name, type FROM pragma_table_info(" + quoteText(name) + ")",
                                         {}, {{"name", ValueType::text}, {"type", ValueType::text}});
        for (std::size_t row = 0; row < rows.RowCount(); ++row)
            types->second[platform::toLowerUnicode(rows.columns[0].TextAt(row))] =
                rows.columns[1].TextAt(row);
    }
    auto type = types->second.find(platform::toLowerUnicode(column));
    if (type == types->second.end()) return {};
    std::optional<int> declared = digitsIn(type->second);
    // A column that is used as it stands is taken at its word; its values are checked only when
    // something is computed with it.
    if (declared && !isComputed) return {declared};
    Column key{name, column};
    auto known = found.find(key);
    if (known != found.end()) return known->second;
    if (!declared) return found[key] = ByValues(key);
    // SQLite keeps what it is given, whatever the column declares.
    return found[key] = HaveMore(key, *declared + keptBeyond).value_or(false) ? Digits{} : Digits{declared};
}

// Tells whether some value needs more than `count` digits; nullopt when the time is used up or no
// row came back. EXISTS ends at the first such value, but has to read the whole table if there is
// none. NULLs don't count, as NOT NULL is NULL.
std::optional<bool> DeclaredDigits::HaveMore(const Column& column, int count) {
    if (spent > CLOCKS_PER_SEC) return std::nullopt;
    std::vector<std::string> answer =
        FirstRow("SELECT EXISTS(SELECT 1 FROM " + quoteIdentifier(column.first) + " WHERE NOT " +
                 hasDigits(quoteIdentifier(column.second), count) + ')');
    return answer.empty() ? std::nullopt : std::optional(answer[0] == "1");
}

DeclaredDigits::Digits DeclaredDigits::ByValues(const Column& column) {
    if (spent > CLOCKS_PER_SEC) return {};
    constexpr int mostDigits = 6;
    // Gives each value the fewest digits that fit: 12.5 gets 1, an integer 0, and a real that
    // needs more than 6 gets 99. Texts and NULLs match no branch and get NULL, which max skips.
    std::string value = quoteIdentifier(column.second),
                digits = "CASE typeof(" + value + ") WHEN 'real' THEN CASE";
    for (int count = 0; count <= mostDigits; ++count)
        digits += " WHEN " + hasDigits(value, count) + " THEN " + std::to_string(count);
    digits += " ELSE 99 END WHEN 'integer' THEN 0 END";
    // The sum counts reals that differ from their own rounding, as 0.1+0.2 does from 0.3; one is
    // enough to report noise.
    std::vector<std::string> row =
        FirstRow("SELECT max(digits), sum(typeof(" + value + ")='real' AND " + value + "<>round(" + value +
                 ", digits)) FROM (SELECT " + value + ", " + digits + " AS digits FROM " +
                 quoteIdentifier(column.first) + " LIMIT 1000)");
    // Empty also when the rows held no numbers at all.
    if (row.empty() || row[0].empty()) return {};
    int most = std::atoi(row[0].c_str());
    // A single 99 among the rows ends up here.
    if (most > mostDigits) return {};
    // The first rows only suggest it: nothing may be cut off from those behind them.
    if (HaveMore(column, most + keptBeyond).value_or(true)) return {};
    return {most, std::atoi(row[1].c_str()) > 0};
}

}  // namespace reporting
