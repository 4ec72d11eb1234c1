/*
 * Finds out how a driver delivers the values of a column, and makes readable texts of them. The
 * constructor classifies the column once by its type, and Readable applies that form to one value
 * after another. Its result is a view of either the given text or `place`, so both have to outlive
 * it.
 */
#include "platform/odbc_cell_form.h"

#include <array>

#include "platform/text.h"

namespace platform {

std::string odbcAttribute(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column, SQLUSMALLINT attribute) {
    std::array<char, 512> text{};
    SQLSMALLINT length = 0;
    // The array is zeroed and its last byte withheld from the driver, so the text ends even where
    // the driver has filled the rest.
    SQLRETURN result =
        odbc.ColAttribute(statement, column, attribute, text.data(), text.size() - 1, &length, nullptr);
    return odbcSucceeded(result) ? text.data() : "";
}

std::string odbcTypeName(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column) {
    return odbcAttribute(odbc, statement, column, SQL_DESC_TYPE_NAME);
}

std::string digitsOfBytes(std::string_view bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (char byte : bytes) {
        // A plain char may be negative, and so would be the index that the shift gives.
        auto number = static_cast<unsigned char>(byte);
        text += {digits[number >> 4], digits[number & 15]};
    }
    return text;
}

OdbcCellForm::OdbcCellForm(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column) {
    SQLSMALLINT length, type = 0, digits, mayBeMissing;
    SQLULEN size;
    std::array<SQLCHAR, 512> name{};
    SQLRETURN result = odbc.DescribeCol(statement, column, name.data(), name.size(), &length, &type, &size,
                                        &digits, &mayBeMissing);
    // The form stays plain, so values pass unchanged.
    if (!odbcSucceeded(result)) return;
    if (type == SQL_CHAR || type == SQL_WCHAR) form = Form::padded;
    if (type == SQL_BINARY || type == SQL_VARBINARY || type == SQL_LONGVARBINARY) form = Form::bytes;
    // Other types are settled here; a SQL_BINARY column whose type isn't named "bit" keeps the
    // form `bytes`.
    if ((type != SQL_BIT && type != SQL_BINARY) || odbcTypeName(odbc, statement, column) != "bit") return;
    // What the server has computed comes in bytes or in digits. A single bit can't be taken for a digit.
    bool isColumn = !odbcAttribute(odbc, statement, column, SQL_DESC_BASE_COLUMN_NAME).empty();
    if (type == SQL_BIT) form = Form::bitOrDigit;
    if (type == SQL_BINARY) form = isColumn ? Form::bits : Form::unclearBits;
}

std::string_view OdbcCellForm::Readable(std::string_view text, std::string& place) const {
    if (form == Form::plain) return text;
    // For blanks alone, npos + 1 wraps to 0 and the result is empty.
    if (form == Form::padded) return text.substr(0, text.find_last_not_of(' ') + 1);
    if (form == Form::bytes) {
        if (isUtf8(text) && text.find('\0') == text.npos) return text;
        place = digitsOfBytes(text);
        return place;
    }
    constexpr std::size_t mostBytes = 8;
    bool areDigits = text.find_first_not_of("0123456789") == text.npos;
    // More than 8 bytes don't fit into the number. Digits stand for themselves unless the column
    // surely holds bytes.
    if (text.size() > mostBytes || (form != Form::bits && areDigits)) return text;
    std::uint64_t number = 0;
    // The first byte is the highest: 01 02 gives 1 * 256 + 2 = 258.
    for (char byte : text) number = number << 8 | static_cast<unsigned char>(byte);
    place = std::to_string(number);
    return place;
}

}  // namespace platform
