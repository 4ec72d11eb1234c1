/*
 * Reads the SQL text of a join and derives from it the two ends, the comparison sign and a key by
 * which equal joins are recognized. Columns count only if they are written with their table.
 * makeJoin and withText get the ends through readJoinEnds, which throws a UniverseError for an
 * unknown table, for a text without such columns and for a third table. joinKey instead takes
 * unknown tables as written, and findJoin compares the keys that it makes.
 */
#include "reporting/universe/join_text.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

bool namesColumn(const SqlToken& token) {
    return token.kind == SqlToken::Kind::name && token.parts.size() > 1;
}

bool isComparisonSign(std::string_view symbol) {
    return symbol.find_first_not_of("<>=!") == symbol.npos;
}

std::string writtenTable(const SqlToken& token) {
    return joinTableName({token.parts.begin(), token.parts.end() - 1});
}

struct ColumnUse {
    ElementId table;
    std::string column;
    bool isCompared = false;  // the right side of a comparison with another column
};

ColumnUse readColumn(const Universe& universe, const SqlToken& token) {
    const Table* table = findTableIn(universe, token);
    if (!table) throw UniverseError("The universe has no table " + writtenTable(token) + ".");
    const std::string& written = token.parts.back();
    const TableColumn* column = universe.FindColumn(*table, written);
    // An unknown column is kept as written and isn't an error here, unlike an unknown table;
    // hasJoinedColumns tells whether the columns of an end exist.
    return {table->Id(), column ? column->name : written, false};
}

std::vector<ColumnUse> readColumns(const Universe& universe, std::string_view text) {
    std::vector<ColumnUse> uses;
    std::vector<SqlToken> tokens = tokenizeSql(text);
    bool isBetween = false;
    for (std::size_t i = 0; i < tokens.size(); i++) {
        if (!namesColumn(tokens[i])) continue;
        uses.push_back(readColumn(universe, tokens[i]));
        if (i < 2) continue;
        // Stays set over the "and" of a range: in a.x between b.lo and b.hi the tokens before b.lo
        // and b.hi are "between" and "and", so both count as compared.
        isBetween = tokens[i - 1].IsWord("between") || (isBetween && tokens[i - 1].IsWord("and"));
        bool isComparison = isComparisonSign(tokens[i - 1].In(text)) && namesColumn(tokens[i - 2]);
        uses.back().isCompared = isBetween || isComparison;
    }
    if (uses.empty()) throw UniverseError("A join names columns with their tables, such as a.id=b.id.");
    return uses;
}

void addColumn(JoinEnd& end, const ColumnUse& use) {
    end.table = use.table;
    if (std::ranges::find(end.columns, use.column) == end.columns.end()) end.columns.push_back(use.column);
}

// The operator for swapped sides.
std::string mirrored(std::string_view comparison) {
    std::string mirrored(comparison);
    // Swapping each character would make "><" of it, although unequal sides stay unequal when
    // swapped. <= becomes >=, and = stays.
    if (comparison == "<>") return mirrored;
    for (char& c : mirrored) {
        if (c == '<')
            c = '>';
        else if (c == '>')
            c = '<';
    }
    return mirrored;
}

// A key for texts such as "a.x=b.y and b.z=a.z", with sorted sides and comparisons. Nothing: it is another
// text.
std::optional<std::string> keyOfComparisons(const std::vector<std::string>& words) {
    std::vector<std::string> comparisons;
    // Each round takes four words: side, sign, side and "and". The smaller side goes first, so
    // b.y>a.x is stored as a.x<b.y and gets the same key as that text. Sorting afterwards makes
    // the order of the comparisons irrelevant.
    for (std::size_t i = 0; i < words.size(); i += 4) {
        bool isComparison = i + 3 <= words.size() && isComparisonSign(words[i + 1]);
        if (!isComparison || (i + 3 < words.size() && words[i + 3] != "and")) return std::nullopt;
        bool isMirrored = words[i + 2] < words[i];
        comparisons.push_back(isMirrored ? words[i + 2] + mirrored(words[i + 1]) + words[i]
                                         : words[i] + words[i + 1] + words[i + 2]);
    }
    std::ranges::sort(comparisons);
    std::string key;
    for (const std::string& comparison : comparisons) key += comparison + '\n';
    return key;
}

}  // namespace

std::array<JoinEnd, 2> readJoinEnds(const Universe& universe, std::string_view text) {
    std::vector<ColumnUse> uses = readColumns(universe, text);
    bool isOneTable =
        std::ranges::all_of(uses, [&](const ColumnUse& use) { return use.table == uses[0].table; });
    std::array<JoinEnd, 2> ends;
    for (const ColumnUse& use : uses) {
        // A table that is joined with itself stands at both ends.
        bool isSecond = isOneTable ? use.isCompared : use.table != uses[0].table;
        // End 1 already holds another table, so this is the third one. A table of 0 means that the
        // end is still free.
        if (!isOneTable && isSecond && ends[1].table != 0 && ends[1].table != use.table)
            throw UniverseError("A join connects two tables, but this one names more.");
        addColumn(ends[isSecond], use);
    }
    return ends;
}

