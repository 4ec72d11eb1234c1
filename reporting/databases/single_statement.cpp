#include "reporting/databases/single_statement.h"

#include "platform/text.h"

namespace reporting {

static bool hasAny(std::string_view signs, char wanted) {
    return signs.find(wanted) != signs.npos;
}

bool isSingleStatement(std::string_view sql) {
    sql = sql.substr(0, sql.find_last_not_of("; \t\r\n") + 1);
    const std::string_view untilLast = sql.substr(0, sql.rfind(';') + 1);  // empty where there is none
    char end = 0;  // of the text or name in which a place stands
    for (std::size_t place = 0; place < untilLast.size(); ++place) {
        const char sign = untilLast[place];
        const std::string_view pair = untilLast.substr(place, 2);
        const bool isInText = hasAny("'\"", end), isInName = hasAny("`]", end);
        if (sign == '\\' || (!isInText && (hasAny(";$#", sign) || pair == "--" || pair == "/*")))
            return false;
        if (isInName && hasAny("'\"", sign)) return false;  // not every database knows these names
        if (end) {
            if (sign == end) end = 0;
        } else if (hasAny("'\"`[", sign)) {
            end = sign == '[' ? ']' : sign;
        }
    }
    return platform::isUtf8(untilLast);  // else drivers take a quotation mark for a part of a letter
}

}  // namespace reporting
