#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/sql/connection.h"

// Columns of a connection's result, with the values of its rows as texts of the engine.
class SqlColumns : public std::enable_shared_from_this<SqlColumns> {
public:
    explicit SqlColumns(SqlConnection& owner) : connection(owner.shared_from_this()) {}
    ~SqlColumns() { connection->odbc.FreeStmt(connection->statement, SQL_UNBIND); }
    SqlColumns(const SqlColumns&) = delete;
    SqlColumns& operator=(const SqlColumns&) = delete;

    // Columns are counted from 1 in the result, and from 0 here.
    SQLRETURN Bind(const std::vector<int>& resultColumns);
    SQLRETURN BindFirst(int count);

    // Goes on to the next row. The driver is asked for several at once, but for no more than `most`.
    SQLRETURN Fetch(int most = std::numeric_limits<int>::max(), bool fromFirst = false);

    int Count() const { return static_cast<int>(columns.size()); }
    const std::string& Name(int column) const { return columns[column].name; }
    std::optional<std::string_view> Value(int column) const;  // nothing: NULL

private:
    struct Column {
        std::string name;
        std::size_t width = 0;  // characters
        std::size_t bufferSize = 0;
        std::unique_ptr<char[]> buffer;
        SQLLEN length = 0;
    };

    SQLRETURN BindAll(const std::vector<int>& resultColumns);
    SQLRETURN Bind(Column& column, int number);
    void FetchBlock(int most, bool fromFirst);
    std::optional<std::string> FetchedValue(Column& column);

    const std::shared_ptr<SqlConnection> connection;
    std::vector<Column> columns;
    std::vector<std::optional<std::string>> values;  // of the rows fetched at once, one after the other
    int row = 0, rows = 0;
    SQLRETURN lastFetch = SQL_SUCCESS;
};
