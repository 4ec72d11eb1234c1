/*
 * Works out the type of an SQL expression, and the digits behind its point, from its text, the
 * universe's columns and a function that knows the digits of columns. The text is cut into pieces
 * once, and ranges of them are handed down: Of() limits the depth, Nested() splits at the
 * operators, Value() reads what has none. On the way back commonType(), Sum() and Product() merge
 * the types of the parts. What can't be read gives an empty SqlType, so that a caller can tell it
 * from a known type.
 */
#include "reporting/databases/types/sql_type.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <initializer_list>
#include <string>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/types/function_types.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// One of these outside parentheses and CASE makes the whole part a truth, whatever stands around
// it, as in a+b IS NULL.
constexpr std::array truthWords = {"and",   "or",     "not",    "is",      "in",    "between",
                                   "like",  "ilike",  "glob",   "regexp",  "rlike", "similar",
                                   "match", "exists", "isnull", "notnull", "xor"};

// What several values have in common, of which a query gives one.
SqlType commonType(const std::vector<SqlType>& values) {
    // NULL fits any type and is passed over; a list of nothing else is NULL itself. Differing
    // types have nothing in common. The most digits win, so 1.5 and 2.25 give 2, but one value
    // with unknown digits makes them unknown for all.
    std::optional<SqlType> common;
    for (const SqlType& value : values) {
        if (value.isNull) continue;
        if (!common) {
            common = value;
            continue;
        }
        if (common->type != value.type) return {};
        bool isKnown = common->digits && value.digits;
        common->digits = isKnown ? std::optional(std::max(*common->digits, *value.digits)) : std::nullopt;
        common->isQuotient = common->isQuotient || value.isQuotient;
    }
    return common.value_or(SqlType{.isNull = true});
}

// Reads one text. It only refers to the text, the universe and the function for digits, which have
// to outlive it. Ranges of pieces are passed around instead of copies of the text.
class TypeReader {
public:
    TypeReader(const Universe& usedUniverse, std::string_view text, std::vector<ElementId> givenTables,
               const ColumnDigits& columnDigits, int outerDepth = 0)
        : universe(usedUniverse),
          sql(text),
          tables(std::move(givenTables)),
          digitsOf(columnDigits),
          depth(outerDepth),
          pieces(cutSql(text)),
          product(productOf(usedUniverse.Definition())) {}

    SqlType Read() { return Of({0, pieces.size()}); }

private:
    // Pieces that follow each other; `end` is behind the last one.
    struct Part {
        std::size_t start;
        std::size_t end;
        bool IsEmpty() const { return start >= end; }
    };

    std::string_view Text(std::size_t at) const { return pieces[at].In(sql); }
    // The part mustn't be empty, as its last piece is looked up.
    std::string_view TextOf(Part part) const {
        const SqlPiece& last = pieces[part.end - 1];
        return sql.substr(pieces[part.start].start, last.start + last.length - pieces[part.start].start);
    }
    // Places behind the last piece are allowed here and in IsWord(), so that callers may look
    // ahead without a test of their own.
    bool Is(std::size_t at, std::string_view symbol) const {
        return at < pieces.size() && Text(at) == symbol;
    }
    bool IsWord(std::size_t at, std::string_view word) const {
        return at < pieces.size() && pieces[at].IsWord(word);
    }
    template <class Words>
    bool IsAnyWord(std::size_t at, const Words& words) const {
        return std::ranges::any_of(words, [&](const char* word) { return IsWord(at, word); });
    }
    bool Touches(std::size_t at) const {  // the piece before it, as the signs of :: and || do
        return at > 0 && pieces[at - 1].start + pieces[at - 1].length == pieces[at].start;
    }

    // Behind what begins here: a parenthesis with all that it holds, a CASE up to its END, or a single piece.
    std::size_t Behind(std::size_t at, std::size_t end) const {
        // A single piece leaves the depth at 0 and ends at once, and so does a stray closing sign
        // with -1. What is never closed reaches to the end. The result is always behind `at`,
        // which lets Find() get on.
        int depth = 0;
        for (std::size_t next = at; next < end; ++next) {
            if (Is(next, "(") || Is(next, "{") || IsWord(next, "case")) ++depth;
            if (Is(next, ")") || Is(next, "}") || IsWord(next, "end")) --depth;
            if (depth <= 0) return next + 1;
        }
        return end;
    }