bool comparesColumns(std::string_view text) {
    std::vector<SqlToken> tokens = tokenizeSql(text);
    // n comparisons with "and" between them have 4n-1 tokens: 3, 7, 11. This also rules out an
    // empty text and keeps i + 2 within the list.
    if (tokens.size() % 4 != 3) return false;
    for (std::size_t i = 0; i < tokens.size(); i += 4) {
        if (!namesColumn(tokens[i]) || !isComparisonSign(tokens[i + 1].In(text)) ||
            !namesColumn(tokens[i + 2]))
            return false;
        if (i + 3 < tokens.size() && !tokens[i + 3].IsWord("and")) return false;
    }
    return true;
}

std::string comparisonIn(std::string_view text, bool isMirrored) {
    if (!comparesColumns(text)) return {};
    std::vector<SqlToken> tokens = tokenizeSql(text);
    const std::string_view sign = tokens[1].In(text);
    // The signs stand at 1, 5, 9 and so on. a.x>=b.x and a.y>=b.y gives >=, but a.x=b.x and
    // a.y<b.y has no common sign and gives an empty string.
    for (std::size_t i = 5; i < tokens.size(); i += 4)
        if (tokens[i].In(text) != sign) return {};
    return isMirrored ? mirrored(sign) : std::string(sign);
}

std::string joinKey(const Universe& universe, std::string_view text) {
    std::vector<std::string> words;
    for (const SqlToken& token : tokenizeSql(text)) {
        std::string word(token.In(text));
        if (namesColumn(token)) {
            const Table* table = findTableIn(universe, token);
            const TableColumn* column = table ? universe.FindColumn(*table, token.parts.back()) : nullptr;
            word = (table ? (*table)->name : writtenTable(token)) + '.' +
                   (column ? column->name : token.parts.back());
        } else if (token.IsWord("and")) {
            word = "and";
        }
        words.push_back(std::move(word));
    }
    if (std::optional<std::string> key = keyOfComparisons(words)) return *key;
    std::string key;
    // Other texts are compared word by word: blanks between words and the spelling of known names
    // don't matter, but the order does.
    for (const std::string& word : words) key += word + ' ';
    return key;
}

const Join* findJoin(const Universe& universe, std::string_view text, ElementId except) {
    std::string key = joinKey(universe, text);
    std::vector<ElementId> tables = tablesIn(universe, text);
    auto isOneOfThem = [&](ElementId table) {
        // An end without a table has 0 and fits each text. Joins with a table that the text
        // doesn't name are passed over before their key is made.
        return table == 0 || std::ranges::find(tables, table) != tables.end();
    };
    for (const Join* join : universe.Joins()) {
        const auto& ends = (*join)->ends;
        if (join->Id() == except || !isOneOfThem(ends[0].table) || !isOneOfThem(ends[1].table)) continue;
        if (joinKey(universe, (*join)->text) == key) return join;
    }
    return nullptr;
}

bool hasJoinedColumns(const Universe& universe, const JoinEnd& end) {
    const Table* table = universe.Tables().Find(end.table);
    return table && std::ranges::all_of(end.columns, [&](const std::string& column) {
               return universe.FindColumn(*table, column) != nullptr;
           });
}

JoinValues makeJoin(const Universe& universe, std::string text, Cardinality cardinality) {
    JoinValues join;
    // Must precede the move, after which `text` can no longer be read.
    join.ends = readJoinEnds(universe, text);
    join.text = std::move(text);
    join.cardinality = cardinality;
    return join;
}

static void turnAround(JoinValues& join) {
    // The ends count as 1 and 2, so 3 - 1 = 2 and 3 - 2 = 1; 0 names neither and stays.
    if (join.optionalEnd != 0) join.optionalEnd = 3 - join.optionalEnd;
    if (join.cardinality == Cardinality::oneToMany)
        join.cardinality = Cardinality::manyToOne;
    else if (join.cardinality == Cardinality::manyToOne)
        join.cardinality = Cardinality::oneToMany;
}

JoinValues withText(const Universe& universe, JoinValues join, std::string text) {
    const std::array<JoinEnd, 2> former = std::move(join.ends);
    join.ends = readJoinEnds(universe, text);
    join.text = std::move(text);
    auto joins = [&](std::size_t first) {
        return join.ends[0].table == former[first].table && join.ends[1].table == former[1 - first].table;
    };
    // Has to be asked first: for a table joined with itself both orders fit, and the join would
    // lose its drawing and be turned around.
    if (joins(0)) return join;
    join.TakeDrawing({});  // the line leads elsewhere
    if (joins(1)) turnAround(join);
    return join;
}

}  // namespace reporting
