/*
 * Keeps the two sides of an edited join and its SQL text in step. A choice of tables, columns or a
 * comparison goes through Choose, which builds the text anew, while a typed text goes through
 * ReadText, which sets the choices from it. The sides are left and right, but ends, cardinality
 * and optional end follow the order of the text, and IsReversed links the two orders. No universe
 * is changed before Store, which writes the checked result of Values.
 */
#include "designeragent/joins/join_edit.h"

#include <algorithm>
#include <utility>

#include "designeragent/joins/join_expression.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

// The end counts from 0, so oneToMany gives one for end 0 and many for end 1. cardinalityOf is the
// reverse of this.
JoinRows rowsOf(Cardinality cardinality, std::size_t end) {
    if (cardinality == Cardinality::unknown) return JoinRows::unknown;
    bool isOne = cardinality == Cardinality::oneToOne ||
                 cardinality == (end == 0 ? Cardinality::oneToMany : Cardinality::manyToOne);
    return isOne ? JoinRows::one : JoinRows::many;
}

Cardinality cardinalityOf(JoinRows first, JoinRows second) {
    if (first == JoinRows::unknown || second == JoinRows::unknown) return Cardinality::unknown;
    if (first == JoinRows::one)
        return second == JoinRows::one ? Cardinality::oneToOne : Cardinality::oneToMany;
    return second == JoinRows::one ? Cardinality::manyToOne : Cardinality::manyToMany;
}

// Without an outer join, rows that have no counterpart are left out of the results.
std::string rowsInWords(const JoinSide& side, const std::string& table) {
    const bool isOne = side.rows == JoinRows::one;
    if (side.isOptional) return (isOne ? "one row of " : "any number of rows of ") + table + " or none";
    return (isOne ? "one row of " : "one or more rows of ") + table + ", or is left out";
}

}  // namespace

JoinEdit::JoinEdit(const Universe& ofUniverse, const DatabaseCapabilities& databaseCan,
                   std::size_t usualComparison, const Join& join, bool isTurned)
    : isDotted(join->isDotted),
      universe(ofUniverse),
      capabilities(databaseCan),
      id(join.Id()),
      values(*join),
      comparison(usualComparison) {
    for (std::size_t end : {0, 1}) {
        // A turned join puts end 0 on the right. Beware that optionalEnd counts from 1, and is 0
        // without an outer join.
        JoinSide& side = sides[isTurned ? 1 - end : end];
        side.table = join->ends[end].table;
        side.columns = join->ends[end].columns;
        side.rows = rowsOf(join->cardinality, end);
        side.isOptional = join->optionalEnd == end + 1;
    }
    // The sides must be filled by now, because ReadComparison holds them against the ends to see
    // whether the text is reversed.
    ReadComparison(join->ends);
}

JoinEdit::JoinEdit(const Universe& ofUniverse, const DatabaseCapabilities& databaseCan,
                   std::size_t usualComparison, ElementId leftTable, ElementId rightTable)
    : universe(ofUniverse), capabilities(databaseCan), comparison(usualComparison) {
    // A side that no table was given for gets the first one other than the left table, or the left
    // table itself if there is no other.
    auto isOther = [&](const Table* table) { return table->Id() != leftTable; };
    auto other = std::ranges::find_if(universe.Tables(), isOther);
    ElementId usual = other == universe.Tables().end() ? leftTable : (*other)->Id();
    sides[left].table = leftTable ? leftTable : usual;
    sides[right].table = rightTable ? rightTable : usual;
    if (!leftTable || !rightTable) return;
    for (std::size_t side : {left, right}) {
        std::vector<std::string> columns = ColumnsOf(side);
        auto shown = std::size_t((*universe.Tables().Find(sides[side].table))->firstRow);
        // Proposes the column at the table's firstRow, held within the list: a firstRow of 7 among
        // 5 columns gives the last one, at index 4.
        if (!columns.empty()) sides[side].columns = {columns[std::min(shown, columns.size() - 1)]};
    }
    values.text = ChosenText();
}

