#include "reporting/databases/catalogue.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <string_view>

#include "platform/letter_case.h"
#include "reporting/databases/capabilities.h"
#include "reporting/databases/types/value_types.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

std::string textOf(const ResultSet& rows, std::size_t column, std::size_t row) {
    return column < rows.columns.size() ? toText(rows.columns[column].At(row)) : "";
}

// To ODBC, null matches all names.
SQLCHAR* nameOrNull(const std::string& name) {
    return name.empty() ? nullptr : platform::odbcText(name);
}

// Tables whose columns are read at once: those of an owner, or of a qualifier where there are no owners. Some
// drivers only list the tables of other owners if these are named.
CatalogueTable groupOf(const CatalogueTable& table) {
    return {table.owner.empty() ? table.qualifier : "", table.owner, ""};
}

struct TypeWord {
    std::string_view word;
    ColumnType type;
};
// Words in the names of types. The first match counts. The type codes of drivers aren't reliable: SQLite's
// driver gives a DECIMAL column the code of a text.
constexpr std::array typeWords = {
    TypeWord{"TIMESTAMP", ColumnType::date}, TypeWord{"DATE", ColumnType::date},
    TypeWord{"INTERVAL", ColumnType::other}, TypeWord{"POINT", ColumnType::other},
    TypeWord{"TIMETZ", ColumnType::other},   TypeWord{"TIME", ColumnType::time},
    TypeWord{"INT", ColumnType::number},     TypeWord{"SERIAL", ColumnType::number},
    TypeWord{"DEC", ColumnType::number},     TypeWord{"NUM", ColumnType::number},
    TypeWord{"REAL", ColumnType::number},    TypeWord{"FLOA", ColumnType::number},
    TypeWord{"DOUB", ColumnType::number},    TypeWord{"BIT", ColumnType::number},
    TypeWord{"MONEY", ColumnType::number},   TypeWord{"CLOB", ColumnType::longText},
    TypeWord{"CHAR", ColumnType::text},      TypeWord{"TEXT", ColumnType::text},
};

}  // namespace

ColumnType columnTypeNamed(std::string name) {
    std::ranges::transform(name, name.begin(), platform::toUpper);
    for (auto [word, type] : typeWords) {
        if (name.find(word) != name.npos) return type;
    }
    return ColumnType::other;
}

// Types can be defined by users: print_kind contains INT, but may be a text. So the type code decides whether
// it is one, except with SQLite's driver, which gives it to numbers too.
static ColumnType typeOf(const ResultSet& columns, std::size_t row, Connection& connection) {
    constexpr std::array textCodes = {SQL_CHAR,  SQL_VARCHAR,  SQL_LONGVARCHAR,
                                      SQL_WCHAR, SQL_WVARCHAR, SQL_WLONGVARCHAR};
    const ColumnType type = columnTypeNamed(textOf(columns, 5, row));
    const bool isDoubtful = (type == ColumnType::number || type == ColumnType::date) &&
                            std::ranges::any_of(textCodes, [&, code = textOf(columns, 4, row)](int textCode) {
                                return code == std::to_string(textCode);
                            });
    return isDoubtful && connection.Product().hasColumnTypes ? ColumnType::text : type;
}

// Whether the type is known by its name. SQLite accepts any name, and has none for computed columns of
// views. In tables made by CREATE TABLE AS, "NUM" may stand for dates too.
static bool hasKnownType(const ResultSet& columns, std::size_t row) {
    std::string name = textOf(columns, 5, row);
    return name != "NUM" && columnTypeNamed(name) != ColumnType::other;
}

// Finds the types of the named columns from their values, for SQLite.
static void askValues(Connection& connection, const CatalogueTable& table,
                      const std::vector<std::string>& names, std::vector<TableColumn>& columns) {
    if (names.empty() || connection.Product().hasColumnTypes) return;
    std::vector<std::string> quoted;
    for (const std::string& name : names) quoted.push_back(quoteIdentifier(name));
    std::vector<ColumnType> types = typesOfValues(connection, quoteIdentifier(table.name), quoted);
    for (std::size_t i = 0; i < names.size(); ++i) {
        auto column = std::ranges::find(columns, names[i], &TableColumn::name);
        if (types[i] != ColumnType::other) column->type = types[i];
    }
}