    // The places of a part that stand in no parenthesis or CASE within it.
    template <class Test>
    std::vector<std::size_t> Find(Part part, Test test) const {
        std::vector<std::size_t> found;
        for (std::size_t at = part.start; at < part.end; at = Behind(at, part.end)) {
            if (test(at)) found.push_back(at);
        }
        return found;
    }

    // The separators belong to no part, so two places make three parts. They have to be in
    // ascending order, as Find() gives them. An empty part without places still gives one empty
    // part, as for the arguments of now().
    std::vector<Part> Split(Part part, const std::vector<std::size_t>& places) const {
        std::vector<Part> parts;
        for (std::size_t place : places) {
            parts.push_back({part.start, place});
            part.start = place + 1;
        }
        parts.push_back(part);
        return parts;
    }

    std::vector<SqlType> Each(const std::vector<Part>& parts) {
        std::vector<SqlType> types;
        for (Part part : parts) types.push_back(Of(part));
        return types;
    }

    bool IsSign(std::size_t at, std::initializer_list<const char*> signs) const {
        return pieces[at].kind == SqlPiece::Kind::symbol &&
               std::ranges::any_of(signs, [&](const char* sign) { return Text(at) == sign; });
    }
    // Between two values, not before one as in 2*-1.
    bool IsBinary(Part part, std::size_t at) const {
        // In 2*-1 the minus follows a symbol and belongs to the 1; in (a)-1 it follows a closing
        // parenthesis and separates two values. The star of count(*) has nothing before it and is
        // no product.
        return at > part.start && at + 1 < part.end &&
               (pieces[at - 1].kind != SqlPiece::Kind::symbol || Is(at - 1, ")") || Is(at - 1, "}"));
    }

    // Universes of strangers may hold any text.
    SqlType Of(Part part) {
        constexpr int mostNested = 100;
        // Too deep a nesting counts as unknown, instead of using up the stack.
        if (part.IsEmpty() || depth >= mostNested) return {};
        ++depth;
        SqlType type = Nested(part);
        --depth;
        return type;
    }

    // Operators that bind least are looked for first, so that the stronger ones stay together
    // within the parts: a+b*2 splits into a and b*2, and only then b*2 into its factors.
    SqlType Nested(Part part) {
        // Only where the first parenthesis closes at the very end does it enclose everything:
        // (a+b) is unwrapped, (a)+(b) is not.
        if (Behind(part.start, part.end) == part.end && (Is(part.start, "(") || Is(part.start, "{")))
            return InParentheses({part.start + 1, part.end - 1});
        auto isTruth = [&](std::size_t at) {
            return IsAnyWord(at, truthWords) || IsSign(at, {"=", "==", "<", ">", "<=", ">=", "<>", "!="});
        };
        // Signs of other databases, which only they know.
        auto isForeign = [&](std::size_t at) {
            return IsSign(at, {"~", "&", "[", "?", "#", "^", ">>", "<<", ">>>"}) ||
                   (IsSign(at, {">"}) && Touches(at) && Is(at - 1, "-"));
        };
        // This has to come before the truths, which would take the > of -> for a comparison.
        if (!Find(part, isForeign).empty()) return {};
        if (!Find(part, isTruth).empty()) return Truth();
        // The two bars are separate pieces, and only count as one operator when nothing is between
        // them.
        auto isJoin = [&](std::size_t at) { return Is(at, "|") && Is(at + 1, "|") && Touches(at + 1); };
        if (!Find(part, isJoin).empty())
            return product.joinsTextsByBars ? SqlType{ColumnType::text} : SqlType{};
        auto isSum = [&](std::size_t at) { return IsSign(at, {"+", "-"}) && IsBinary(part, at); };
        if (std::vector<std::size_t> signs = Find(part, isSum); !signs.empty())
            return Sum(Split(part, signs));
        auto isProduct = [&](std::size_t at) {
            return (IsSign(at, {"*", "/", "%"}) && IsBinary(part, at)) || IsWord(at, "div") ||
                   IsWord(at, "mod");
        };
        if (std::vector<std::size_t> signs = Find(part, isProduct); !signs.empty())
            return Product(part, signs);
        // A sign before a value changes neither its type nor its digits.
        if (IsSign(part.start, {"+", "-"})) return Of({part.start + 1, part.end});
        return Value(part);
    }

    // PostgreSQL has a type of its own for it.
    SqlType Truth() const {
        // Without numbers for truths, only isTruth is set and the type stays as it is by default.
        SqlType truth{.isTruth = true};
        if (!product.areTruthsNumbers) return truth;
        truth.type = ColumnType::number;
        truth.digits = 0;
        return truth;
    }

