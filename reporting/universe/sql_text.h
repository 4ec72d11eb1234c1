#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A tokenizer for the SQL of joins, objects and conditions. It finds names in any dialect, and refuses no
// text.
namespace reporting {

struct SqlToken {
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

std::vector<SqlToken> tokenizeSql(std::string_view sql);  // without blanks and comments

// Removes a comment at the end, which would hide the rest of a query.
std::string_view withoutLastComment(std::string_view sql);

// Names of tables: owner.table, where a part that holds a "." itself stands in quotation marks.
std::vector<std::string> splitTableName(std::string_view name);
std::string joinTableName(const std::vector<std::string>& parts);

// The letter case in which a database stores names without quotes.
enum class LetterCase : std::uint8_t { kept, upper, lower };

// How a database treats identifiers.
struct SqlNames {
    std::string quote = "\"";  // around identifiers that need it
    LetterCase unquoted = LetterCase::kept;
    bool areTablesCaseSensitive = false;  // play and Play are two tables, also without quotes

    bool operator==(const SqlNames&) const = default;
};

// The identifier in SQL, with quotes if the database needs them.
std::string quoteIdentifier(std::string_view identifier, const SqlNames& names = {});
std::string quoteTableName(std::string_view name, const SqlNames& names = {});

std::string quoteText(std::string_view text);  // a text as a literal

}  // namespace reporting
