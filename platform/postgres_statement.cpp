/*
 * Judges a PostgreSQL text by its words, without a full grammar. A reader cuts it into pieces and
 * gives a quoted text as one, so that a semicolon or keyword within quotes doesn't count. The
 * constructor goes through the pieces of the first statement once, with the depth of parentheses
 * and the piece before as its only context. The search for COPY goes on through the later
 * statements too.
 */
#include "platform/postgres_statement.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace platform {

namespace {

// Bytes from 0x80 on belong to letters beyond ASCII, which names may have. Without the cast, they
// would be negative where char is signed.
bool continuesWord(char c) {
    return isLetterOrDigit(c) || c == '_' || c == '$' || static_cast<unsigned char>(c) >= 0x80;
}

bool isOneOf(std::string_view word, auto... words) {
    return (equalNoCase(word, words) || ...);
}

// Gives words, quoted texts and signs, without the blanks and comments between them.
class PieceReader {
public:
    // Pieces are views into this text, so it must outlive them, and their addresses tell their
    // places in it.
    explicit PieceReader(std::string_view text) : sql(text) {}

    std::string_view Next() {  // empty: there is none
        SkipBlanks();
        const std::size_t start = at;
        if (at == sql.size()) return {};
        const char first = sql[at++];
        if (first == '\'' || first == '"') {
            SkipQuoted(first, false);
        } else if (first == '$') {
            SkipDollarQuoted(start);
        } else if (continuesWord(first)) {
            while (at < sql.size() && continuesWord(sql[at])) ++at;
            // In E'it\'s', the backslash keeps the second quote from ending the text. The e must
            // touch the quote; behind a blank, the quote begins a plain text.
            const bool hasEscapes = isOneOf(sql.substr(start, at - start), "e") && StartsWith("'");
            if (hasEscapes) SkipQuoted(sql[at++], true);
        }
        return sql.substr(start, at - start);
    }

private:
    bool StartsWith(std::string_view sign) const { return sql.substr(at).starts_with(sign); }

    void SkipBlanks() {
        int comments = 0;  // PostgreSQL takes them within others
        while (at < sql.size()) {
            if (StartsWith("/*") || (comments > 0 && StartsWith("*/"))) {
                // A slash here begins an opening sign and goes one level deeper, a star begins a
                // closing one. So an inner comment ends only itself.
                comments += sql[at] == '/' ? 1 : -1;
                at += 2;
            } else if (comments == 0 && StartsWith("--")) {
                at = std::min(sql.find_first_of("\r\n", at), sql.size());
            } else if (comments > 0 || std::string_view(" \t\r\n\f\v").find(sql[at]) != sql.npos) {
                ++at;
            } else {
                return;
            }
        }
    }

    void SkipQuoted(char mark, bool hasEscapes) {
        while (at < sql.size()) {
            const char c = sql[at++];
            // A doubled mark stands for one within the text: 'it''s' is a single piece. As at has
            // moved on, StartsWith looks at what follows c.
            const bool isPair = (c == '\\' && hasEscapes) || (c == mark && StartsWith({&mark, 1}));
            if (isPair) {
                // A backslash may be the last character, and at must not pass the end.
                at = std::min(at + 1, sql.size());
            } else if (c == mark) {
                return;
            }
        }
    }

    void SkipDollarQuoted(std::size_t start) {  // $$ a text $$, or $name$ another one $name$
        std::size_t markEnd = at;
        while (markEnd < sql.size() && sql[markEnd] != '$' && continuesWord(sql[markEnd])) ++markEnd;
        // Not a quoted text, as with the parameter $1: at stays behind the sign, and 1 becomes the
        // next piece.
        if (markEnd == sql.size() || sql[markEnd] != '$') return;
        const std::string_view mark = sql.substr(start, markEnd + 1 - start);
        const std::size_t end = sql.find(mark, markEnd + 1);
        // Without a closing mark, the text takes all the rest.
        at = end == sql.npos ? sql.size() : end + mark.size();
    }

    std::string_view sql;
    std::size_t at = 0;
};

}  // namespace

PostgresStatement::PostgresStatement(std::string_view sql) : end(sql.size()) {
    PieceReader pieces(sql);
    int depth = 0;
    bool isNaming = false, returnsRows = false;  // the names of WITH
    for (std::string_view before, piece; !(piece = pieces.Next()).empty(); before = piece) {
        const auto place = static_cast<std::size_t>(piece.data() - sql.data());
        if (depth == 0 && piece == ";") {
            end = place;
            break;
        }
        const bool isQuery = isOneOf(piece, "select", "values", "table");
        const bool isChange = isOneOf(piece, "insert", "update", "delete", "merge");
        // The first piece decides what kind of statement this is. A parenthesis may open a query.
        if (before.empty()) {
            isNaming = isOneOf(piece, "with");
            mayGiveRows = isNaming || isQuery || piece == "(";
            writes = isChange;
        } else if (isNaming && depth == 0 && (isQuery || isChange || (before == ")" && piece == "("))) {
            // The names end at the first query or change outside parentheses, or at a parenthesis
            // that opens straight after one closes. In "WITH a AS (SELECT 1) INSERT INTO b TABLE
            // a", main becomes 21, the place of INSERT.
            isNaming = false;
            main = place;
            writes = writes || isChange;
        } else if (isNaming && before == "(") {
            // A named part can write although the main one only reads, as in WITH a AS (DELETE
            // FROM b RETURNING *) SELECT.
            writes = writes || isChange;
        }
        returnsRows = returnsRows || isOneOf(piece, "returning");
        // Changed last, so the tests above see an opening parenthesis at the depth outside it.
        depth += piece == "(" ? 1 : piece == ")" ? -1 : 0;
    }
    // UPDATE alone gives no rows, but with RETURNING it may.
    mayGiveRows = mayGiveRows || (writes && returnsRows);
}

bool copiesOverConnection(std::string_view sql) {
    PieceReader pieces(sql);
    bool isCopy = false;
    // The first piece counts as if a semicolon stood before it, so it too can begin a COPY.
    for (std::string_view before = ";", piece; !(piece = pieces.Next()).empty(); before = piece) {
        if (before == ";") isCopy = isOneOf(piece, "copy");
        // A file called 'stdin' doesn't match, since its piece includes the quotes.
        if (isCopy && isOneOf(before, "from", "to") && isOneOf(piece, "stdin", "stdout")) return true;
    }
    return false;
}

}  // namespace platform