std::vector<std::string> JoinEdit::ColumnsOf(std::size_t side) const {
    std::vector<std::string> names;
    const Table* table = universe.Tables().Find(sides[side].table);
    if (!table) return names;
    for (const TableColumn& column : universe.ColumnsOf(*table)) names.push_back(column.name);
    return names;
}

// ---- Choices

void JoinEdit::ChooseTable(std::size_t side, ElementId table) {
    Choose([&] {
        sides[side].table = table;
        sides[side].columns = ColumnsOf(side);
        // Keeps the first column alone. The minimum matters for a table without columns, where
        // resizing to 1 would add an empty name.
        sides[side].columns.resize(std::min<std::size_t>(sides[side].columns.size(), 1));
    });
}

void JoinEdit::ChooseColumns(std::size_t side, std::vector<std::string> columns) {
    Choose([&] { sides[side].columns = std::move(columns); });
}

void JoinEdit::ChooseComparison(std::size_t number) {
    Choose([&] { comparison = number; });
}

void JoinEdit::SetOptional(std::size_t side, bool isOptional) {
    sides[side].isOptional = isOptional;
    // JoinValues has room for a single optional end, so one side takes it from the other.
    if (isOptional) sides[1 - side].isOptional = false;
    if (HasChosenText()) values.text = ChosenText();
}

void JoinEdit::Choose(const std::function<void()>& change) {
    // Must come before the change, since HasChosenText compares the text with the present choices.
    // A text that says no more than they do counts as empty.
    const std::string former = HasChosenText() ? "" : values.text;
    change();
    values.text = ChosenText();
    // Later choices replace text that was merely built, so they don't wipe out the longer one that
    // the user typed.
    if (former.size() > replaced.size()) replaced = former;
}

std::string JoinEdit::ReplacedText() const {
    return values.text.find(replaced) == values.text.npos ? replaced : "";
}

bool JoinEdit::HasChosenText() const {
    // A text with a comment counts as typed even if its key equals that of the choices, so that
    // Choose keeps it for ReplacedText.
    const bool hasComment =
        values.text.find("--") != values.text.npos || values.text.find("/*") != values.text.npos;
    return !hasComment && joinKey(universe, values.text) == joinKey(universe, ChosenText());
}

std::string JoinEdit::ChosenText() const {
    std::array<JoinedColumns, 2> chosen;
    for (std::size_t side : {left, right}) {
        if (const Table* table = universe.Tables().Find(sides[side].table))
            chosen[side] = {(*table)->name, sides[side].columns};
    }
    return buildJoinExpression(universe, chosen[left], chosen[right], joinComparisons[comparison]);
}

void JoinEdit::SetText(const std::string& text) {
    values.text = text;
    try {
        ReadText();
    } catch (const UniverseError&) {
        // the text isn't finished
    }
}

void JoinEdit::ReadText() {
    // If this throws, no choice has changed yet, and SetText leaves the former choices beside the
    // unfinished text.
    std::array<JoinEnd, 2> ends = readJoinEnds(universe, values.text);
    // Needs the ends before the swap, as it works out the reversal itself. With A on the left and
    // B on the right, B.x>A.y is reversed; then its ends are swapped, so that B stays on the
    // right.
    ReadComparison(ends);
    if (IsReversed(ends)) std::swap(ends[0], ends[1]);
    for (std::size_t side : {left, right}) {
        if (ends[side].table == 0) continue;
        sides[side].table = ends[side].table;
        sides[side].columns = ends[side].columns;
    }
}

// Columns that are chosen next are compared as in the text.
void JoinEdit::ReadComparison(const std::array<JoinEnd, 2>& ends) {
    std::string sign = comparisonIn(values.text, IsReversed(ends));
    // The list of comparisons has only this spelling of unequal. A sign that isn't in the list
    // leaves the comparison as it was.
    if (sign == "<>") sign = "!=";
    const auto known = std::ranges::find(joinComparisons, sign);
    if (known != joinComparisons.end()) comparison = std::size_t(known - joinComparisons.begin());
}

// ---- What follows from the text

std::vector<std::string> JoinEdit::Comparisons() const {
    // A text with fewer than two tables, such as an empty one, still offers the whole list.
    // MayBeOptional takes a single entry as the sign of another kind of join.
    if (comparesColumns(values.text) || tablesIn(universe, values.text).size() < 2)
        return {joinComparisons.begin(), joinComparisons.end()};
    return {values.text.find("between") != values.text.npos ? "Between" : "Complex"};
}

