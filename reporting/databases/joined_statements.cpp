#include "reporting/databases/joined_statements.h"

#include <algorithm>
#include <array>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

// No query has them as names without quotation marks.
constexpr std::array<std::string_view, 16> words = {
    "alter", "backup", "commit",         "create",    "dbcc",       "drop",        "exec",    "execute",
    "kill",  "set",    "opendatasource", "openquery", "openrowset", "reconfigure", "restore", "shutdown"};

// Beyond ASCII there are blanks too.
bool isInWord(char c) {
    constexpr std::string_view signs = "_@#$";
    return platform::isLetterOrDigit(c) || signs.find(c) != signs.npos;
}

// Behind a comment, which may have others in it.
std::size_t endOfComment(std::string_view sql, std::size_t start) {
    int depth = 0;
    for (std::size_t i = start; i + 1 < sql.size(); i++) {
        const std::string_view sign = sql.substr(i, 2);
        if (sign != "/*" && sign != "*/") continue;
        depth += sign == "/*" ? 1 : -1;
        i++;
        if (depth == 0) return i + 1;
    }
    return sql.size();
}

// Behind the word, text, quoted name or comment that begins there, or the sign. A doubled mark within a text
// or name begins the next one, which makes no difference here.
std::size_t endOfPiece(std::string_view sql, std::size_t start) {
    auto behind = [&](const char* signs) {
        return std::min(sql.find_first_of(signs, start + 1), sql.size() - 1) + 1;
    };
    if (isInWord(sql[start])) {
        std::size_t end = start;
        while (end < sql.size() && isInWord(sql[end])) end++;
        return end;
    }
    if (sql[start] == '\'') return behind("'");
    if (sql[start] == '"') return behind("\"");
    if (sql[start] == '[') return behind("]");
    if (sql.substr(start, 2) == "--") return behind("\r\n");
    return sql.substr(start, 2) == "/*" ? endOfComment(sql, start) : start + 1;
}

}  // namespace

std::string wordOfJoinedStatement(std::string_view sql) {
    for (std::size_t start = 0, end = 0; start < sql.size(); start = end) {
        end = endOfPiece(sql, start);
        const std::string_view piece = sql.substr(start, end - start);
        const bool isNumber = platform::isDigit(piece[0]) || piece[0] == '$';  // 1COMMIT are two
        for (std::string_view word : words) {
            const std::size_t before = piece.size() - std::min(word.size(), piece.size());
            if ((before == 0 || isNumber) && platform::equalNoCase(piece.substr(before), word))
                return std::string(word);
        }
    }
    return "";
}

}  // namespace reporting
