#include "reporting/databases/single_statement.h"

#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

bool hasQuotes(std::string_view text) {
    return text.find_first_of("'\"") != text.npos;
}

// What stands between two pieces: blanks and comments. Some databases take comments inside comments, run
// those with "!", and need a blank behind "--".
bool isPlain(std::string_view between) {
    int depth = 0;
    for (std::size_t i = 0; i + 1 < between.size(); i++) {
        std::string_view sign = between.substr(i, 2);
        char next = i + 2 < between.size() ? between[i + 2] : ' ';
        if (sign == "/*" && (++depth > 1 || next == '!')) return false;
        if (sign == "*/") depth--;
        if (sign == "--" && depth == 0 && static_cast<unsigned char>(next) > ' ') return false;
    }
    return true;
}

// A piece that some databases read on beyond its end, or end before.
bool isReadDifferently(std::string_view sql, const SqlPiece& piece) {
    std::string_view text = piece.In(sql);
    for (std::size_t i = 0; i + 1 < text.size(); i++) {  // quotes behind a "\" belong to the text in some
        if (text[i] == '\\' && hasQuotes(text.substr(++i, 1))) return true;
    }
    if (text.starts_with('['))
        return hasQuotes(sql.substr(piece.start, sql.find(']', piece.start) - piece.start));
    bool isQuoted = hasQuotes(text.substr(0, 1));
    return text == "$" || (!isQuoted && text.find('#') != text.npos);  // $$ a text $$, # a comment
}

}  // namespace

bool isSingleStatement(std::string_view sql) {
    sql = sql.substr(0, sql.find_last_not_of("; \t\r\n\f\v") + 1);
    std::size_t lastEnd = sql.rfind(';');
    if (lastEnd == sql.npos) return true;
    std::size_t read = 0;
    bool hasEnded = false;  // only a comment may follow
    for (const SqlPiece& piece : cutSql(sql)) {
        if (hasEnded || !isPlain(sql.substr(read, piece.start - read))) return false;
        hasEnded = piece.In(sql) == ";";
        if (piece.start > lastEnd) return true;
        if (isReadDifferently(sql, piece)) return false;
        read = piece.start + piece.length;
    }
    return isPlain(sql.substr(read));
}

}  // namespace reporting
