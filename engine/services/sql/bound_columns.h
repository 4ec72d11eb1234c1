#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/sql/connection.h"

// Columns of a connection's result whose values each fetched row brings as texts of the engine.
class SqlColumns {
public:
    explicit SqlColumns(SqlConnection& owner) : connection(owner) {}
    ~SqlColumns() { connection.odbc.FreeStmt(connection.statement, SQL_UNBIND); }
    SqlColumns(const SqlColumns&) = delete;
    SqlColumns& operator=(const SqlColumns&) = delete;

    // Columns are counted from 1 in the result, and from 0 here.
    SQLRETURN Bind(const std::vector<int>& resultColumns);
    SQLRETURN BindFirst(int count);

    int Count() const { return static_cast<int>(columns.size()); }
    const std::string& Name(int column) const { return columns[column].name; }
    std::optional<std::string_view> Value(
        int column);  // nothing: NULL. Once a row, until the next is fetched.

private:
    struct Column {
        std::string name;
        std::size_t width = 0;  // characters
        std::size_t bufferSize = 0;
        std::unique_ptr<char[]> buffer;
        SQLLEN length = 0;
    };

    SQLRETURN Bind(Column& column, int number);

    SqlConnection& connection;
    std::vector<Column> columns;
};
