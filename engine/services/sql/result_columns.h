#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/odbc_cell_form.h"
#include "services/sql/connection.h"

// Columns of a connection's result, with the values of its rows as texts in UTF-8, however long they are.
class SqlColumns : public std::enable_shared_from_this<SqlColumns> {
public:
    explicit SqlColumns(SqlConnection& owner) : connection(owner.shared_from_this()) {}

    // Columns are counted from 1 in the result, where they have to stand in this order, and from 0 here.
    SQLRETURN Choose(const std::vector<int>& resultColumns);
    SQLRETURN ChooseFirst(int count);

    // Goes on to the next row. Several are read at once, but no more than `most`.
    SQLRETURN Fetch(int most = std::numeric_limits<int>::max(), bool fromFirst = false);

    int Count() const { return static_cast<int>(columns.size()); }
    const std::string& Name(int column) const { return columns[column].name; }
    std::optional<std::string_view> Value(int column) const;  // nothing: NULL

private:
    struct Column {
        SQLUSMALLINT number = 0;
        std::string name;
        SQLSMALLINT type = 0;
        platform::OdbcCellForm form;
    };

    SQLRETURN Describe(const std::vector<int>& resultColumns);
    void FetchBlock(int most, bool fromFirst);
    SQLRETURN ReadRow();
    SQLRETURN ReadValue(const Column& column, std::optional<std::string>& value);

    const std::shared_ptr<SqlConnection> connection;
    std::vector<Column> columns;
    std::vector<std::optional<std::string>> values;  // of the rows read at once, one after the other
    int row = 0, rows = 0;
    SQLRETURN lastFetch = SQL_SUCCESS;
};
