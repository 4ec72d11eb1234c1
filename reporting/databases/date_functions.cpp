/*
 * Rewrites date functions in one pass over the tokens of the SQL, copying the text between the
 * replaced tokens unchanged. A stack of open parentheses tells which closing one belongs to a
 * replaced function, so that calls can be nested.
 */
#include "reporting/databases/date_functions.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "platform/letter_case.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

std::string withOwnDateFunctions(const DatabaseProduct& product, const std::string& sql) {
    if (product.periods.front().empty()) return sql;
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    auto isWord = [&](std::size_t token, std::string_view word) {
        return token < tokens.size() && platform::equalNoCase(tokens[token].In(sql), word);
    };
    std::string changed;
    std::size_t copied = 0;
    auto replace = [&](std::size_t first, std::size_t last, std::string_view text) {
        // Replacements have to come in the order of the text, as each one first copies what was
        // left since the last.
        changed.append(sql, copied, tokens[first].start - copied).append(text);
        copied = tokens[last].start + tokens[last].length;
    };
    constexpr std::array functions = {"YEAR", "QUARTER", "MONTH"};
    std::vector<std::string_view> ends;  // replaces the ")" of each open parenthesis; empty: it stays
    for (std::size_t at = 0; at < tokens.size(); at++) {
        const auto function = std::ranges::find_if(functions, [&](const char* name) {
            return isWord(at, "{") && isWord(at + 1, "fn") && isWord(at + 2, name);
        });
        if (function != functions.end() && isWord(at + 3, "(")) {
            const std::string_view own = product.periods[std::size_t(function - functions.begin())];
            // For {fn QUARTER(d)}, SQLite gets "(CAST(strftime('%m', " here, then d, and at the
            // closing parenthesis ") AS INTEGER) + 2) / 3".
            replace(at, at + 3, own.substr(0, own.find('?')));
            ends.push_back(own.substr(own.find('?') + 1));
            at += 3;
        } else if (isWord(at, "(")) {
            // Other parentheses need an entry too, or the ")" of an inner call would end the
            // function around it.
            ends.emplace_back();
        } else if (isWord(at, ")") && !ends.empty()) {
            if (!ends.back().empty() && isWord(at + 1, "}")) replace(at, at + 1, ends.back());
            ends.pop_back();
        } else if (isWord(at, "date") && at > 0 && isWord(at - 1, "as") &&
                   std::ranges::any_of(ends, [](std::string_view end) { return !end.empty(); })) {
            replace(at, at, "TEXT");  // SQLite keeps dates as texts, of which CAST(... AS DATE) makes numbers
        }
    }
    return changed + sql.substr(copied);
}

}  // namespace reporting