    SqlType InParentheses(Part part) {
        if (IsWord(part.start, "fn")) ++part.start;  // {fn YEAR(...)}
        // The escapes of ODBC tell their type by their first word: d and ts begin a date, t a
        // time.
        if (IsWord(part.start, "d") || IsWord(part.start, "ts")) return {ColumnType::date};
        if (IsWord(part.start, "t")) return {ColumnType::time};
        return IsWord(part.start, "select") ? Subquery({part.start + 1, part.end}) : Of(part);
    }

    // Its first column. What it names without a table belongs to its own ones.
    SqlType Subquery(Part part) {
        if (IsWord(part.start, "distinct") || IsWord(part.start, "all")) ++part.start;
        // Commas and words within parentheses don't end the column, as Find() passes over them: in
        // SELECT coalesce(a, b) FROM t it ends at FROM.
        auto isEnd = [&](std::size_t at) { return Is(at, ",") || IsWord(at, "from") || IsWord(at, "as"); };
        std::vector<std::size_t> ends = Find(part, isEnd);
        Part column{part.start, ends.empty() ? part.end : ends.front()};
        if (column.IsEmpty()) return {};
        std::vector<ElementId> own;
        // Every name behind the column that is a table of the universe counts, in the order of the
        // text, as Column() takes the first table that has the column.
        for (std::size_t at = column.end; at < part.end; ++at) {
            const Table* table = universe.FindTable(joinTableName(pieces[at].parts));
            if (table) own.push_back(table->Id());
        }
        // The column is cut anew by a reader with its own tables. It goes on from the current
        // depth, so that nested subqueries can't get round the limit.
        return TypeReader(universe, TextOf(column), std::move(own), digitsOf, depth).Read();
    }

    SqlType Sum(const std::vector<Part>& parts) {
        std::vector<SqlType> values = Each(parts);
        SqlType sum = commonType(values);
        // The digits are those of the part that has the most: 1.5+2.25 has 2.
        if (sum.type == ColumnType::number) return sum;
        auto isInterval = [&](Part part) { return IsWord(part.start, "interval"); };
        auto isDate = [](const SqlType& value) { return value.type == ColumnType::date; };
        // An interval has no type here, so a date plus an interval has nothing in common, and the
        // words of the parts have to tell.
        if (std::ranges::any_of(parts, isInterval))
            return std::ranges::any_of(values, isDate) ? SqlType{ColumnType::date} : SqlType{};
        // Elsewhere a date and a number of days make a date, two dates a number or a duration.
        return product.areTruthsNumbers ? SqlType{ColumnType::number} : SqlType{};
    }

    SqlType Product(Part part, const std::vector<std::size_t>& signs) {
        // Digits add up in a product: 1.25*0.5 is 0.625, with 2+1 digits. A factor whose digits
        // are unknown makes them unknown for good.
        SqlType product{ColumnType::number, 0};
        for (const SqlType& factor : Each(Split(part, signs))) {
            bool isKnown = product.digits && factor.digits;
            product.digits = isKnown ? std::optional(*product.digits + *factor.digits) : std::nullopt;
            product.isQuotient = product.isQuotient || factor.isQuotient;
        }
        // The divisor's own digits are already added; here come those that dividing makes. An
        // amount with 2 digits has 4 after /100, while /3 marks it as a quotient, whose digits may
        // go on.
        for (std::size_t at : signs) {
            if (!Is(at, "/")) continue;
            std::optional<int> further =
                at + 1 < pieces.size() ? digitsByDivisor(Text(at + 1)) : std::nullopt;
            if (further && product.digits) *product.digits += *further;
            product.isQuotient = product.isQuotient || !further;
        }
        return product;
    }

    // A hundredth of cents has two more digits. Nothing: there may be as many as there is room.
    static std::optional<int> digitsByDivisor(std::string_view divisor) {
        // 100 and 100.0 give 2, and 1 gives 0. Nothing comes of 0.1, which doesn't begin with 1,
        // of 1000.5 with its 5, or of names and parentheses.
        std::string_view whole = divisor.substr(0, divisor.find('.'));
        bool isPowerOfTen = whole.starts_with('1') && whole.find_first_not_of('0', 1) == whole.npos &&
                            divisor.find_first_not_of("0.", 1) == divisor.npos;
        return isPowerOfTen ? std::optional(int(whole.size()) - 1) : std::nullopt;
    }

