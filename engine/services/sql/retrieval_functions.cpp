#include <algorithm>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/text_buffer.h"
#include "platform/shared_file.h"
#include "platform/text.h"
#include "runtime/files/file_names.h"
#include "services/sql/delimited_text.h"
#include "services/sql/result_columns.h"
#include "services/sql/sql_call.h"
#include "services/sql/variant_array.h"

// SQLRetrieve, SQLRetrieveToFile and SQLRequest.

// ---- Into an array

// What a database keeps as one text can be longer than a String.
static void requireRoom(const SqlResultLayout& layout, const SqlColumns& columns) {
    constexpr std::size_t longest = TextBuffer::longestText;
    for (int column = 0; column < layout.columns; ++column) {
        const std::string_view value = columns.Value(column).value_or("");
        if (value.size() <= longest) continue;
        const std::size_t length = platform::fromUtf8(value).size();
        if (length <= longest) continue;
        throw orxError(Message::OutOfStringSpace,
                       "\"" + columns.Name(column) + "\" has a text of " + std::to_string(length) +
                           " characters, and a String takes " + std::to_string(longest) +
                           ": SQLRetrieveToFile writes it whole");
    }
}

static void storeRow(VariantArray& array, const SqlResultLayout& layout, int row, const SqlColumns& columns) {
    for (int column = 0; column < layout.columns; ++column) {
        if (std::optional<std::string_view> value = columns.Value(column))
            array.StoreForeignText(layout.PlaceOfValue(column, row), *value, columns.Name(column));
        else
            array.StoreNull(layout.PlaceOfValue(column, row));
    }
}

// The number of rows stored, or what a failing fetch returned. The result stays open for the next call, until
// one finds no more rows. It is closed when a row can't be stored, so that no macro goes on behind that one.
static int32_t storeRows(SqlConnection& connection, VariantArray& array,
                         const SqlResultLayout::Wishes& wishes, bool fromFirst, bool rowsFirst) {
    SqlResultLayout layout(array.Size(), rowsFirst, connection.ResultColumns(), wishes);
    array.Clear();
    auto columns = std::make_shared<SqlColumns>(connection);
    SQLRETURN result = columns->ChooseFirst(layout.columns);
    if (!platform::odbcSucceeded(result)) return result;
    if (wishes.columnNames)
        for (int column = 0; column < layout.columns; ++column)
            array.StoreForeignText(layout.PlaceOfName(column), columns->Name(column), "The name of a column");

    for (int row = 0; row < layout.rows; ++row) {
        const bool goesBack = fromFirst && row == 0 && connection.fetchedRows > 0;
        result = columns->Fetch(layout.rows - row, goesBack);
        if (result == SQL_NO_DATA) {
            if (row == 0) connection.CloseResult();
            return row;
        }
        if (!platform::odbcSucceeded(result)) return result;
        try {
            requireRoom(layout, *columns);
        } catch (const orxError&) {
            connection.CloseResult();
            throw;
        }
        connection.fetchedRows++;
        storeRow(array, layout, row, *columns);
        if (wishes.rowNumbers) array.StoreLong(layout.PlaceOfNumber(row), connection.fetchedRows);
    }
    return layout.rows;
}

static int32_t retrieve(SqlConnection& connection, VariantArray& array, const SqlResultLayout::Wishes& wishes,
                        bool fromFirst, bool rowsFirst) {
    int32_t outcome = storeRows(connection, array, wishes, fromFirst, rowsFirst);
    array.RequireWholeTexts("SQLRetrieveToFile writes it whole. ");
    return outcome;
}

static bool isRowFirst(orxContext& context) {
    return context.Instance()->HasFlag(ORX_INSTANCE_ROWS_FIRST);
}

ORX_VARIANT SQLRetrieve(int32_t connection, ORX_DESCR* destination, int16_t maxColumns, int16_t maxRows,
                        int16_t columnNames, int16_t rowNumbers, int16_t fetchFirst, orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        VariantArray array(*context, *destination);
        if (array.Dimensions() != 2 || maxColumns < 0 || maxRows < 0) return SQL_ERROR;
        SqlUse chosen(connections.Choose(connection));
        if (!chosen) return SQL_ERROR;
        return retrieve(*chosen, array, {maxColumns, maxRows, columnNames != 0, rowNumbers != 0},
                        fetchFirst != 0, isRowFirst(*context));
    });
}

// ---- At once

namespace {

// Closes a connection however its use ends.
struct ConnectionCloser {
    ~ConnectionCloser() { connections.CloseButKeepErrors(number); }
    SqlConnectionTable& connections;
    int32_t number;
};

}  // namespace

