/*
 * Finds calls of aggregate functions in SQL text and answers from them whether an expression is a
 * measure, has a value for each row, or still needs a table. The text is cut into tokens once, and
 * one pass matches calls against a list of known names while skipping subqueries. computesTotals
 * and isOfEachRow expand references first, so that an aggregate behind a reference counts too.
 * Positions in a Total refer to the very text that was searched.
 */
#include "reporting/universe/totals.h"

#include <algorithm>
#include <iterator>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

struct TotalFunction {
    std::string_view name;
    bool isNumber = true;
    bool ignoresRepeated = false;
};

// The flags also decide how a name is recognised: with isNumber false and ignoresRepeated true,
// FunctionAt drops calls that have several arguments.
constexpr TotalFunction totalFunctions[] = {
    {"sum"},
    {"avg"},
    {"count"},
    {"min", false, true},
    {"max", false, true},
    {"total"},
    {"count_big"},
    {"approx_count_distinct", true, true},
    {"std"},
    {"stdev"},
    {"stdevp"},
    {"stddev"},
    {"stddev_pop"},
    {"stddev_samp"},
    {"var"},
    {"varp"},
    {"variance"},
    {"var_pop"},
    {"var_samp"},
    {"corr"},
    {"covar_pop"},
    {"covar_samp"},
    {"median"},
    {"percentile_cont", false},
    {"percentile_disc", false},
    {"mode", false},
    {"any_value", false, true},
    {"bit_and", true, true},
    {"bit_or", true, true},
    {"bool_and", false, true},
    {"bool_or", false, true},
    {"every", false, true},
    {"group_concat", false},
    {"string_agg", false},
    {"listagg", false},
    {"array_agg", false},
};

class TotalFinder {
public:
    explicit TotalFinder(std::string_view text) : sql(text), tokens(tokenizeSql(text)) {}

    std::vector<Total> Find() {
        std::vector<Total> totals;
        for (std::size_t at = 0; at < tokens.size(); ++at) {
            // A subquery is jumped over whole, so the sum in (select sum(x) ...) isn't found.
            if (Is(at, "(") && at + 1 < tokens.size() && tokens[at + 1].IsWord("select")) {
                at = EndOf(at);
            } else if (const TotalFunction* function = FunctionAt(at)) {
                std::size_t end = EndWithClauses(at);
                // Only the function name is passed over, as `at` stays on it: in sum(sum(x)) over
                // (...) the loop goes on and finds the inner sum.
                if (end + 1 < tokens.size() && tokens[end + 1].IsWord("over")) continue;
                totals.push_back(TotalOf(*function, at, end));
                // Aggregates within the arguments belong to this total and aren't listed apart. So
                // totals don't overlap, and they come in the order of their starts, which
                // lacksTable relies on when it blanks them out.
                at = end;
            }
        }
        return totals;
    }

private:
    bool Is(std::size_t at, std::string_view symbol) const {
        return at < tokens.size() && tokens[at].In(sql) == symbol;
    }

    const TotalFunction* FunctionAt(std::size_t at) const {
        const SqlToken& token = tokens[at];
        if (token.kind != SqlToken::Kind::call) return nullptr;
        auto isCalled = [&](const TotalFunction& function) { return token.IsWord(function.name); };
        const auto* function = std::ranges::find_if(totalFunctions, isCalled);
        if (function == std::end(totalFunctions)) return nullptr;
        // group_concat and percentile_cont don't meet this test, since they remain aggregates with
        // a second argument.
        bool isLeastOfSeveral = !function->isNumber && function->ignoresRepeated && HasSeveralArguments(at);
        return isLeastOfSeveral ? nullptr : function;
    }

    // min(a, b) is the smaller one of two values in a row.
    bool HasSeveralArguments(std::size_t call) const {
        int depth = 0;
        for (std::size_t at = call + 1; at <= EndOf(call + 1); ++at) {
            if (Is(at, "(")) ++depth;
            if (Is(at, ")")) --depth;
            // Depth 1 is the call's own argument list. In min(coalesce(a, b)) the comma is at
            // depth 2, so min stays an aggregate.
            if (depth == 1 && Is(at, ",")) return true;
        }
        return false;
    }

    // The parenthesis that closes this one.
    std::size_t EndOf(std::size_t open) const {
        int depth = 0;
        for (std::size_t at = open; at < tokens.size(); ++at) {
            if (Is(at, "(")) ++depth;
            if (Is(at, ")") && --depth == 0) return at;
        }
        // If the parenthesis is never closed, the call reaches to the last token.
        return tokens.size() - 1;
    }

    // The end of a call with its clauses: FILTER (...), WITHIN GROUP (...).
    std::size_t EndWithClauses(std::size_t call) const {
        std::size_t end = EndOf(call + 1);
        for (;;) {
            std::size_t next = end + 1;
            if (next < tokens.size() && tokens[next].IsWord("within")) ++next;
            bool isClause =
                next < tokens.size() && (tokens[next].IsWord("filter") || tokens[next].IsWord("group"));
            // The parenthesis tells a clause from a keyword: in sum(x) group by y, a "by" follows
            // "group", so the call ends before it.
            if (!isClause || !Is(next + 1, "(")) return end;
            end = EndOf(next + 1);
        }
    }

    Total TotalOf(const TotalFunction& function, std::size_t call, std::size_t end) const {
        // The token at call + 1 is the opening parenthesis, so call + 2 is the first one inside.
        bool isDistinct = call + 2 < tokens.size() && tokens[call + 2].IsWord("distinct");
        bool isCount = function.name.find("count") != function.name.npos;
        std::size_t start = tokens[call].start;
        // The length reaches to the end of the last token: sum(x) at 10 has its parenthesis at 15,
        // which gives 15 + 1 - 10 = 6.
        return {start, tokens[end].start + tokens[end].length - start, isCount, function.isNumber,
                function.ignoresRepeated || isDistinct};
    }

    std::string_view sql;
    std::vector<SqlToken> tokens;
};

}  // namespace

std::vector<Total> findTotals(std::string_view sql) {
    return TotalFinder(sql).Find();
}

bool computesTotals(const Universe& universe, std::string_view text) {
    return !findTotals(expandIfWhole(universe, text)).empty();
}

bool isOfEachRow(const Universe& universe, std::string_view text) {
    const std::string sql = expandIfWhole(universe, text);
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    auto mayCompute = [](const SqlToken& token) {
        return token.kind == SqlToken::Kind::call || token.kind == SqlToken::Kind::reference;
    };
    // A constant such as 1 names no table and so gives false.
    return !tablesIn(universe, sql).empty() && std::ranges::none_of(tokens, mayCompute);
}

bool lacksTable(const Universe& universe, const ObjectValues& object) try {
    ItemSql sql = sqlOf(universe, object);
    std::vector<Total> totals = findTotals(sql.select);
    std::string beside = sql.select;  // columns there belong to the same rows
    // Blanks of the same length keep the positions of the other totals valid.
    for (const Total& total : totals) beside.replace(total.start, total.length, total.length, ' ');
    if (!sql.restricting.empty() || !tablesIn(universe, beside).empty()) return false;
    // One such total is enough: sum(orders.freight)/count(*) gives true if nothing is chosen for
    // count(*).
    return std::ranges::any_of(totals, [&](const Total& total) {
        return sql.ChosenFor(total).empty() && tablesIn(universe, total.In(sql.select)).empty();
    });
} catch (const UniverseError&) {
    // If the SQL can't be worked out, nothing is reported as lacking.
    return false;
}

}  // namespace reporting