    // What has no sign between its pieces.
    SqlType Value(Part part) {
        auto isCast = [&](std::size_t at) { return Is(at, ":"); };
        // The last cast decides: a::text::int is an int. The sign :: is two pieces, and behind the
        // second one stands the type.
        if (std::vector<std::size_t> casts = Find(part, isCast); !casts.empty())
            return Named({casts.back() + 1, part.end});
        if (IsWord(part.start, "case")) return Case({part.start + 1, part.end - 1});
        const SqlPiece& first = pieces[part.start];
        if (first.kind == SqlPiece::Kind::call) return Call(part);
        if (first.kind == SqlPiece::Kind::literal) return Literal(first.In(sql));
        if (first.kind != SqlPiece::Kind::name) return {};
        // A type before a quoted text, as in DATE '...', makes a value of that type. INTERVAL is
        // left out and stays unknown, which Sum() counts on.
        bool isLiteralOfType =
            part.end - part.start == 2 && pieces[part.end - 1].kind == SqlPiece::Kind::literal;
        if (isLiteralOfType && !IsWord(part.start, "interval")) return Named({part.start, part.start + 1});
        if (part.end - part.start > 1) return {};
        // Such functions are written without parentheses and look like columns, so they are tested
        // before a column is looked up. With a table before it, the name is a column.
        return first.parts.size() == 1 && IsBareFunction(part.start) ? Function(part.start, {})
                                                                     : Column(first);
    }

    bool IsBareFunction(std::size_t at) const {
        return IsAnyWord(at,
                         std::array{"current_date", "current_timestamp", "current_time", "localtimestamp"});
    }

    static SqlType Literal(std::string_view text) {
        if (text.starts_with('\'')) return {ColumnType::text};
        std::size_t point = text.find('.');
        // 12.50 has 2 digits and 100 has 0. With other characters, as in 1e5, the number's digits
        // are unknown.
        bool isPlain = text.find_first_not_of("0123456789.") == text.npos;
        int digits = point == text.npos ? 0 : int(text.size() - point - 1);
        return {ColumnType::number, isPlain ? std::optional(digits) : std::nullopt};
    }

    SqlType Column(const SqlPiece& name) const {
        if (name.IsWord("null")) return {.isNull = true};
        auto typeOf = [&](const Table& table, const TableColumn& column) {
            return SqlType{column.type, digitsOf ? digitsOf(table, column) : std::nullopt};
        };
        // A name whose table is found is looked up there alone. One without a table tries the
        // given tables in turn, and the first that has the column wins.
        if (const Table* table = findTableIn(universe, name)) {
            const TableColumn* column = universe.FindColumn(*table, name.parts.back());
            return column ? typeOf(*table, *column) : SqlType{};
        }
        if (name.parts.size() != 1) return {};
        for (ElementId id : tables) {
            const Table* table = universe.Tables().Find(id);
            const TableColumn* column = table ? universe.FindColumn(*table, name.parts[0]) : nullptr;
            if (column) return typeOf(*table, *column);
        }
        return {};
    }

    SqlType Case(Part part) {
        // Only what follows THEN and ELSE counts, up to the next WHEN or ELSE; conditions are
        // never read for a type. An inner CASE is passed over as a whole, so its words don't end a
        // result of the outer one.
        auto isResult = [&](std::size_t at) { return IsWord(at, "then") || IsWord(at, "else"); };
        auto isEnd = [&](std::size_t at) { return IsWord(at, "when") || IsWord(at, "else"); };
        std::vector<SqlType> results;
        for (std::size_t start : Find(part, isResult)) {
            std::vector<std::size_t> ends = Find({start + 1, part.end}, isEnd);
            results.push_back(Of({start + 1, ends.empty() ? part.end : ends.front()}));
        }
        return commonType(results);
    }

    // A call, behind which OVER (...) and FILTER (...) change nothing.
    SqlType Call(Part part) {
        // The name of the call is a piece of its own, with the parenthesis behind it. So the
        // arguments begin two pieces after the name and end before the closing parenthesis.
        std::size_t end = Behind(part.start + 1, part.end);
        Part arguments{part.start + 2, end - 1};
        if (end < part.end && !IsAnyWord(end, std::array{"over", "filter"})) return {};
        if (IsWord(part.start, "cast") || IsWord(part.start, "convert")) return Cast(arguments);
        // Without this, sum(DISTINCT price) would have an argument of two names, whose type is
        // unknown.
        if (IsWord(arguments.start, "distinct") || IsWord(arguments.start, "all")) ++arguments.start;
        return Function(part.start,
                        Split(arguments, Find(arguments, [&](std::size_t at) { return Is(at, ","); })));
    }

