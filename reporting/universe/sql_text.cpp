/*
 * Reads SQL just far enough to find names, calls, literals and symbols with their places, and
 * writes names and texts with the quotes they need. The tokenizer goes from left to right and
 * skips blanks and comments between tokens, so positions refer to the text as typed. Names of
 * tables are split at their dots, and each part is quoted by itself. No text is refused: unclosed
 * comments, quotes and references reach to its end.
 */
#include "reporting/universe/sql_text.h"

#include <algorithm>
#include <utility>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

bool beginsName(char c) {  // bytes of longer characters count as letters
    return platform::isLetter(c) || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}
bool isBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}
// $ and # count only behind the first character, so $1 is no name. Numbers are read with this too,
// which keeps 0x1F in one piece.
bool continuesName(char c) {
    return beginsName(c) || platform::isDigit(c) || c == '$' || c == '#';
}

// The length of the comment at the beginning of a text. 0: there is none.
std::size_t lengthOfComment(std::string_view sql) {
    if (sql.starts_with("--")) return std::min(sql.find('\n'), sql.size());
    if (!sql.starts_with("/*")) return 0;
    const std::size_t end = sql.find("*/", 2);
    return end == sql.npos ? sql.size() : end + 2;
}

// All reading goes by the one position at. ReadToken must move it by at least one character, else
// Read would never end, and a method that looks ahead in vain puts it back.
class SqlTokenizer {
public:
    explicit SqlTokenizer(std::string_view sql) : sql(sql) {}

    std::vector<SqlToken> Read() {
        for (SkipBlanks(); at < sql.size(); SkipBlanks()) {
            SqlToken token;
            token.start = at;
            token.kind = ReadToken(token.parts);
            token.length = at - token.start;
            tokens.push_back(std::move(token));
        }
        return std::move(tokens);
    }

private:
    char Peek(std::size_t ahead = 0) const { return at + ahead < sql.size() ? sql[at + ahead] : '\0'; }

    void SkipBlanks() {
        while (at < sql.size()) {
            if (isBlank(Peek())) {
                at++;
            } else if (const std::size_t length = lengthOfComment(sql.substr(at))) {
                at += length;
            } else {
                return;
            }
        }
    }

    SqlToken::Kind ReadToken(std::vector<std::string>& parts) {
        if (Peek() == '\'') {
            ReadQuoted('\'');
            return SqlToken::Kind::literal;
        }
        // Letters and points belong to a number: 1.5e3 is one token, but 1e-5 makes three, as the
        // sign ends the first.
        if (platform::isDigit(Peek()) || (Peek() == '.' && platform::isDigit(Peek(1)))) {
            while (continuesName(Peek()) || Peek() == '.') at++;
            return SqlToken::Kind::literal;
        }
        // References are tried first, as @Select would pass for a variable too.
        if (Peek() == '@' && ReadReference()) return SqlToken::Kind::reference;
        if (Peek() == '@' && beginsName(Peek(1))) {  // a variable of the database
            ReadWord(at + 1);
            return SqlToken::Kind::symbol;
        }
        if (StartsPart() && !IsSubscript()) {
            ReadName(parts);
            return IsCall() ? SqlToken::Kind::call : SqlToken::Kind::name;
        }
        ReadSymbol();
        return SqlToken::Kind::symbol;
    }

    // @Select(Class\Object), where there may be blanks before the word and behind it. False: nothing was
    // read.
    bool ReadReference() {
        const std::size_t start = at++;
        SkipBlanks();
        std::string_view word = ReadWord(at);
        bool isKnown = platform::equalNoCase(word, "Select") || platform::equalNoCase(word, "Where");
        bool isReference = isKnown && IsCall();
        // The first ) ends it, so @Select(A\Revenue (net)) leaves its last ) behind as a symbol.
        // Without any ) the reference takes the whole rest.
        at = isReference ? std::min(sql.find(')', at), sql.size() - 1) + 1 : start;
        return isReference;
    }

    std::string_view ReadWord(std::size_t start) {
        at = start;
        while (continuesName(Peek())) at++;
        return sql.substr(start, at - start);
    }

    bool StartsPart() const { return beginsName(Peek()) || Peek() == '"' || Peek() == '`' || Peek() == '['; }

