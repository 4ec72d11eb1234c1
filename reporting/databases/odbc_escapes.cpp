/*
 * Rewrites the escapes of ODBC, such as {fn UCASE(name)}, as SQL for PostgreSQL. withoutEscapes
 * passes on only texts with braces that aren't nested too deeply. EscapeReader cuts them into
 * pieces, and Text, Escape and Call then work on ranges of piece numbers, calling one another from
 * the outer escape to the inner ones. An escape of an unknown kind keeps its braces, while an
 * unknown function loses them and is left to the server.
 */
#include "reporting/databases/odbc_escapes.h"

#include <algorithm>
#include <vector>

#include "platform/letter_case.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// Call takes the first row that fits, so among rows of one name the one with more arguments must
// come first, as for LOCATE. No number behind a $ may exceed `least`, because Filled doesn't check
// it, and a row with `first` needs at least one argument.
struct Function {
    std::string_view name, first;  // of some, the first argument tells which is meant
    std::size_t least;             // arguments
    std::string_view sql;          // with $1 for the first argument, and $* for all
};
// Those that PostgreSQL knows by another name, or not at all.
constexpr Function functions[] = {
    {"CHAR", "", 1, "chr($*)"},
    {"CONCAT", "", 2, "concat($*)"},
    {"INSERT", "", 4, "(substring($1 from 1 for $2 - 1) || $4 || substring($1 from $2 + $3))"},
    {"LCASE", "", 1, "lower($*)"},
    {"LOCATE", "", 3, "(strpos(substring($2 from $3), $1) + $3 - 1)"},
    {"LOCATE", "", 2, "strpos($2, $1)"},
    {"LENGTH", "", 1, "char_length($*)"},
    {"SPACE", "", 1, "repeat(' ', $1)"},
    {"SUBSTRING", "", 2, "substr($*)"},
    {"UCASE", "", 1, "upper($*)"},
    {"CEILING", "", 1, "ceil($*)"},
    {"LOG", "", 1, "ln($*)"},
    {"LOG10", "", 1, "log($*)"},
    {"RAND", "", 0, "random()"},
    {"TRUNCATE", "", 1, "trunc($*)"},
    {"CURDATE", "", 0, "current_date"},
    {"CURRENT_DATE", "", 0, "current_date"},
    {"CURTIME", "", 0, "current_time"},
    {"CURRENT_TIME", "", 0, "current_time"},
    {"CURRENT_TIMESTAMP", "", 0, "current_timestamp"},
    {"LOCALTIME", "", 0, "localtime"},
    {"LOCALTIMESTAMP", "", 0, "localtimestamp"},
    {"DAYNAME", "", 1, "to_char($1, 'Day')"},
    {"DAYOFMONTH", "", 1, "cast(extract(day from $1) as integer)"},
    {"DAYOFWEEK", "", 1, "(cast(extract(dow from $1) as integer) + 1)"},
    {"DAYOFYEAR", "", 1, "cast(extract(doy from $1) as integer)"},
    {"HOUR", "", 1, "cast(extract(hour from $1) as integer)"},
    {"MINUTE", "", 1, "cast(extract(minute from $1) as integer)"},
    {"MONTH", "", 1, "cast(extract(month from $1) as integer)"},
    {"MONTHNAME", "", 1, "to_char($1, 'Month')"},
    {"QUARTER", "", 1, "cast(extract(quarter from $1) as integer)"},
    {"SECOND", "", 1, "cast(extract(second from $1) as integer)"},
    {"WEEK", "", 1, "cast(extract(week from $1) as integer)"},
    {"YEAR", "", 1, "cast(extract(year from $1) as integer)"},
    {"TIMESTAMPADD", "SQL_TSI_YEAR", 3, "($3 + make_interval(years := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_MONTH", 3, "($3 + make_interval(months := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_WEEK", 3, "($3 + make_interval(weeks := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_DAY", 3, "($3 + make_interval(days := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_HOUR", 3, "($3 + make_interval(hours := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_MINUTE", 3, "($3 + make_interval(mins := $2))"},
    {"TIMESTAMPADD", "SQL_TSI_SECOND", 3, "($3 + make_interval(secs := $2))"},
    {"TIMESTAMPDIFF", "SQL_TSI_DAY", 3,
     "cast((extract(epoch from $3) - extract(epoch from $2)) / 86400 as int)"},
    {"TIMESTAMPDIFF", "SQL_TSI_HOUR", 3,
     "cast((extract(epoch from $3) - extract(epoch from $2)) / 3600 as int)"},
    {"TIMESTAMPDIFF", "SQL_TSI_MINUTE", 3,
     "cast((extract(epoch from $3) - extract(epoch from $2)) / 60 as int)"},
    {"TIMESTAMPDIFF", "SQL_TSI_SECOND", 3, "cast((extract(epoch from $3) - extract(epoch from $2)) as int)"},
    {"DATABASE", "", 0, "current_database()"},
    {"IFNULL", "", 2, "coalesce($*)"},
    {"USER", "", 0, "cast(current_user as text)"},
    {"CURRENT_USER", "", 0, "cast(current_user as text)"},
    {"SESSION_USER", "", 0, "cast(session_user as text)"},
};

class EscapeReader {
public:
    // The reader keeps only a view, so the text must outlive it.
    explicit EscapeReader(std::string_view text) : sql(text), pieces(cutSql(text)) {}