ORX_VARIANT SQLRequest(ORX_DESCR* connectionText, ORX_DESCR* query, ORX_DESCR* completedText, int16_t prompt,
                       int16_t columnNames, ORX_DESCR* result, orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        VariantArray array(*context, *result);
        if (array.Dimensions() != 2) return SQL_ERROR;
        int32_t number = SQLOpen(connectionText, completedText, prompt, context).asLong;
        if (number <= SQL_NO_DATA) return number;
        ConnectionCloser closer{connections, number};
        SqlUse connection(connections.Find(number));
        if (!connection) return SQL_ERROR;
        int32_t outcome = connection->Execute(std::string(textOf(*query)));
        if (outcome <= 0 || connection->ResultColumns() == 0) return outcome;
        return retrieve(*connection, array, {.columnNames = columnNames != 0}, false, isRowFirst(*context));
    });
}

// ---- Into a file

namespace {

// By the rules of Open. Empty: it would refuse the name.
std::string pathOf(std::string_view name) {
    try {
        return plainPath(name);
    } catch (const orxError&) {
        return {};
    }
}

constexpr std::size_t blockSize = 1 << 16;

// In code page 1252, as macros read it, or in UTF-8 with its mark once a text needs that.
class TextFile {
public:
    explicit TextFile(std::string_view name) {
        isSound = file.Open(pathOf(name), platform::FileAccess::readWrite, {},
                            platform::FileCreation::alwaysEmpty) == std::errc{};
    }

    bool IsSound() const { return isSound; }  // false: it can't be opened or written
    void Write(std::string& text) {
        if (!isUtf8 && !platform::fitsEngine(text)) BecomeUtf8();
        sizeInUtf8 += static_cast<int64_t>(text.size());
        if (!isUtf8) text = platform::fromUtf8(text);
        WriteAt(position, text);
        position += static_cast<int64_t>(text.size());
        text.clear();
    }
    bool Close() { return file.Close() && isSound; }

private:
    void WriteAt(int64_t place, std::string_view bytes) {
        isSound = isSound && file.Write(place, bytes.data(), bytes.size()).count == bytes.size();
    }
    // From the end, as the text gets longer.
    void BecomeUtf8() {
        const auto markSize = static_cast<int64_t>(platform::utf8Mark.size());
        int64_t end = markSize + sizeInUtf8;
        for (int64_t start = position; start > 0 && isSound;) {
            std::string block(std::min<std::size_t>(blockSize, start), '\0');
            start -= static_cast<int64_t>(block.size());
            isSound = file.Read(start, block.data(), block.size()).count == block.size();
            block = platform::toUtf8(block);
            end -= static_cast<int64_t>(block.size());
            WriteAt(end, block);
        }
        WriteAt(0, platform::utf8Mark);
        position = markSize + sizeInUtf8;
        isUtf8 = true;
    }

    platform::SharedFile file;
    int64_t position = 0, sizeInUtf8 = 0;  // without the mark
    bool isUtf8 = false;
    bool isSound = false;
};

}  // namespace

static int32_t retrieveToFile(SqlConnection& connection, TextFile& file, bool columnNames,
                              std::optional<std::string_view> delimiter) {
    DelimitedText lines(delimiter);
    auto columns = std::make_shared<SqlColumns>(connection);
    SQLRETURN result = columns->ChooseFirst(connection.ResultColumns());
    if (!platform::odbcSucceeded(result)) return result;
    if (columnNames) {
        for (int column = 0; column < columns->Count(); ++column) lines.AddField(columns->Name(column));
        lines.EndLine();
    }
    int32_t rows = 0;
    while (file.IsSound() && platform::odbcSucceeded(result = columns->Fetch())) {
        for (int column = 0; column < columns->Count(); ++column)
            lines.AddField(columns->Value(column).value_or(""));
        lines.EndLine();
        rows++;
        if (lines.text.size() > blockSize) file.Write(lines.text);
    }
    file.Write(lines.text);
    if (!file.Close()) return connection.Refuse("The file can't be written: the disk may be full");
    return result == SQL_NO_DATA ? rows : result;
}

ORX_VARIANT SQLRetrieveToFile(int32_t connection, ORX_DESCR* fileName, int16_t columnNames,
                              ORX_VARIANT* columnDelimiter, orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        SqlUse chosen(connections.Find(connection));
        if (!chosen) return SQL_ERROR;
        TextFile file(textOf(*fileName));
        if (!file.IsSound())
            return chosen->Refuse("No file can be made here: " + std::string(textOf(*fileName)));
        std::optional<std::string> delimiter;
        if (columnDelimiter && columnDelimiter->type == ORX_VT_STRING)
            delimiter = platform::toUtf8(textOf(columnDelimiter->asString));
        int32_t outcome = retrieveToFile(*chosen, file, columnNames == 1, delimiter);
        chosen->CloseResult();
        return outcome;
    });
}
