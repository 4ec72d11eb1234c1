#include "services/sql/result_columns.h"

#include <charconv>
#include <numeric>

#include "platform/lost_characters.h"
#include "platform/text.h"

SQLRETURN SqlColumns::ChooseFirst(int count) {
    std::vector<int> all(count);
    std::iota(all.begin(), all.end(), 1);
    return Choose(all);
}

SQLRETURN SqlColumns::Choose(const std::vector<int>& resultColumns) {
    return static_cast<SQLRETURN>(connection->Ask(
        [self = shared_from_this(), resultColumns] { return self->Describe(resultColumns); }));
}

SQLRETURN SqlColumns::Describe(const std::vector<int>& resultColumns) {
    constexpr std::size_t longestName = 128, bytesPerCharacter = 4;  // at most, in UTF-8
    columns.clear();
    for (int number : resultColumns) {
        SQLCHAR name[longestName * bytesPerCharacter + 1] = "";
        SQLSMALLINT nameLength = 0, type = 0, scale = 0, nullable = 0;
        SQLULEN precision = 0;
        auto ordinal = static_cast<SQLUSMALLINT>(number);
        SQLRETURN result = connection->Check(
            connection->odbc.DescribeCol(connection->statement, ordinal, name, sizeof name, &nameLength,
                                         &type, &precision, &scale, &nullable));
        if (!platform::odbcSucceeded(result)) return result;
        const std::string text = platform::repairedUtf8(reinterpret_cast<char*>(name));
        columns.push_back({ordinal, std::string(platform::beginningOf(text, longestName)), type,
                           platform::OdbcCellForm(connection->odbc, connection->statement, ordinal)});
    }
    return SQL_SUCCESS;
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
    values.clear();
    std::size_t size = 0;
    for (rows = 0; rows < most && size < blockSize; ++rows) {
        lastFetch = connection->IsInterrupted() ? SQLRETURN{SQL_ERROR}
                    : fromFirst && rows == 0
                        ? connection->odbc.FetchScroll(connection->statement, SQL_FETCH_FIRST, 0)
                        : connection->odbc.Fetch(connection->statement);
        if (platform::odbcSucceeded(connection->Check(lastFetch))) lastFetch = ReadRow();
        if (!platform::odbcSucceeded(lastFetch)) return;
        for (std::size_t i = values.size() - columns.size(); i < values.size(); ++i)
            size += sizeof values[i] + (values[i] ? values[i]->size() : 0);
    }
}

SQLRETURN SqlColumns::ReadRow() {
    for (const Column& column : columns) {
        SQLRETURN result = connection->Check(ReadValue(column, values.emplace_back()));
        if (!platform::odbcSucceeded(result)) return result;
    }
    return SQL_SUCCESS;
}

// Drivers write Singles with fewer digits than they have.
SQLRETURN SqlColumns::ReadValue(const Column& column, std::optional<std::string>& value) {
    const platform::Odbc& odbc = connection->odbc;
    bool isSingle = column.type == SQL_REAL;
    SQLLEN length = 0;
    std::string text, place;
    double number = 0;
    SQLRETURN result = isSingle
                           ? odbc.GetData(connection->statement, column.number, SQL_C_DOUBLE, &number,
                                          sizeof number, &length)
                           : platform::readOdbcText(odbc, connection->statement, column.number, text, length);
    if (!platform::odbcSucceeded(result) || length == SQL_NULL_DATA) return result;
    if (isSingle) {
        char digits[64];
        text.assign(digits, std::to_chars(digits, std::end(digits), static_cast<float>(number)).ptr);
    }
    const std::string_view readable = column.form.Readable(text, place);
    value = platform::isUtf8(readable) ? std::string(readable) : platform::toUtf8(readable);
    return result;
}

std::optional<std::string_view> SqlColumns::Value(int column) const {
    const std::optional<std::string>& value = values[static_cast<std::size_t>(row) * columns.size() + column];
    return value ? std::optional<std::string_view>(*value) : std::nullopt;
}