    std::string Read() const {
        std::string read = Text(0, pieces.size());
        // Without pieces there is no first or last one to measure from.
        if (pieces.empty()) return std::string(sql);
        // What stands before the first piece and behind the last belongs to no range, so Text
        // leaves it out.
        return std::string(sql.substr(0, pieces.front().start)) + read +
               std::string(sql.substr(End(pieces.size() - 1)));
    }

private:
    std::size_t End(std::size_t at) const { return pieces[at].start + pieces[at].length; }
    bool Is(std::size_t at, std::string_view sign) const { return pieces[at].In(sql) == sign; }

    // The place of the sign that ends what begins at a place, or `end`.
    std::size_t Closing(std::size_t at, std::size_t end) const {
        // The piece at `at` must be an opening sign, which makes the depth 1. In "(a, (b))" it
        // goes to 1, 2, 1 and 0, and the last parenthesis is the answer. Both kinds of signs share
        // the count.
        int depth = 0;
        for (; at < end; ++at) {
            if (Is(at, "(") || Is(at, "{")) ++depth;
            if ((Is(at, ")") || Is(at, "}")) && --depth == 0) return at;
        }
        return end;
    }

    // Of the pieces from `at` to before `end`, with the blanks and comments between them.
    std::string Text(std::size_t at, std::size_t end) const {
        std::string text;
        for (std::size_t start = at; at < end; ++at) {
            // The blanks before the first piece are left to the caller. Behind an escape `at` is
            // its closing brace, so the gap is measured from there.
            if (at > start) text += sql.substr(End(at - 1), pieces[at].start - End(at - 1));
            // A brace that is never closed gives `end`, as any other piece does, and is copied as
            // it is.
            std::size_t closing = Is(at, "{") ? Closing(at, end) : end;
            text += closing < end ? Escape(at + 1, closing) : std::string(pieces[at].In(sql));
            if (closing < end) at = closing;
        }
        return text;
    }

    // The range lies between the braces, without them.
    std::string Escape(std::size_t at, std::size_t end) const {
        if (at == end) return "{}";
        const SqlPiece& kind = pieces[at];
        // The type goes behind the value: {d '2023-01-09'} becomes '2023-01-09'::date.
        if (kind.IsWord("d")) return Text(at + 1, end) + "::date";
        if (kind.IsWord("t")) return Text(at + 1, end) + "::time";
        if (kind.IsWord("ts")) return Text(at + 1, end) + "::timestamp";
        if (kind.IsWord("oj")) return '(' + Text(at + 1, end) + ')';
        // Here the first word is SQL itself and stays: {escape '!'} becomes escape '!'.
        if (kind.IsWord("escape")) return Text(at, end);
        if (kind.IsWord("fn") && at + 1 < end) return Call(at + 1, end);
        return '{' + Text(at, end) + '}';
    }

    // `at` is the name of the function, the piece behind it the opening parenthesis, and the last
    // one before `end` the closing one.
    std::string Call(std::size_t at, std::size_t end) const {
        std::vector<std::string> arguments;
        // For LOCATE('a', name) the arguments end at the comma and at the closing parenthesis,
        // which gives two. For CURDATE() the start is already at the closing parenthesis, so there
        // are none.
        for (std::size_t start = at + 2, next = start; next < end && start < end - 1; ++next) {
            bool isNested = Is(next, "(") || Is(next, "{");
            // Commas within a nested pair separate nothing here, so the search goes on at its
            // closing sign. If that is missing, `next` is `end`, which the limit below brings back
            // into the range.
            if (isNested) next = Closing(next, end);
            if (next < end - 1 && !Is(next, ",")) continue;
            // Text also rewrites the escapes within the argument, so they are finished before the
            // outer function is filled in.
            arguments.push_back(Text(start, std::min(next, end - 1)));
            start = next + 1;
        }
        for (const Function& function : functions) {
            bool isMeant = pieces[at].IsWord(function.name) && arguments.size() >= function.least &&
                           (function.first.empty() || platform::equalNoCase(arguments[0], function.first));
            if (isMeant) return Filled(function.sql, arguments);
        }
        // A function without a row, or with too few arguments for it, stays as a plain call: {fn
        // ABS(x)} becomes ABS(x).
        return Text(at, end);
    }

    // With the arguments 'a' and name, the pattern strpos($2, $1) gives strpos(name, 'a'). A $
    // must have a single digit from 1 or a * behind it.
    static std::string Filled(std::string_view pattern, const std::vector<std::string>& arguments) {
        std::string text;
        for (std::size_t i = 0; i < pattern.size(); ++i) {
            if (pattern[i] != '$') {
                text += pattern[i];
            } else if (pattern[++i] != '*') {
                text += arguments[std::size_t(pattern[i] - '1')];
            } else {
                // The first argument is known by its address, not its value, so CONCAT(a, a) gets
                // its comma too.
                for (const std::string& argument : arguments)
                    text += (&argument == &arguments[0] ? "" : ", ") + argument;
            }
        }
        return text;
    }

    std::string_view sql;
    std::vector<SqlPiece> pieces;
};

}  // namespace

std::string withoutEscapes(const std::string& sql) {
    // Each level of braces adds calls of Text and Escape to the stack, and this limits them. A
    // text with deeper nesting is returned unchanged.
    constexpr int mostNested = 100;  // anybody may have written it
    int depth = 0, deepest = 0;
    for (char c : sql) {
        // Plain characters are counted here, before anything is cut, so braces within quotation
        // marks count too.
        depth += c == '{' ? 1 : c == '}' ? -1 : 0;
        deepest = std::max(deepest, depth);
    }
    return deepest == 0 || deepest > mostNested ? sql : EscapeReader(sql).Read();
}

}  // namespace reporting
