/*
 * Splits the SQL of measures and conditions into totals and the text around them, and sorts the
 * totals into groups that can be computed from the same rows. The private Add cuts up a text,
 * AddTotal stores a total once per group, and GroupOf finds the group by WHERE text and counted
 * tables. Formulas hold only indexes into the shared list of totals, which grows but never changes
 * its order, so they stay valid. With later puts SQL texts back in their places.
 */
#include "reporting/databases/query/measures.h"

#include <algorithm>

#include "reporting/databases/catalogue.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/sql_text.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// The tables whose rows a total counts: sum(line.quantity*product.price) counts lines, each with one product.
std::vector<ElementId> countedOf(const Universe& universe, std::vector<ElementId> tables) {
    if (tables.size() < 2) return tables;
    std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
    for (std::size_t i = 0; i < tables.size(); ++i) {
        std::vector<ElementId> above = tablesAbove(keyJoins, {tables[i]});
        ElementId table = tables[i];
        std::erase_if(tables, [&](ElementId other) { return other != table && has(above, other); });
        // Erasing may shift the table, so its place is sought again. With product and line, line
        // at place 1 removes product, moves to place 0, and the loop ends after it.
        i = static_cast<std::size_t>(std::ranges::find(tables, table) - tables.begin());
    }
    return tables;
}

// The type of the first column in the text, such as orders.day in min(orders.day).
ColumnType typeOf(const Universe& universe, std::string_view sql) {
    for (const SqlToken& token : tokenizeSql(sql)) {
        const Table* table = findTableIn(universe, token);
        const TableColumn* column = table ? universe.FindColumn(*table, token.parts.back()) : nullptr;
        if (column) return column->type;
    }
    return ColumnType::number;
}

// Extends a total by a CAST to a number around it, as in CAST(sum(sample.cost) AS NUMERIC). UNION ALL refuses
// an amount of money beside the numeric NULLs that other SELECTs have in this column.
Total withCastToNumber(std::string_view text, Total total) {
    const std::vector<SqlToken> tokens = tokenizeSql(text);
    const auto first = std::ranges::find(tokens, total.start, &SqlToken::start);
    const auto as =
        std::ranges::lower_bound(first, tokens.end(), total.start + total.length, {}, &SqlToken::start);
    // CAST and its opening parenthesis must stand before the total, and AS, a type and a closing
    // parenthesis behind it. Anything shorter is no cast around this total.
    if (total.isCount || first - tokens.begin() < 2 || !first[-2].IsWord("cast") || tokens.end() - as < 3 ||
        !as->IsWord("as"))
        return total;
    const bool hasDigits = as[2].In(text) == "(";  // NUMERIC(10, 2)
    auto end =
        std::ranges::find(as, tokens.end(), ")", [&](const SqlToken& token) { return token.In(text); });
    // With digits, the first closing parenthesis ends only them, and the next token ends the cast.
    if (hasDigits && end != tokens.end()) ++end;
    if (end == tokens.end() || columnTypeNamed(std::string(as[1].In(text))) != ColumnType::number)
        return total;
    // In CAST(sum(sample.cost) AS NUMERIC), the total grows from start 5 and length 16 to start 0
    // and length 33.
    total.start = first[-2].start;
    total.length = end->start + end->length - total.start;
    total.isNumber = true;
    return total;
}

// True if the text outside the totals names a table, as in sum(a.x)*b.y.
bool namesColumns(const Universe& universe, const TotalsFormula& formula) {
    return std::ranges::any_of(formula.texts,
                               [&](const std::string& text) { return !tablesIn(universe, text).empty(); });
}

}  // namespace

// There is one more text than there are totals, and both arguments are indexed like
// Measures::Totals(). For sum(a.x)/sum(b.y) the texts are empty, / and empty, so the first total
// comes from totalTexts and the second from divisorTexts.
std::string TotalsFormula::With(const std::vector<std::string>& totalTexts,
                                const std::vector<std::string>& divisorTexts) const {
    std::string text = texts.front();
    for (std::size_t i = 0; i < totals.size(); ++i) {
        std::vector<SqlToken> before = tokenizeSql(texts[i]);
        bool isDivisor = !before.empty() && before.back().In(texts[i]) == "/";
        text += (isDivisor ? divisorTexts : totalTexts)[totals[i]] + texts[i + 1];
    }
    return text;
}

TotalsFormula Measures::Add(ElementId object, const QueriedObject& measure) {
    return Add(measure.sql.select, measure.sql, {measure.name, measure.sql.tables, object},
               measure.dates ? ColumnType::text : measure.columnType);
}

// Object 0 marks a condition: GroupOf then notes no measure, and Add refuses columns beside
// totals. The parentheses keep an OR inside together, whatever stands beside the formula.
TotalsFormula Measures::AddCondition(const std::string& name, const ItemSql& condition) {
    TotalsFormula formula = Add(condition.where, condition, {name, condition.tables, 0}, ColumnType::text);
    formula.texts.front() = '(' + formula.texts.front();
    formula.texts.back() += ')';
    return formula;
}

// Takes the first group whatever it holds, so a query must not mix this with Add. Nothing is
// compared with earlier totals: the same measure added twice gives two.
TotalsFormula Measures::AddEachRow(const QueriedObject& measure) {
    if (groups.empty()) groups.push_back({.ignoresRepeated = false});
    MeasureGroup& group = groups.front();
    std::vector<ElementId> named = tablesIn(universe, measure.sql.select);
    addMissing(group.named, named.empty() ? measure.sql.tables : named);
    addMissing(group.tables, measure.sql.tables);
    // Computed anew for each measure, because a later one may name a table that changes which rows
    // are counted.
    group.counted = countedOf(universe, group.named);
    totals.push_back({measure.sql.select, 0, measure.columnType, false, false});
    return {{"", ""}, {totals.size() - 1}};
}