std::vector<CatalogueTable> Catalogue::Tables() {
    static const std::string types = "TABLE,VIEW";
    ResultSet rows = connection.ReadCatalogue([](SQLHSTMT statement) {
        return odbcFunctions().Tables(statement, nullptr, 0, nullptr, 0, nullptr, 0,
                                      platform::odbcText(types), SQL_NTS);
    });
    const std::string_view prefix = connection.Product().systemTablePrefix;
    std::vector<CatalogueTable> tables;
    for (std::size_t row = 0; row < rows.RowCount(); ++row) {
        CatalogueTable table{textOf(rows, 0, row), textOf(rows, 1, row), textOf(rows, 2, row)};
        const bool isSystemTable = !prefix.empty() && table.name.starts_with(prefix);
        const bool hasName = !table.name.empty();  // drivers can't list columns without it
        if (!isSystemTable && hasName) tables.push_back(std::move(table));
    }
    return tables;
}

std::string Catalogue::CurrentSchema() {
    const std::string query(connection.Product().schemaQuery);
    return query.empty() ? "" : textOf(connection.Read(query), 0, 0);
}

std::vector<TableColumn> Catalogue::Columns(const CatalogueTable& table) {
    std::vector<TableColumn> columns = ColumnsWithoutKeys(table);
    MarkKeys(table, columns);
    return columns;
}

// The columns that SQLite's driver leaves out, as their values are computed, in the form of SQLColumns.
static std::string computedColumnsOfSqlite(const std::string& table) {
    const std::string query =
        "SELECT NULL, NULL, t.name, c.name, NULL, c.type FROM sqlite_master t, pragma_table_xinfo(t.name) c"
        " WHERE t.type='table' AND c.hidden IN (2, 3)";
    return table.empty() ? query : query + " AND t.name=" + quoteText(table);
}

// The answers of SQLColumns. An empty table name matches all.
static std::vector<ResultSet> columnsLike(Connection& connection, const CatalogueTable& table) {
    static const std::string all = "%";
    std::vector<ResultSet> answers;
    answers.push_back(connection.ReadCatalogue([table](SQLHSTMT statement) {
        return odbcFunctions().Columns(
            statement, nameOrNull(table.qualifier), SQL_NTS, nameOrNull(table.owner), SQL_NTS,
            platform::odbcText(table.name.empty() ? all : table.name), SQL_NTS, nullptr, 0);
    }));
    if (connection.Product().id == DatabaseProduct::Id::sqlite)
        answers.push_back(connection.Read(computedColumnsOfSqlite(table.name)));
    return answers;
}

std::vector<TableColumn> Catalogue::ColumnsWithoutKeys(const CatalogueTable& table) {
    std::vector<TableColumn> columns;
    std::vector<std::string> untyped;
    for (const ResultSet& rows : columnsLike(connection, table)) {
        for (std::size_t row = 0; row < rows.RowCount(); ++row) {
            // "_" in a name matches any character, so there may be columns of other tables.
            bool isOfTable = textOf(rows, 2, row) == table.name &&
                             (table.owner.empty() || textOf(rows, 1, row) == table.owner);
            if (!isOfTable) continue;
            columns.push_back({textOf(rows, 3, row), typeOf(rows, row, connection), ColumnKey::none});
            if (!hasKnownType(rows, row)) untyped.push_back(columns.back().name);
        }
    }
    askValues(connection, table, untyped, columns);
    return columns;
}

// The database's message when a single table can't be read; empty: it can.
template <class Read>
static std::string faultOf(Read read) try {
    read();
    return "";
} catch (const ConnectionLost&) {
    throw;
} catch (const DatabaseError& failure) {
    return failure.what();
}

