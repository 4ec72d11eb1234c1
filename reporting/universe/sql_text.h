#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// SQL as users type it into joins, objects and conditions. It is only cut into its pieces: names are found in
// any dialect, and nothing is refused.
namespace reporting {

struct SqlPiece {
    enum class Kind : std::uint8_t {
        name,       // customer.city, public."order items".price, between
        call,       // the name of a function: sum, public.total
        literal,    // 'a text' or 12.5
        reference,  // @Select(Measures\Revenue), up to the first ")"
        symbol      // =, <=, (, and so on
    };
    Kind kind = Kind::symbol;
    std::size_t start = 0;
    std::size_t length = 0;
    std::vector<std::string> parts;  // of a name, without their quotes

    std::string_view In(std::string_view sql) const { return sql.substr(start, length); }
    bool IsWord(std::string_view word) const;  // a keyword, in any letter case
};

std::vector<SqlPiece> cutSql(std::string_view sql);  // without blanks and comments

// A comment at the end would swallow what a query writes behind the text.
std::string_view withoutLastComment(std::string_view sql);

// Names of tables: owner.table, where a part that holds a "." itself stands in quotation marks.
std::vector<std::string> splitTableName(std::string_view name);
std::string joinTableName(const std::vector<std::string>& parts);

// What a database makes of the letters of a name without quotation marks.
enum class LetterCase : std::uint8_t { kept, upper, lower };

// How a database takes names.
struct SqlNames {
    std::string mark = "\"";  // around what is no plain identifier
    LetterCase unquoted = LetterCase::kept;
    bool areTablesCaseSensitive = false;  // play and Play are two tables, also without the marks

    bool operator==(const SqlNames&) const = default;
};

// As SQL takes it: with quotation marks where the database would take it for something else.
std::string quoteIdentifier(std::string_view identifier, const SqlNames& names = {});
std::string quoteTableName(std::string_view name, const SqlNames& names = {});

std::string quoteText(std::string_view text);  // a text as a literal

}  // namespace reporting