    bool IsSubscript() const {
        // In a[1] the bracket follows a name directly and is a symbol, while the one in a [b]
        // begins a name of its own.
        return Peek() == '[' && at > 0 && (continuesName(sql[at - 1]) || sql[at - 1] == ')');
    }

    void ReadName(std::vector<std::string>& parts) {
        for (;;) {
            parts.push_back(ReadPart());
            // Kept before blanks are skipped: a . b is one name with two parts, but if no part
            // follows the dot, neither the blanks nor the dot belong to the token.
            std::size_t end = at;
            SkipBlanks();
            if (Peek() == '.') {
                at++;
                SkipBlanks();
                if (StartsPart()) continue;
                if (Peek() == '*') {
                    at++;
                    parts.emplace_back("*");
                    return;
                }
            }
            at = end;
            return;
        }
    }

    std::string ReadPart() {
        if (Peek() == '[') return ReadQuoted(']');
        if (!beginsName(Peek())) return ReadQuoted(Peek());
        return std::string(ReadWord(at));
    }

    // A doubled quote stands for itself. Without a closing quote, all of the text is read.
    std::string ReadQuoted(char quote) {
        std::string content;
        for (at++; at < sql.size(); at++) {
            // A quote that stands alone ends the content. Of a pair, the first is skipped and the
            // second is kept: 'it''s' gives it's.
            if (Peek() == quote && Peek(1) != quote) {
                at++;
                break;
            }
            if (Peek() == quote) at++;
            content += Peek();
        }
        return content;
    }

    // Whether a parenthesis follows. "(+)", which some databases write behind columns of outer joins, doesn't
    // count.
    bool IsCall() {
        // Looks past the blanks, then goes back, so that the token ends with its name. The word in
        // before a parenthesis counts as a call too.
        std::size_t end = at;
        SkipBlanks();
        bool isCall = Peek() == '(' && Peek(1) != '+';
        at = end;
        return isCall;
    }

    void ReadSymbol() {
        // A run of these is one token, such as <= or <>, so >= can't be mistaken for a comparison
        // by = alone.
        constexpr std::string_view comparison = "<>=!";
        if (comparison.find(Peek()) == comparison.npos) {
            at++;
            return;
        }
        while (at < sql.size() && comparison.find(Peek()) != comparison.npos) at++;
    }

    std::string_view sql;
    std::size_t at = 0;
    std::vector<SqlToken> tokens;
};

}  // namespace

bool SqlToken::IsWord(std::string_view word) const {
    // The length rules out quoted names: "and" has 5 characters with its quotes, the word has 3.
    // The kind doesn't matter, so AND before a parenthesis, which is read as a call, is found as
    // well.
    return parts.size() == 1 && platform::equalNoCase(parts[0], word) && length == word.size();
}

std::vector<SqlToken> tokenizeSql(std::string_view sql) {
    return SqlTokenizer(sql).Read();
}

std::string_view withoutLastComment(std::string_view sql) {
    std::vector<SqlToken> tokens = tokenizeSql(sql);
    std::size_t end = tokens.empty() ? 0 : tokens.back().start + tokens.back().length;
    bool endsWithComment = false;
    // Only blanks and comments are left behind the last token. A comment that is run moves the end
    // behind itself, so just what follows it can go. a=1 -- c is cut to a=1, and blanks without a
    // comment stay.
    for (std::size_t at = end; at < sql.size();) {
        const std::string_view rest = sql.substr(at);
        const std::size_t length = lengthOfComment(rest);
        const bool isRun = rest.starts_with("/*!") || rest.starts_with("/*M!");  // MariaDB runs it
        at += std::max(length, std::size_t{1});
        if (isRun) end = at;
        if (length > 0) endsWithComment = !isRun;
    }
    return endsWithComment ? sql.substr(0, end) : sql;
}

std::vector<std::string> splitTableName(std::string_view name) {
    // Begins with one empty part, so even an empty name gives one. public."a.b" gives public and
    // a.b, as a dot within quotes doesn't separate.
    std::vector<std::string> parts(1);
    bool isQuoted = false;
    for (std::size_t i = 0; i < name.size(); i++) {
        if (name[i] == '"' && isQuoted && i + 1 < name.size() && name[i + 1] == '"') {
            parts.back() += name[i++];
        } else if (name[i] == '"') {
            isQuoted = !isQuoted;
        } else if (name[i] == '.' && !isQuoted) {
            parts.emplace_back();
        } else {
            parts.back() += name[i];
        }
    }
    return parts;
}