void Catalogue::MarkKeys(const CatalogueTable& table, std::vector<TableColumn>& columns) {
    auto mark = [&](const ResultSet& keys, std::size_t nameColumn, ColumnKey key) {
        for (std::size_t row = 0; row < keys.RowCount(); ++row) {
            auto column = std::ranges::find(columns, textOf(keys, nameColumn, row), &TableColumn::name);
            if (column == columns.end()) continue;
            if (key == ColumnKey::foreign && column->key != key)  // a column may have both keys
                column->isPrimaryToo = column->key == ColumnKey::primary;
            column->key = key;
        }
    };
    mark(ReadPrimaryKey(table), 3, ColumnKey::primary);
    mark(ReadForeignKeys(table), 7, ColumnKey::foreign);
}

std::vector<std::vector<TableColumn>> Catalogue::ColumnsOfEach(const std::vector<CatalogueTable>& tables,
                                                               std::vector<std::string>* faults) {
    constexpr std::size_t few = 50;
    std::map<CatalogueTable, std::vector<TableColumn>> all;
    if (tables.size() > few) all = TablesWithColumns();
    std::vector<std::vector<TableColumn>> columns;
    for (const CatalogueTable& table : tables) {
        std::vector<TableColumn>& read = columns.emplace_back(all[table]);
        std::string fault = faultOf([&] {
            if (read.empty()) read = ColumnsWithoutKeys(table);
            for (TableColumn& column : read) column.key = ColumnKey::none;
            MarkKeys(table, read);
        });
        if (fault.empty()) continue;
        fault = table.name + ": " + fault;
        if (!faults) throw DatabaseError(fault);
        faults->push_back(std::move(fault));
    }
    return columns;
}

ResultSet Catalogue::ReadPrimaryKey(const CatalogueTable& table) {
    return connection.ReadCatalogue([table](SQLHSTMT statement) {
        return odbcFunctions().PrimaryKeys(statement, nameOrNull(table.qualifier), SQL_NTS,
                                           nameOrNull(table.owner), SQL_NTS, platform::odbcText(table.name),
                                           SQL_NTS);
    });
}

ResultSet Catalogue::ReadForeignKeys(const CatalogueTable& table) {
    return connection.ReadCatalogue([table](SQLHSTMT statement) {
        return odbcFunctions().ForeignKeys(statement, nullptr, 0, nullptr, 0, nullptr, 0,
                                           nameOrNull(table.qualifier), SQL_NTS, nameOrNull(table.owner),
                                           SQL_NTS, platform::odbcText(table.name), SQL_NTS);
    });
}

std::vector<ForeignKeyColumn> Catalogue::ForeignKeys(const CatalogueTable& table) {
    ResultSet rows = ReadForeignKeys(table);
    std::vector<ForeignKeyColumn> keys;
    // The columns of several keys to the same table are mixed. Some drivers don't name the keys.
    std::map<std::string, std::size_t> numbers;
    std::size_t unnamed = 0;
    for (std::size_t row = 0; row < rows.RowCount(); ++row) {
        std::string name = textOf(rows, 11, row);
        if (name.empty()) name = std::to_string(textOf(rows, 8, row) == "1" ? ++unnamed : unnamed);
        ForeignKeyColumn key{textOf(rows, 7, row),
                             {textOf(rows, 0, row), textOf(rows, 1, row), textOf(rows, 2, row)},
                             textOf(rows, 3, row),
                             numbers.try_emplace(std::move(name), numbers.size()).first->second};
        if (key.referencedColumn.empty())
            key.referencedColumn = PrimaryKeyColumn(key.referencedTable, textOf(rows, 8, row));
        // MariaDB's driver repeats keys to tables whose names differ by the letter case alone.
        const bool isRepeated = std::ranges::find(keys, key) != keys.end();
        if (!key.referencedColumn.empty() && !isRepeated) keys.push_back(std::move(key));
    }
    std::ranges::stable_sort(keys, {}, &ForeignKeyColumn::key);
    return keys;
}