bool JoinEdit::MayBeOptional() const {
    return allowsOuterJoins(universe.Definition()) && capabilities.hasOuterJoins &&
           (capabilities.hasOuterJoinsByAnyComparison || Comparisons().size() > 1);
}

// Whether the text begins with the table on the right. An unfinished text may have only one table.
bool JoinEdit::IsReversed(const std::array<JoinEnd, 2>& ends) const {
    auto stands = [&](std::size_t end, std::size_t side) {
        return ends[end].table != 0 && ends[end].table == sides[side].table;
    };
    // A join of a table with itself counts 2 against 2, and a tie means not reversed. A text that
    // has only the right table, at its beginning, counts 1 against 0 and is reversed.
    return stands(0, right) + stands(1, left) > stands(0, left) + stands(1, right);
}

void JoinEdit::TakeCardinality(Cardinality detected) {
    // If the text begins with the right table, manyToOne gives many rows to the right side and one
    // to the left. Errors of readJoinEnds are passed on.
    bool isReversed = IsReversed(readJoinEnds(universe, values.text));
    for (std::size_t end : {0, 1}) sides[isReversed ? 1 - end : end].rows = rowsOf(detected, end);
}

std::string JoinEdit::RowsText(std::size_t side) const {
    if (sides[side].rows == JoinRows::unknown) return "";
    return std::string(sides[side].isOptional ? "0," : "1,") +
           (sides[side].rows == JoinRows::one ? "1" : "n");
}

// The table on a side. A typed text can join other tables than the chosen ones.
std::string JoinEdit::NameOf(std::size_t side) const {
    std::vector<ElementId> named = tablesIn(universe, values.text);
    std::vector<ElementId> chosen{sides[left].table, sides[right].table};
    bool isChosen = named.size() != 2 || std::ranges::is_permutation(named, chosen);
    const Table* table = universe.Tables().Find(isChosen ? chosen[side] : named[side]);
    return table ? splitTableName((*table)->name).back() : "";
}

std::string JoinEdit::Sentence() const {
    std::string sentence;
    for (std::size_t side : {left, right}) {
        // The rows of a side belong to one row of the other, so many orders on the left begin the
        // text with "A row of customer has one or more rows of orders". One unknown side leaves it
        // empty.
        std::string name = NameOf(side), other = NameOf(1 - side);
        if (name.empty() || other.empty() || sides[side].rows == JoinRows::unknown) return "";
        sentence +=
            (side == left ? "A row of " : ".\nA row of ") + other + " has " + rowsInWords(sides[side], name);
    }
    return sentence + '.';
}

// ---- The result

JoinValues JoinEdit::Values() const {
    JoinValues made = withText(universe, values, values.text);
    bool isReversed = IsReversed(made.ends);
    // Goes back to the order of the text: if that begins with the right table, an optional left
    // side becomes optionalEnd 2.
    const JoinSide &first = sides[isReversed ? right : left], &second = sides[isReversed ? left : right];
    made.cardinality = hasCardinality ? cardinalityOf(first.rows, second.rows) : Cardinality::unknown;
    made.optionalEnd = 0;
    if (first.isOptional) made.optionalEnd = 1;
    if (second.isOptional) made.optionalEnd = 2;
    made.isDotted = isDotted;
    return made;
}

JoinValues JoinEdit::CheckedValues() const {
    JoinValues made = Values();
    if (findJoin(universe, made.text, id))
        throw UniverseError("The universe has this join already: " + made.text);
    return made;
}

void JoinEdit::Store(Universe& changed) const {
    // Comes first, so that a text that isn't a join, or is a duplicate, throws before anything is
    // changed.
    JoinValues made = CheckedValues();
    if (IsNew()) {
        ElementId added = changed.Joins().Add(std::move(made)).Id();
        changed.Select({{ElementKind::join, added}});
    } else {
        changed.Joins().Modify(id, [&](JoinValues& stored) { stored = made; });
    }
}
