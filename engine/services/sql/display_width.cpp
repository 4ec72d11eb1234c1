#include "services/sql/display_width.h"

#include "platform/odbc.h"

// Drivers give texts without a fixed length a precision of 0 or a huge one.
static uint32_t widthFor(uint64_t precision, uint64_t charactersPerUnit, uint64_t extra) {
    constexpr uint32_t longest = 32767;
    if (precision == 0 || precision > longest) return longest;
    uint64_t width = precision * charactersPerUnit + extra;
    return width < longest ? static_cast<uint32_t>(width) : longest;
}

uint32_t sqlDisplayWidth(int16_t sqlType, uint64_t precision) {
    switch (sqlType) {
        case SQL_BIT: return 1;
        case SQL_TINYINT: return widthFor(precision, 1, 1);  // a sign
        case SQL_SMALLINT: return 6;
        case SQL_INTEGER: return 11;
        case SQL_BIGINT: return 20;
        case SQL_REAL: return 14;
        case SQL_FLOAT:
        case SQL_DOUBLE: return 24;
        case SQL_NUMERIC:
        case SQL_DECIMAL: return widthFor(precision, 1, 2);  // a sign and a decimal point
        case SQL_DATE: return 10;
        case SQL_TIME: return 8;
        case SQL_TIMESTAMP: return 23;
        case SQL_BINARY:
        case SQL_VARBINARY:
        case SQL_LONGVARBINARY: return widthFor(precision, 2, 0);  // two digits a byte
        default: return widthFor(precision, 1, 0);
    }
}
