#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// SQL as users type it into joins, objects and conditions. It is only cut into its pieces: names are found in
// any dialect, and nothing is refused.
namespace mavik {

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

// Names of tables: owner.table, where a part that holds a "." itself stands in quotation marks.
std::vector<std::string> splitTableName(std::string_view name);
std::string joinTableName(const std::vector<std::string>& parts);

// As SQL takes it: parts that are no plain identifiers are quoted with the database's character.
std::string quoteIdentifier(std::string_view identifier, char quote = '"');
std::string quoteTableName(std::string_view name, char quote = '"');
std::string quoteColumn(std::string_view table, std::string_view column);  // with its table before it

}  // namespace mavik
