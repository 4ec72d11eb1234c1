#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/odbc.h"

namespace platform {

// An attribute of a column that is a text, such as SQL_DESC_TYPE_NAME. Empty: the driver has none.
std::string odbcAttribute(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column, SQLUSMALLINT attribute);
std::string odbcTypeName(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column);

// In hexadecimal, as drivers write bytes.
std::string digitsOfBytes(std::string_view bytes);

// How a driver writes the values of a column, to make readable texts of them.
class OdbcCellForm {
public:
    OdbcCellForm(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column);

    // Whether the values are bits, which are read as a number.
    bool IsOfBits() const { return form == Form::bits || form == Form::bitOrDigit || IsUnclear(); }
    bool IsUnclear() const { return form == Form::unclearBits; }  // "2" may stand for 2 or for 50
    // The text itself, or a readable one in its place.
    std::string_view Readable(std::string_view text, std::string& place) const;

private:
    enum class Form : std::uint8_t {
        plain,
        bits,         // MariaDB's BIT as its bytes
        unclearBits,  // the same, or a number in digits
        bitOrDigit,
        padded,  // a CHAR, with blanks behind its text, which databases don't compare
        bytes    // MariaDB gives them as they are
    };
    Form form = Form::plain;
};

}  // namespace platform
