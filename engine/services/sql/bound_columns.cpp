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
    columns = std::vector<Column>(resultColumns.size());
    SQLRETURN result = SQL_SUCCESS;
    for (std::size_t i = 0; i < columns.size() && platform::odbcSucceeded(result); ++i)
        result = connection.Check(Bind(columns[i], resultColumns[i]));
    return result;
}

SQLRETURN SqlColumns::Bind(Column& column, int number) {
    constexpr std::size_t longestName = 128;
    SQLCHAR name[longestName * bytesPerCharacter + 1] = "";
    SQLSMALLINT nameLength = 0, type = 0, scale = 0, nullable = 0;
    SQLULEN precision = 0;
    auto ordinal = static_cast<SQLUSMALLINT>(number);
    SQLRETURN result = connection.odbc.DescribeCol(connection.statement, ordinal, name, sizeof name,
                                                   &nameLength, &type, &precision, &scale, &nullable);
    if (!platform::odbcSucceeded(result)) return result;
    column.name = platform::fromUtf8(reinterpret_cast<char*>(name)).substr(0, longestName);
    column.width = sqlDisplayWidth(type, precision);
    column.bufferSize = column.width * bytesPerCharacter + 1;
    column.buffer.reset(new char[column.bufferSize]);
    return connection.odbc.BindCol(connection.statement, ordinal, SQL_C_CHAR, column.buffer.get(),
                                   static_cast<SQLLEN>(column.bufferSize), &column.length);
}

std::optional<std::string_view> SqlColumns::Value(int number) {
    Column& column = columns[number];
    if (column.length == SQL_NULL_DATA) return {};
    char* text = column.buffer.get();
    std::size_t length = platform::fromUtf8(text, strnlen(text, column.bufferSize));
    return std::string_view(text, std::min(length, column.width));
}
