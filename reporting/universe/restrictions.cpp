/*
 * Picks the joins of a table that connect it with no other one, and hands them out as joins, as
 * SQL conditions or as columns with constants. The last two build on restrictionsOf, so they agree
 * on what a restriction is.
 */
#include "reporting/universe/restrictions.h"

#include <algorithm>
#include <iterator>

#include "reporting/universe/key_joins.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

// a.x='text' and 1=a.y
static bool comparesWithConstants(const std::string& text) {
    using enum SqlToken::Kind;
    const std::vector<SqlToken> tokens = tokenizeSql(text);
    // A comparison and the AND behind it take four tokens: a.x='text' and 1=a.y is checked at 0
    // and 4. In a.x=-1 the sign is a token of its own, so that doesn't count.
    for (std::size_t i = 0; i < tokens.size(); i += 4) {
        if (i + 2 >= tokens.size() || tokens[i + 1].In(text) != "=") return false;
        if (i + 3 < tokens.size() && !tokens[i + 3].IsWord("and")) return false;
        const SqlToken::Kind left = tokens[i].kind, right = tokens[i + 2].kind;
        if (!(left == name && right == literal) && !(left == literal && right == name)) return false;
    }
    return true;
}

std::vector<const Join*> restrictionsOf(const Universe& universe, ElementId table) {
    std::vector<const Join*> restrictions;
    std::ranges::copy_if(universe.Joins(), std::back_inserter(restrictions), [&](const Join* join) {
        const auto& [one, other] = (*join)->ends;
        return (one.table == table || other.table == table) && !connectsTables(**join);
    });
    return restrictions;
}

std::vector<std::string> restrictionsInSql(const Universe& universe, ElementId table) {
    std::vector<std::string> texts;
    // The brackets keep an OR inside together, and a last -- comment would swallow the closing
    // one.
    for (const Join* join : restrictionsOf(universe, table))
        texts.push_back('(' + std::string(withoutLastComment((*join)->text)) + ')');
    return texts;
}

std::vector<std::string> constantColumns(const Universe& universe, ElementId table) {
    std::vector<std::string> columns;
    for (const Join* join : restrictionsOf(universe, table)) {
        if (comparesWithConstants((*join)->text))
            std::ranges::copy((*join)->ends[0].columns, std::back_inserter(columns));
    }
    return columns;
}

}  // namespace reporting