std::string joinTableName(const std::vector<std::string>& parts) {
    std::string name;
    for (const std::string& part : parts) {
        if (!name.empty()) name += '.';
        // splitTableName would take a bare dot or quote within a part for a mark.
        bool needsQuotes = part.find_first_of(".\"") != part.npos;
        name += needsQuotes ? quoteIdentifier(part) : part;
    }
    return name;
}

// Words that PostgreSQL, MariaDB or SQLite refuse as names of tables or columns without quotes.
static bool isReservedWord(std::string_view word) {
    static constexpr std::string_view reserved =
        " accessible add all alter analyse analyze and any array as asc asensitive asymmetric authorization "
        "autoincrement before between bigint binary blob both by call cascade case cast change char "
        "character check collate collation column commit concurrently condition constraint continue convert "
        "create cross current_catalog current_date current_role current_schema current_time "
        "current_timestamp current_user cursor databases dec decimal declare default deferrable delayed "
        "delete desc describe deterministic distinct distinctrow div do double drop each else elseif "
        "enclosed end escape escaped except exists exit explain false fetch float float4 float8 for force "
        "foreign freeze from full fulltext grant group having high_priority if ignore ilike in index infile "
        "initially inner inout insensitive insert int int1 int2 int3 int4 int8 integer intersect interval "
        "into is isnull iterate join key keys kill lateral leading leave left like limit linear lines load "
        "localtime localtimestamp lock long longblob longtext loop low_priority match maxvalue mediumblob "
        "mediumint mediumtext middleint mod modifies natural not nothing notnull null numeric offset on "
        "only optimize optionally or order out outer outfile over overlaps partition placing portion "
        "precision primary procedure purge range read read_write reads real recursive references regexp "
        "release rename repeat replace require resignal restrict return returning revoke right rlike "
        "row_number rows schemas select sensitive separator session_user set show signal similar smallint "
        "some spatial specific sql sqlexception sqlstate sqlwarning ssl starting straight_join symmetric "
        "table tablesample terminated then tinyblob tinyint tinytext to trailing transaction trigger true "
        "undo union unique unlock unsigned update usage use user using utc_date utc_time utc_timestamp "
        "values varbinary varchar varcharacter variadic varying verbose when where while window with write "
        "xor year_month zerofill ";
    // Blanks around the word make find match whole words: row isn't found in rows. Each entry of
    // the list therefore needs a blank on both sides, also across its lines, and lower case.
    std::string wanted = " ";
    for (char c : word) wanted += platform::toLower(c);
    return reserved.find(wanted + ' ') != reserved.npos;
}

std::string quoteIdentifier(std::string_view identifier, const SqlNames& names) {
    // With lower as the case of unquoted names, order_id stays bare, OrderId gets quotes since its
    // capitals would be lost, and order gets them as a reserved word.
    bool isPlain = !identifier.empty() && !platform::isDigit(identifier[0]) &&
                   std::ranges::all_of(identifier, [&](char c) {
                       return (platform::isLetterOrDigit(c) || c == '_') &&
                              (names.unquoted != LetterCase::lower || platform::toLower(c) == c) &&
                              (names.unquoted != LetterCase::upper || platform::toUpper(c) == c);
                   });
    if (identifier == "*" || (isPlain && !isReservedWord(identifier))) return std::string(identifier);
    const char quote = names.quote == "`" ? '`' : '"';  // files may have invalid quotes
    std::string quoted(1, quote);
    for (char c : identifier) quoted.append(quote == c ? 2 : 1, c);
    return quoted + quote;
}

std::string quoteTableName(std::string_view name, const SqlNames& names) {
    std::string quoted;
    // Quotes around the whole name would make the dot a character of it: public.order has to
    // become public."order".
    for (const std::string& part : splitTableName(name)) {
        if (!quoted.empty()) quoted += '.';
        quoted += quoteIdentifier(part, names);
    }
    return quoted;
}

std::string quoteText(std::string_view text) {
    std::string quoted = "'";
    // it's becomes 'it''s', and other characters stay as they are.
    for (char c : text) quoted.append(c == '\'' ? 2 : 1, c);
    return quoted + '\'';
}

}  // namespace reporting
