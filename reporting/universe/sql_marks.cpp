#include "reporting/universe/sql_marks.h"

#include <algorithm>

#include "reporting/universe/sql_text.h"
#include "reporting/universe/universe_error.h"

namespace reporting {

// Comments, escaped quotation marks, and texts between signs of one's own: $$it's$$.
static bool isReadDifferently(std::string_view sql) {
    constexpr std::string_view signs[] = {"--", "/*", "#", "\\'", "\\\"", "$"};
    return std::ranges::any_of(signs, [&](std::string_view sign) { return sql.find(sign) != sql.npos; });
}

// The mark that would end the name or text. 0: it has its end.
static char missingEnd(std::string_view piece) {
    constexpr std::string_view begins = "'\"`[", ends = "'\"`]";
    for (std::size_t at = 0; at < piece.size(); at++) {
        const std::size_t mark = begins.find(piece[at]);
        if (mark == begins.npos) continue;
        at = piece.find(ends[mark], at + 1);
        if (at == piece.npos) return ends[mark];
    }
    return 0;
}

std::string faultOfMarks(std::string_view sql) {
    if (isReadDifferently(sql)) return "";
    int open = 0;
    bool hasReference = false;  // one to "Revenue (net)" is followed by a bracket of its name
    char missing = 0;
    for (const SqlPiece& piece : cutSql(sql)) {
        const std::string_view text = piece.In(sql);
        if (piece.kind == SqlPiece::Kind::reference) {
            hasReference = true;
            if (!text.ends_with(')')) missing = ')';
        } else if (piece.kind != SqlPiece::Kind::symbol) {
            missing = missingEnd(text);
        } else if (text == "(") {
            open++;
        } else if (text == ")" && open-- == 0) {
            if (!hasReference) return "There is a ) without a ( before it.";
            open = 0;
        }
    }
    if (missing == 0 && open > 0) missing = ')';
    return missing == 0 ? "" : std::string("A closing ") + missing + " is missing.";
}

void checkNewMarks(std::string_view former, std::string_view sql) {
    const std::string fault = faultOfMarks(sql);
    if (!fault.empty() && fault != faultOfMarks(former)) throw UniverseError(fault);
}

}  // namespace reporting