TotalsFormula Measures::Add(const std::string& text, const ItemSql& sql, const Source& source,
                            ColumnType type) {
    TotalsFormula formula;
    std::vector<Total> found = findTotals(text);
    for (Total& total : found) total = withCastToNumber(text, total);
    // Expects the totals in order of their start and without overlap. In sum(a.x)/sum(b.y) they
    // start at 0 and 9 with length 8, which leaves an empty text, / and an empty text.
    std::size_t copied = 0;
    for (const Total& total : found) {
        formula.texts.push_back(text.substr(copied, total.start - copied));
        copied = total.start + total.length;
    }
    formula.texts.push_back(text.substr(copied));
    if (namesColumns(universe, formula) && source.object == 0) {
        throw QueryError('"' + source.name + "\" restricts both totals and rows. In the universe, make two " +
                         "conditions of it.");
    }
    if (namesColumns(universe, formula)) {
        // Columns beside the totals belong to the same rows, so the database computes the whole text at once.
        Source whole = source;
        whole.where = sql.WhereFor(found.front());
        // One SELECT has one WHERE, so totals with different texts can't share an expression with
        // the columns.
        if (!std::ranges::all_of(found, [&](const Total& t) { return sql.WhereFor(t) == whole.where; })) {
            throw QueryError('"' + source.name +
                             "\" computes totals with different WHERE texts together with " +
                             "single columns. Change its SELECT text in the universe.");
        }
        // With two empty texts around a single total, With returns just the text it is given for
        // that total.
        return {{"", ""}, {AddTotal(text, whole, type, false, false)}};
    }
    // Tables that only another total names, or that were chosen for its count(*), aren't needed for this one.
    std::vector<ElementId> ofTotals = tablesIn(universe, text);
    for (const Total& total : found) {
        if (tablesIn(universe, total.In(text)).empty()) addMissing(ofTotals, sql.ChosenFor(total));
    }
    for (const Total& total : found) {
        std::string call(total.In(text));
        Source own = source;
        own.where = sql.WhereFor(total);
        own.chosen = own.tables = sql.ChosenFor(total);
        if (std::vector<ElementId> named = tablesIn(universe, call); !named.empty()) {
            // If a, b and c are chosen for sum(a.x)/sum(b.y), the first total drops a and b and
            // takes a back, which leaves c and a. A call without tables, such as count(*), keeps
            // all that were chosen for it.
            std::erase_if(own.tables, [&](ElementId table) { return has(ofTotals, table); });
            addMissing(own.tables, named);
        }
        // Added after the removal, so that tables that restrict the rows stay even if another
        // total names them.
        addMissing(own.tables, sql.restricting);
        addMissing(own.tables, tablesIn(universe, own.where));
        // The given type describes the whole text. A total that is just a part of it takes the
        // type of its own first column.
        ColumnType ownType = call == text ? type : typeOf(universe, call);
        if (total.isNumber) ownType = ColumnType::number;
        formula.totals.push_back(AddTotal(call, own, ownType, total.isCount, total.ignoresRepeated));
    }
    return formula;
}

std::size_t Measures::AddTotal(const std::string& text, const Source& source, ColumnType type, bool isCount,
                               bool ignoresRepeated) {
    std::size_t group = GroupOf(text, source);
    // A single total that repeated rows would change, such as a sum, settles this for the whole
    // group.
    groups[group].ignoresRepeated = groups[group].ignoresRepeated && ignoresRepeated;
    auto isSame = [&](const MeasureTotal& total) { return total.text == text && total.group == group; };
    auto known = std::ranges::find_if(totals, isSame);
    if (known == totals.end())
        known =
            totals.insert(known, {text, group, type, isCount, isCount && tablesIn(universe, text).empty()});
    return static_cast<std::size_t>(known - totals.begin());
}

// Two totals share a group if their WHERE texts are equal and they count the same tables, in
// whatever order.
std::size_t Measures::GroupOf(const std::string& text, const Source& source) {
    std::vector<ElementId> named = tablesIn(universe, text);
    if (named.empty()) {  // count(*) counts the tables chosen for it
        // A table that the WHERE text names only restricts the rows, so it isn't counted unless
        // nothing else was chosen.
        std::vector<ElementId> restricting = tablesIn(universe, source.where);
        std::ranges::copy_if(source.chosen, std::back_inserter(named),
                             [&](ElementId table) { return !has(restricting, table); });
        if (named.empty()) named = source.chosen.empty() ? source.tables : source.chosen;
    }
    if (named.empty()) {
        if (const std::string missing = missingTable(universe, text); !missing.empty())
            throw QueryError('"' + source.name + "\" names " + missing +
                             ", but the universe has no such table.");
        throw QueryError('"' + source.name +
                         "\" counts rows, but names no table. Choose one in the universe, " +
                         "with the button Tables of its page.");
    }
    std::vector<ElementId> counted = countedOf(universe, named);
    auto isSame = [&](const MeasureGroup& group) {
        return group.where == source.where && std::ranges::is_permutation(group.counted, counted);
    };
    auto group = std::ranges::find_if(groups, isSame);
    if (group == groups.end())
        group = groups.insert(group, {.counted = counted, .where = source.where, .named = counted});
    addMissing(group->named, named);
    addMissing(group->tables, source.tables);
    if (source.object != 0) addMissing(group->objects, {source.object});
    return static_cast<std::size_t>(group - groups.begin());
}

}  // namespace reporting
