#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/application/rights.h"
#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Whether the user may see the contents of the database.
reporting::RightLevel rightToSeeValues();

// A table of the database, or one of its columns.
struct ValuesSource {
    std::string table{};   // its name in SQL; for an alias, that of the aliased table
    std::string column{};  // empty: all
    reporting::SqlNames names{};

    static ValuesSource Of(const reporting::Universe& universe, reporting::ElementId table,
                           std::string column);
    std::string Sql(bool isDistinct) const;
};

// The first rows of a query, to be shown.
class DatabaseValues {
public:
    static constexpr std::size_t longestValue = 9000;  // characters

    DatabaseValues() = default;
    // Databases choose the name of a computed column, so the first column can have a title.
    DatabaseValues(reporting::Connection& connection, const std::string& sql, std::size_t mostRows,
                   std::string titleOfFirst = "");

    bool HasMore() const { return hasMore; }  // rows than were read
    std::size_t RowCount() const { return rows.RowCount(); }
    std::size_t ColumnCount() const { return rows.columns.size(); }
    const std::string& NameOf(std::size_t column) const {
        return title.empty() || column > 0 ? rows.columns[column].Name() : title;
    }
    bool HasNumbers(std::size_t column) const { return hasNumbers[column]; }
    std::string TextAt(std::size_t row, std::size_t column) const;  // without trailing blanks
    int WidthOf(std::size_t column) const;                          // in characters

    void Sort(std::size_t column, bool isDescending);  // by value: 9 comes before 10

private:
    reporting::Value ValueAt(std::size_t row, std::size_t column) const;
    bool HoldsNumbers(std::size_t column) const;
    void Reorder(const std::vector<std::size_t>& order);

    reporting::ResultSet rows;
    std::string title;             // of the first column; empty: as the database calls it
    std::vector<bool> hasNumbers;  // of each column
    bool hasMore = false;
};
