/*
 * Turns a range of a column's values into one string of bytes and back. Each length is stored plus
 * one, which leaves 0 for a missing value and tells it from an empty text, stored as 1.
 */
#include "reporting/databases/packed_column.h"

#include <algorithm>

#include "reporting/databases/written_value.h"

namespace reporting {

namespace {

void appendLength(std::string& packed, std::size_t length) {
    // Seven bits a byte, the lowest first; the high bit says that more follow. 300 becomes the
    // bytes 0xAC 0x02.
    for (; length >= 0x80; length >>= 7) packed += static_cast<char>((length & 0x7f) | 0x80);
    packed += static_cast<char>(length);
}

bool takeLength(std::string_view& packed, std::size_t& length) {
    length = 0;
    for (unsigned shift = 0; shift < 64 && !packed.empty(); shift += 7) {
        auto byte = static_cast<unsigned char>(packed.front());
        packed.remove_prefix(1);
        length |= std::size_t{byte & 0x7fu} << shift;
        if (byte < 0x80) return true;
    }
    // The bytes ended within a length, or it goes on after ten of them.
    return false;
}

}  // namespace

std::string packValues(const ResultColumn& column, std::size_t first, std::size_t count) {
    std::string packed;
    std::size_t end = std::min(first + count, column.Count());
    for (std::size_t row = first; row < end; ++row) {
        if (column.IsMissing(row)) {
            appendLength(packed, 0);
            continue;
        }
        bool isText = column.Type() == ValueType::text;
        // Holds the written form, since value is only a view of it.
        std::string text = isText ? "" : writtenValue(column, row);
        std::string_view value = isText ? column.TextAt(row) : text;
        appendLength(packed, value.size() + 1);
        packed += value;
    }
    return packed;
}

bool appendPacked(ResultColumn& column, std::string_view packed) {
    while (!packed.empty()) {
        std::size_t length;
        if (!takeLength(packed, length) || length > packed.size() + 1) return false;
        if (length == 0) {
            column.AppendMissing();
            continue;
        }
        // On failure, values appended before this one stay in the column.
        if (!column.Append(packed.substr(0, length - 1))) return false;
        packed.remove_prefix(length - 1);
    }
    return true;
}

}  // namespace reporting
