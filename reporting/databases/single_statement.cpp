#include "reporting/databases/single_statement.h"

#include "platform/text.h"

namespace reporting {

static bool hasAny(std::string_view characters, char wanted) {
    return characters.find(wanted) != characters.npos;
}

bool isSingleStatement(std::string_view sql) {
    sql = sql.substr(0, sql.find_last_not_of("; \t\r\n") + 1);
    const std::string_view untilLast = sql.substr(0, sql.rfind(';') + 1);  // empty if there is none
    char end = 0;  // closes the current literal or name; 0: there is none
    for (std::size_t at = 0; at < untilLast.size(); ++at) {
        const char character = untilLast[at];
        const std::string_view pair = untilLast.substr(at, 2);
        const bool isInText = hasAny("'\"", end), isInName = hasAny("`]", end);
        if (character == '\\' || (!isInText && (hasAny(";$#", character) || pair == "--" || pair == "/*")))
            return false;
        if (isInName && hasAny("'\"", character)) return false;  // not every database knows these quotes
        if (end) {
            if (character == end) end = 0;
        } else if (hasAny("'\"`[", character)) {
            end = character == '[' ? ']' : character;
        }
    }
    // In other encodings, drivers may take a quote for a part of a character.
    return platform::isUtf8(untilLast);
}

}  // namespace reporting