    SqlType Cast(Part arguments) {
        // Both CAST(a AS type) and CONVERT(a, type) are read at their first separator. The comma
        // of DECIMAL(10,2) stands in parentheses and doesn't count.
        auto isType = [&](std::size_t at) { return IsWord(at, "as") || Is(at, ","); };
        std::vector<std::size_t> ends = Find(arguments, isType);
        if (ends.empty()) return IsWord(arguments.end, "using") ? SqlType{ColumnType::text} : SqlType{};
        SqlType value = Of({arguments.start, ends.front()});
        SqlType type = Named({ends.front() + 1, arguments.end});
        // Types of whole numbers bring 0 digits with them. The others leave them open, and then
        // the value's own hold: CAST(1.25 AS DECIMAL) has 2.
        if (!type.digits) type.digits = value.digits;
        type.isQuotient = value.isQuotient;
        return type;
    }

    // By the name of a type. SQLite has no dates, and makes numbers of all that it doesn't know.
    SqlType Named(Part part) const {
        if (part.IsEmpty()) return {};
        // MariaDB casts to whole numbers by these words, which don't contain INT.
        if (IsWord(part.start, "signed") || IsWord(part.start, "unsigned")) return {ColumnType::number, 0};
        std::string name(TextOf(part));
        SqlType named{columnTypeNamed(name)};
        bool isText = named.type == ColumnType::text || named.type == ColumnType::longText;
        if (!product.hasColumnTypes && !isText && !IsWord(part.start, "blob"))
            named.type = ColumnType::number;
        // Upper case lets one search find int, BIGINT and Integer alike.
        std::ranges::transform(name, name.begin(), platform::toUpper);
        if (named.type == ColumnType::number && name.find("INT") != name.npos) named.digits = 0;
        return named;
    }

    SqlType Function(std::size_t name, const std::vector<Part>& arguments) {
        // Only the last part of the name is looked up, so a schema before it doesn't matter.
        std::optional<FunctionType> function = findFunctionType(pieces[name].parts.back());
        if (!function) return {};
        std::vector<SqlType> values = Each(arguments);
        // lag(price, 1, 0) takes its type from price alone, as the offset and the default don't
        // count.
        if (function->result == FunctionResult::asFirst)
            values.resize(std::min<std::size_t>(values.size(), 1));
        // The condition has to go before the types are compared: iif(a > 1, 'x', 'y') is a text,
        // though a > 1 isn't.
        if (function->result == FunctionResult::asAllButFirst && !values.empty())
            values.erase(values.begin());
        SqlType common = commonType(values);
        if (function->result != FunctionResult::fixed) return common;
        // With a price of 2 digits, count gives 0 and sum gives 2. avg gives 2 too, but as a
        // quotient, which may have more.
        switch (function->digits) {
            case FunctionDigits::unknown: return {function->type};
            case FunctionDigits::none: return {function->type, 0};
            case FunctionDigits::asArguments: return {function->type, common.digits, common.isQuotient};
            case FunctionDigits::asQuotient: return {function->type, common.digits, true};
            case FunctionDigits::asTold: return {function->type, RoundedDigits(arguments)};
        }
        return {function->type};
    }

    std::optional<int> RoundedDigits(const std::vector<Part>& arguments) const {
        // round(a) gives 0 digits and round(a, 2) gives 2. Only the first piece of the second
        // argument is read, and where it doesn't begin with a number, as a column's name, the
        // digits are unknown.
        if (arguments.size() < 2) return 0;
        std::string_view text = Text(arguments[1].start);
        int digits = 0;
        auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), digits);
        return failure == std::errc{} ? std::optional(digits) : std::nullopt;
    }

    const Universe& universe;
    std::string_view sql;
    // Searched in this order for columns that are named without a table.
    std::vector<ElementId> tables;
    const ColumnDigits& digitsOf;
    int depth;
    // They hold positions within `sql`, and make sense only together with it.
    std::vector<SqlPiece> pieces;
    const DatabaseProduct& product;
};

}  // namespace

SqlType typeOfSql(const Universe& universe, std::string_view sql, const std::vector<ElementId>& tables,
                  const ColumnDigits& digitsOf) {
    return TypeReader(universe, sql, tables, digitsOf).Read();
}

}  // namespace reporting
