#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/odbc.h"

namespace platform {

// As the driver calls the type of a column.
std::string odbcTypeName(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column);

// How a driver writes the values of a column where users would write them in another way.
class OdbcCellForm {
public:
    OdbcCellForm(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column);

    bool IsOfBits() const { return form == Form::bits || form == Form::bitsOrDigits; }  // which make a number
    bool IsPadded() const { return form == Form::padded; }  // with blanks, which its database doesn't compare
    // The text itself, or a readable one in its place.
    std::string_view Readable(std::string_view text, std::string& place) const;

private:
    enum class Form : std::uint8_t {
        plain,
        bits,          // MariaDB's BIT as its bytes
        bitsOrDigits,  // the same, or a number in digits
        capitals,      // PostgreSQL's uuid, which the database itself writes in small letters
        padded,        // a CHAR
        bytes          // MariaDB gives them as they are
    };
    Form form = Form::plain;
};

}  // namespace platform
