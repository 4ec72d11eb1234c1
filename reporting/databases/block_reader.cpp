/*
 * Fetches the rows of a statement into buffers bound to its columns, up to 500 rows at a time, and
 * appends each cell to its ResultColumn. The constructor asks the driver what it can do and
 * chooses between blocks, single bound rows and no buffers at all. A text that fits its buffer is
 * taken from there, and a longer one is read again by ReadLongCell, which also reads every cell
 * when there are no buffers. The driver writes to addresses inside this object, so it can't be
 * copied.
 */
#include "reporting/databases/block_reader.h"

#include <algorithm>

#include "platform/lost_characters.h"
#include "reporting/databases/database_error.h"

namespace reporting {

namespace {

constexpr std::size_t mostRowsInBlock = 500;

// The type that a value should have, and what the user can change.
std::string wantedInstead(ValueType type, std::string_view text) {
    if (type == ValueType::date)  // MariaDB has durations of many hours, and dates without a day
        return "date or time of day. Change the type of the object to text in the universe.";
    std::string wanted = "number. Change the type of the object in the universe.";
    // A text without a digit, such as abc, can't be an amount of money, so the hint is left out.
    if (text.find_first_of("0123456789") == text.npos) return wanted;
    // PostgreSQL formats amounts of money by the server's locale: $12.50
    return wanted +
           " If its column is of the type money, write CAST(... AS NUMERIC) around it in the SQL text of the "
           "object instead.";
}

// Faulty drivers give lengths that are no sizes of memory.
void requireLength(SQLLEN length) {
    // These two constants are negative but have a meaning: no value, and a length that the driver
    // can't tell. Another negative number, such as -7, would become a huge size when converted.
    if (length >= 0 || length == SQL_NULL_DATA || length == SQL_NO_TOTAL) return;
    throw DatabaseError("The driver of the database is faulty: it gives a value of " +
                        std::to_string(length) + " bytes.");
}

}  // namespace

BlockReader::BlockReader(const Session& usedSession, const OdbcHandle& runningStatement,
                         std::vector<ResultColumn>& target)
    : session(usedSession), statement(runningStatement), columns(target) {
    const platform::Odbc& odbc = odbcFunctions();
    for (std::size_t i = 1; i <= columns.size(); ++i) {
        forms.emplace_back(odbc, statement, static_cast<SQLUSMALLINT>(i));
        if (forms.back().IsUnclear())
            throw DatabaseError("The driver of the database doesn't tell which numbers \"" +
                                columns[i - 1].Name() +
                                "\" computes of BIT values. Write (...)+0 around its SQL text.");
    }
    // A text that doesn't fit into the block is read again. Drivers differ in which cells they can read
    // again.
    SQLUINTEGER abilities = 0;
    odbc.GetInfo(session.connection, SQL_GETDATA_EXTENSIONS, &abilities, sizeof abilities, nullptr);
    constexpr SQLUINTEGER anyBoundCell = SQL_GD_BOUND | SQL_GD_ANY_COLUMN | SQL_GD_ANY_ORDER;
    // ReadLongCell reads cells that are bound, and in an order that depends on their lengths, so
    // all three abilities are needed. Returning here leaves `blocks` empty, and AppendCell then
    // reads each cell on its own.
    if ((abilities & anyBoundCell) != anyBoundCell) return;
    auto* size = reinterpret_cast<SQLPOINTER>(mostRowsInBlock);
    // SQL_GD_BLOCK alone isn't enough: the product must also be marked as one that reads blocks
    // again, or the columns must be so short that no cell needs a second reading.
    bool canBeBlock = (abilities & SQL_GD_BLOCK) && (session.product->readsBlocksAgain || AreCellsLarge());
    if (canBeBlock &&
        platform::odbcSucceeded(odbc.SetStmtAttr(statement, SQL_ATTR_ROW_ARRAY_SIZE, size, 0))) {
        // This is set only when the driver has accepted the size; otherwise the buffers get one
        // row. It has to precede Bind, which sizes the buffers by it.
        rowsInBlock = mostRowsInBlock;
        odbc.SetStmtAttr(statement, SQL_ATTR_ROWS_FETCHED_PTR, &rowsRead, 0);
    }
    blocks.resize(columns.size());
    for (std::size_t column = 0; column < columns.size(); ++column) Bind(blocks[column], column);
}

bool BlockReader::AreCellsLarge() const {
    for (std::size_t column = 1; column <= columns.size(); ++column) {
        // If the driver gives no answer, this negative value remains and counts as too long. A
        // cell also holds the closing zero, so a column of 255 bytes fits and one of 256 doesn't.
        SQLLEN bytes = SQL_NO_TOTAL;
        odbcFunctions().ColAttribute(statement, static_cast<SQLUSMALLINT>(column), SQL_DESC_OCTET_LENGTH,
                                     nullptr, 0, nullptr, &bytes);
        if (bytes < 0 || bytes >= static_cast<SQLLEN>(cellSize)) return false;
    }
    return true;
}

void BlockReader::Bind(Block& block, std::size_t column) {
    const platform::Odbc& odbc = odbcFunctions();
    auto number = static_cast<SQLUSMALLINT>(column + 1);
    // Only the type is wanted, so it doesn't matter that the name is cut. If the call fails, the
    // type stays 0 and the column is read as text.
    std::array<SQLCHAR, 2> name{};
    SQLSMALLINT length, type = 0, digits, mayBeMissing;
    SQLULEN size;
    odbc.DescribeCol(statement, number, name.data(), name.size(), &length, &type, &size, &digits,
                     &mayBeMissing);
    // The driver writes straight into these vectors at each fetch, so their size must not change
    // after the binding.
    block.lengths.resize(rowsInBlock);
    bool isReal = type == SQL_REAL && columns[column].Type() == ValueType::number;
    if (isReal) {
        block.reals.resize(rowsInBlock);
    } else {
        block.cells.resize(rowsInBlock);
    }
    void* cells = isReal ? static_cast<void*>(block.reals.data()) : block.cells.data();
    statement.Check(odbc.BindCol(statement, number, isReal ? SQL_C_DOUBLE : SQL_C_CHAR, cells,
                                 isReal ? sizeof(double) : cellSize, block.lengths.data()));
}

BlockReader::~BlockReader() {
    // The driver has to forget the buffers before the vectors are freed.
    odbcFunctions().FreeStmt(statement, SQL_UNBIND);
}

bool BlockReader::ReadBlock(std::size_t mostRows, std::size_t mostCharacters) {
    SQLRETURN result = odbcFunctions().Fetch(statement);
    if (result == SQL_NO_DATA) return false;
    statement.Check(result);
    if (rowsRead > rowsInBlock)
        throw DatabaseError(
            "The driver of the database is faulty: it gives more rows than there is place for.");
    // The driver fills `rowsRead` only for blocks; otherwise a successful fetch is one row.
    // Fetched rows beyond `mostRows` are lost: with 500 fetched and a limit of 20, the next call
    // begins after the 500.
    std::size_t rows = std::min<std::size_t>(rowsInBlock == 1 ? 1 : rowsRead, mostRows);
    for (std::size_t row = 0; row < rows; ++row) {
        for (std::size_t column = 0; column < columns.size(); ++column)
            AppendCell(row, column, mostCharacters);
    }
    return true;
}

void BlockReader::AppendCell(std::size_t row, std::size_t column, std::size_t mostCharacters) {
    // `text` only points to characters in the block, in this string or in `readable`, so both
    // strings must live until the value is appended.
    std::string longText;
    std::string_view text;
    bool isMissing = false;
    // Without buffers no length is known yet, and SQL_NO_TOTAL leads to ReadLongCell below.
    SQLLEN length = blocks.empty() ? SQL_NO_TOTAL : blocks[column].lengths[row];
    requireLength(length);
    // This comes before the look at `reals`, as the driver puts no number there for a missing
    // value.
    if (length == SQL_NULL_DATA) {
        isMissing = true;
    } else if (!blocks.empty() && !blocks[column].reals.empty()) {
        // The number was a float in the database, so the way back from double loses nothing.
        return columns[column].AppendReal(static_cast<float>(blocks[column].reals[row]));
    } else if (length >= 0 && length < static_cast<SQLLEN>(cellSize)) {
        text = {blocks[column].cells[row].data(), static_cast<std::size_t>(length)};
    } else {
        isMissing = !ReadLongCell(row, column, longText);
        text = longText;
    }
    if (isMissing) return columns[column].AppendMissing();
    std::string readable;
    text = forms[column].Readable(text, readable);
    // A limit of 0 means none. Numbers and dates are never cut, as that would change their value.
    if (mostCharacters && columns[column].Type() == ValueType::text)
        text = platform::beginningOf(text, mostCharacters);
    if (columns[column].Append(text)) return;
    const bool isDate = columns[column].Type() == ValueType::date && !columns[column].dates;
    // The value doesn't fit the type. Where the column may change, it becomes text and takes the
    // value in a second attempt; a date column with a format of its own doesn't change merely
    // because of the zone.
    if (columns[column].mayBecomeText || (isDate && isOfOtherZone(text))) {
        columns[column].BecomeText();
        columns[column].Append(text);
        return;
    }
    if (columns[column].dates) {
        throw DatabaseError("The database gives \"" + shownValue(text) + "\" for \"" +
                            columns[column].Name() + "\", which is no date written as " +
                            columns[column].dates->Text() +
                            ". Change the format of the object in the universe.");
    }
    throw DatabaseError("The database gives \"" + shownValue(text) + "\" for \"" + columns[column].Name() +
                        "\", which is no " + wantedInstead(columns[column].Type(), text));
}

bool BlockReader::ReadLongCell(std::size_t row, std::size_t column, std::string& text) {
    const platform::Odbc& odbc = odbcFunctions();
    // The driver reads a cell again from its current row, which SetPos counts from 1: row 0 of the
    // block is 1 here.
    if (rowsInBlock > 1) statement.Check(odbc.SetPos(statement, row + 1, SQL_POSITION, SQL_LOCK_NO_CHANGE));
    SQLLEN length = 0;
    SQLRETURN result =
        platform::readOdbcText(odbc, statement, static_cast<SQLUSMALLINT>(column + 1), text, length);
    requireLength(length);
    statement.Check(result);
    // The fetch announced a text of some length, so an empty one now is an error and must not pass
    // for an empty value.
    if (text.empty() && !blocks.empty() && blocks[column].lengths[row] > 0)
        throw DatabaseError("The driver of the database is faulty: it doesn't give the whole text of \"" +
                            columns[column].Name() + "\".");
    return length != SQL_NULL_DATA;
}

}  // namespace reporting
