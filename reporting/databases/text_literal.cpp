/*
 * Quotes a text plainly, unless it has a backslash or zero byte and the database is PostgreSQL or
 * knows backslash escapes.
 */
#include "reporting/databases/text_literal.h"

#include "platform/odbc_cell_form.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

std::string textLiteral(std::string_view text, const DatabaseProduct& product) {
    // The length is given because the view would otherwise end before the zero byte.
    const bool isOdd = text.find_first_of(std::string_view("\\\0", 2)) != text.npos;
    const bool isOfPostgres = product.id == DatabaseProduct::Id::postgres;
    if (!isOdd || (!isOfPostgres && !product.hasBackslashEscapes)) return quoteText(text);
    // Databases related to MariaDB don't all know character sets.
    if (product.id == DatabaseProduct::Id::mariaDb)
        return "_utf8mb4 X'" + platform::digitsOfBytes(text) + '\'';
    std::string doubled;
    for (char c : text) doubled.append(c == '\\' ? 2 : 1, c);
    // E makes PostgreSQL read escapes whatever its setting: a\b becomes E'a\\b'.
    return (isOfPostgres ? "E" : "") + quoteText(doubled);
}

}  // namespace reporting
