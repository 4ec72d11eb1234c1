#include "services/sql/bound_columns.h"

#include <cstring>
#include <numeric>

#include "platform/text.h"
#include "services/sql/display_width.h"

static constexpr std::size_t bytesPerCharacter = 4;  // at most, in UTF-8

SQLRETURN SqlColumns::BindFirst(int count) {
    std::vector<int> all(count);
    std::iota(all.begin(), all.end(), 1);
    return Bind(all);
}

SQLRETURN SqlColumns::Bind(const std::vector<int>& resultColumns) {
    return static_cast<SQLRETURN>(
        connection->Ask([self = shared_from_this(), resultColumns] { return self->BindAll(resultColumns); }));
}

SQLRETURN SqlColumns::BindAll(const std::vector<int>& resultColumns) {
    columns = std::vector<Column>(resultColumns.size());
    SQLRETURN result = SQL_SUCCESS;
    for (std::size_t i = 0; i < columns.size() && platform::odbcSucceeded(result); ++i)
        result = connection->Check(Bind(columns[i], resultColumns[i]));
    return result;
}

SQLRETURN SqlColumns::Bind(Column& column, int number) {
    constexpr std::size_t longestName = 128;
    SQLCHAR name[longestName * bytesPerCharacter + 1] = "";
    SQLSMALLINT nameLength = 0, type = 0, scale = 0, nullable = 0;
    SQLULEN precision = 0;
    auto ordinal = static_cast<SQLUSMALLINT>(number);
    SQLRETURN result = connection->odbc.DescribeCol(connection->statement, ordinal, name, sizeof name,
                                                    &nameLength, &type, &precision, &scale, &nullable);
    if (!platform::odbcSucceeded(result)) return result;
    column.name = platform::fromUtf8(reinterpret_cast<char*>(name)).substr(0, longestName);
    column.width = sqlDisplayWidth(type, precision);
    column.bufferSize = column.width * bytesPerCharacter + 1;
    column.buffer.reset(new char[column.bufferSize]);
    return connection->odbc.BindCol(connection->statement, ordinal, SQL_C_CHAR, column.buffer.get(),
                                    static_cast<SQLLEN>(column.bufferSize), &column.length);
}

SQLRETURN SqlColumns::Fetch(int most, bool fromFirst) {
    if (++row < rows) return SQL_SUCCESS;
    if (!platform::odbcSucceeded(lastFetch)) return lastFetch;
    row = 0;
    int32_t answer = connection->Ask([self = shared_from_this(), most, fromFirst] {
        self->FetchBlock(most, fromFirst);
        return SQL_SUCCESS;
    });
    if (answer != SQL_SUCCESS) return SQL_ERROR;  // the other thread still works with the rows
    return rows > 0 ? SQLRETURN{SQL_SUCCESS} : lastFetch;
}

// The first row not by SQLExtendedFetch, after which unixODBC refuses every SQLFetch.
void SqlColumns::FetchBlock(int most, bool fromFirst) {
    constexpr std::size_t blockSize = 1 << 16;
    std::size_t size = 0;
    values.clear();
    for (rows = 0; rows < most && size < blockSize; ++rows) {
        lastFetch = connection->IsInterrupted() ? SQLRETURN{SQL_ERROR}
                    : fromFirst && rows == 0
                        ? connection->odbc.FetchScroll(connection->statement, SQL_FETCH_FIRST, 0)
                        : connection->odbc.Fetch(connection->statement);
        if (!platform::odbcSucceeded(connection->Check(lastFetch))) return;
        for (Column& column : columns) {
            values.push_back(FetchedValue(column));
            size += sizeof values.back() + (values.back() ? values.back()->size() : 0);
        }
    }
}

std::optional<std::string> SqlColumns::FetchedValue(Column& column) {
    if (column.length == SQL_NULL_DATA) return {};
    char* text = column.buffer.get();
    std::size_t length = platform::fromUtf8(text, strnlen(text, column.bufferSize));
    return std::string(text, std::min(length, column.width));
}

std::optional<std::string_view> SqlColumns::Value(int column) const {
    const std::optional<std::string>& value = values[static_cast<std::size_t>(row) * columns.size() + column];
    return value ? std::optional<std::string_view>(*value) : std::nullopt;
}