// For REFERENCES with a table alone, SQLite's driver doesn't name the column.
std::string Catalogue::PrimaryKeyColumn(const CatalogueTable& table, const std::string& placeInKey) {
    ResultSet columns = ReadPrimaryKey(table);
    for (std::size_t row = 0; row < columns.RowCount(); ++row) {
        if (textOf(columns, 4, row) == placeInKey) return textOf(columns, 3, row);
    }
    return "";
}

std::map<CatalogueTable, std::vector<TableColumn>> Catalogue::TablesWithColumns() {
    TableMap tables;
    std::set<CatalogueTable> groups;
    for (CatalogueTable& table : Tables()) {
        groups.insert(groupOf(table));
        tables.emplace(std::move(table), std::vector<TableColumn>());
    }
    for (const CatalogueTable& group : groups) {
        if (faultOf([&] { ReadColumns(group, tables); }).empty()) continue;
        for (auto& [table, columns] : tables) {  // some drivers fail if a single view can't be read
            if (groupOf(table) != group) continue;
            faultOf([&, &table = table, &columns = columns] { columns = ColumnsWithoutKeys(table); });
            for (TableColumn& column : columns) column.key = ColumnKey::notRead;
        }
    }
    return tables;
}

void Catalogue::ReadColumns(const CatalogueTable& group, TableMap& tables) {
    std::map<CatalogueTable, std::vector<std::string>> untyped;
    for (const ResultSet& rows : columnsLike(connection, group)) {
        for (std::size_t row = 0; row < rows.RowCount(); ++row) {
            auto table = tables.find({textOf(rows, 0, row), textOf(rows, 1, row), textOf(rows, 2, row)});
            if (table == tables.end() || groupOf(table->first) != group) continue;
            table->second.push_back(
                {textOf(rows, 3, row), typeOf(rows, row, connection), ColumnKey::notRead});
            if (!hasKnownType(rows, row)) untyped[table->first].push_back(table->second.back().name);
        }
    }
    for (const auto& [table, names] : untyped) askValues(connection, table, names, tables[table]);
}

std::vector<std::vector<std::string>> Catalogue::UniqueKeys(const CatalogueTable& table) {
    std::map<std::string, std::vector<std::string>> keys;  // by the names of their indexes
    ResultSet primary = ReadPrimaryKey(table);
    for (std::size_t row = 0; row < primary.RowCount(); ++row) keys[""].push_back(textOf(primary, 3, row));
    ResultSet indexes = connection.ReadCatalogue([table](SQLHSTMT statement) {
        return odbcFunctions().Statistics(statement, nameOrNull(table.qualifier), SQL_NTS,
                                          nameOrNull(table.owner), SQL_NTS, platform::odbcText(table.name),
                                          SQL_NTS, SQL_INDEX_UNIQUE, SQL_QUICK);
    });
    for (std::size_t row = 0; row < indexes.RowCount(); ++row) {
        std::string index = textOf(indexes, 5, row);
        if (!index.empty()) keys[index].push_back(textOf(indexes, 8, row));
    }
    bool hasIndexes = std::ranges::any_of(keys, [](const auto& key) { return !key.first.empty(); });
    if (hasIndexes) {
        for (const std::string& index : PartialIndexes(table)) keys.erase(index);
    }
    std::vector<std::vector<std::string>> found;
    for (auto& [index, columns] : keys) {
        bool hasExpression = std::ranges::count(columns, "") > 0;  // so the other columns alone aren't unique
        if (!hasExpression) found.push_back(std::move(columns));
    }
    return found;
}

// Partial indexes, as by CREATE UNIQUE INDEX ... WHERE ended IS NULL, aren't unique for all rows. Drivers
// don't distinguish them.
std::vector<std::string> Catalogue::PartialIndexes(const CatalogueTable& table) {
    const auto query = connection.Product().partialIndexesQuery;
    if (!query) return {};
    ResultSet rows = connection.Read(query(table.name, table.owner));
    std::vector<std::string> names;
    for (std::size_t row = 0; row < rows.RowCount(); ++row) names.push_back(textOf(rows, 0, row));
    return names;
}

}  // namespace reporting
