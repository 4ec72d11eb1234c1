/*
 * Picks the joins that connect the tables of a query, or throws a QueryError that says why none or
 * several fit and what to ask instead. The constructor turns the context variable into ids for one
 * QueryJoins, which then serves both searches. Find passes its trees through the refusing helpers
 * in a fixed order: an alias in place of a table, tables left unconnected, several trees.
 * FindUnambiguous runs the same search but answers with nothing instead of explaining.
 */
#include "reporting/databases/query/route_finder.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/unicode_case.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// Names that match no context are skipped without an error, so the list is also empty when the
// variable is missing or none of its names is known.
std::vector<ElementId> chosenContexts(const Universe& universe, const RouteFinder::Variables& variables) {
    if (universe.Contexts().Count() == 0 || !variables) return {};
    std::vector<ElementId> chosen;
    for (const std::string& name : splitValues(variables(contextVariable).value_or(""))) {
        if (const Context* context = universe.Contexts().FindIgnoringCase(name))
            chosen.push_back(context->Id());
    }
    return chosen;
}

// "a", "b" or "c"
std::string quoted(const auto& elements, const std::vector<ElementId>& ids, const char* lastSeparator) {
    std::string text;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        if (i > 0) text += i + 1 < ids.size() ? ", " : lastSeparator;
        text += '"' + (*elements.Find(ids[i]))->name + '"';
    }
    return text;
}

std::string quotedNames(const Universe& universe, const std::vector<ElementId>& tables,
                        const char* lastSeparator = ", ") {
    return quoted(universe.Tables(), tables, lastSeparator);
}

std::string quotedName(const Universe& universe, ElementId table) {
    return quotedNames(universe, {table});
}

bool hasKeyJoin(const JoinTree& tree, const KeyJoin& keyJoin) {
    return std::ranges::find(tree.keyJoins, keyJoin.joins, &KeyJoin::joins) != tree.keyJoins.end();
}

std::vector<KeyJoin> keyJoinsOnlyIn(const JoinTree& tree, const JoinTree& other) {
    std::vector<KeyJoin> keyJoins = tree.keyJoins;
    std::erase_if(keyJoins, [&](const KeyJoin& keyJoin) { return hasKeyJoin(other, keyJoin); });
    return keyJoins;
}

// The asked tables that this tree reaches by other joins than the other tree.
std::vector<ElementId> tablesApart(const AskedTables& asked, const JoinTree& tree, const JoinTree& other) {
    // A table that the shared joins reach from the start comes by the same way in both trees, so
    // it can't cause the ambiguity. If both trees join lesson to coach but reach town differently,
    // town remains.
    std::vector<KeyJoin> common = tree.keyJoins;
    std::erase_if(common, [&](const KeyJoin& keyJoin) { return !hasKeyJoin(other, keyJoin); });
    const std::vector<ElementId> same = tablesAbove(common, {tree.start});
    std::vector<ElementId> apart = asked.all;
    std::erase_if(apart, [&](ElementId table) { return has(same, table) || has(asked.counted, table); });
    return apart;
}

// Aliases that the rows of the tree lead to, and that a query can name in place of such tables: coach_town
// and player_town for the town of a lesson.
std::vector<ElementId> aliasesApart(const Universe& universe, const AskedTables& asked, const JoinTree& tree,
                                    const JoinTree& other) {
    if (tree.start != other.start && !has(asked.all, tree.start)) return {};
    std::vector<ElementId> sources;
    for (ElementId table : tablesApart(asked, tree, other)) sources.push_back(sourceOfAlias(universe, table));
    // Follows the key joins of the whole universe, since an alias that nobody asked for needn't be
    // in the tree.
    std::vector<ElementId> aliases = tablesAbove(keyJoinsOf(universe), {tree.start});
    std::erase_if(aliases, [&](ElementId table) {
        const ElementId source = sourceOfAlias(universe, table);
        // A table that is its own source is no alias. If town is apart, coach_town stays because
        // its source is town, unless the query asks for it already.
        return source == table || !has(sources, source) || has(asked.all, table);
    });
    return aliases;
}

std::string describe(const Universe& universe, const JoinTree& one, const JoinTree& other) {
    const std::vector<KeyJoin> keyJoins = keyJoinsOnlyIn(one, other), others = keyJoinsOnlyIn(other, one);
    // Unless each side has a join of its own, there is no pair to set against each other, so the
    // start tables are named.
    if (one.start != other.start || keyJoins.empty() || others.empty())
        return "as rows of " + quotedNames(universe, {one.start, other.start}, ", or of ");
    return "one by " + (*keyJoins.front().joins.front())->text + ", the other by " +
           (*others.front().joins.front())->text;
}

// Refuses a query of two tables where the rows of one lead to an alias of the other, but not to the other
// itself. Joins over further tables would find unrelated rows.
void requireNoAliasInPlace(const Universe& universe, const AskedTables& asked) {
    const std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
    // Tries each ordered pair, since the alias may hang on either side. Paired with itself, a
    // table finds no role: isRole rules out whatever the table leads to.
    for (ElementId rows : asked.all) {
        const std::vector<ElementId> above = tablesAbove(keyJoins, {rows});
        for (ElementId table : asked.all) {
            auto isRole = [&](ElementId other) {
                // An alias that the table itself leads to is another row beside it, like the boss
                // of an employee, and can't stand in for it.
                return other != rows && other != table && sourceOfAlias(universe, other) == table &&
                       !has(tablesAbove(keyJoins, {table}), other);
            };
            auto role = std::ranges::find_if(above, isRole);
            if (role == above.end() || has(above, table)) continue;
            throw QueryError("The rows of " + quotedName(universe, rows) + " don't lead to " +
                             quotedName(universe, table) + ", but to " + quotedName(universe, *role) +
                             ", which is the same table in another role. Ask for objects of " +
                             quotedName(universe, *role) + " in their place.");
        }
    }
}

// No context joins all of the tables. `objects` tells which object needs each table.
[[noreturn]] void refuseUnconnected(const Universe& universe, const QueryJoins& joins,
                                    const AskedTables& asked,
                                    const std::map<ElementId, std::string>& objects) {
    // The reasons go from the most definite to the vaguest. Pairing each table with the first is
    // enough here: tables that all connect to the first also connect to each other.
    for (ElementId table : asked.all) {
        if (joins.FindInAll({{asked.all.front(), table}}).empty())
            throw QueryError("No join leads from the table " + quotedName(universe, asked.all.front()) +
                             " to " + quotedName(universe, table) + '.');
    }
    const std::vector<JoinTree> all = joins.FindInAll(asked);
    // Without spreading, the joins lead from the start to one row of each other table. So they
    // exist, and are merely split among contexts.
    if (!all.empty() && all[0].distance.spreads == 0) {
        std::vector<ElementId> others = asked.all;
        std::erase(others, all[0].start);
        throw QueryError("No context has all joins that lead from " + quotedName(universe, all[0].start) +
                         " to " + quotedNames(universe, others) + ". In the universe, put them into one.");
    }
    for (auto one = asked.all.begin(); one != asked.all.end(); ++one) {
        for (auto other = one + 1; other != asked.all.end(); ++other) {
            if (!objects.contains(*one) || !objects.contains(*other) || !joins.Find({{*one, *other}}).empty())
                continue;
            std::string refusal = objects.at(*one) + " and " + objects.at(*other) +
                                  " have no common context. Ask for each in a query of its own.";
            refusal[0] = platform::toUpper(refusal[0]);
            throw QueryError(refusal);
        }
    }
    // Left for cases such as three tables that fit in pairs but not together: a with b in one
    // context, b with c in another, a with c in a third.
    throw QueryError("No context has all of these tables: " + quotedNames(universe, asked.all) +
                     ". Ask for fewer objects at once.");
}

// Several trees of joins serve the query, and no rule prefers one.
[[noreturn]] void refuseAmbiguous(const Universe& universe, const AskedTables& asked,
                                  const std::vector<JoinTree>& trees) {
    // Contexts come first because the variable settles the matter without a change to the query or
    // the universe.
    if (std::vector<ElementId> contexts = contextsApart(trees); !contexts.empty())
        throw QueryError(
            "This can be asked in several contexts: " + quoted(universe.Contexts(), contexts, ", ") +
            ". Give the variable \"" + contextVariable + "\" the name of one.");
    // Compares just the first two trees, so there must be at least two. Each may lead to aliases
    // that the other doesn't, hence both directions.
    std::vector<ElementId> aliases = aliasesApart(universe, asked, trees[0], trees[1]);
    addMissing(aliases, aliasesApart(universe, asked, trees[1], trees[0]));
    throw QueryError("Two ways lead between the tables of this query, and they find other rows: " +
                     describe(universe, trees[0], trees[1]) +
                     (aliases.empty() ? ". In the universe, an alias or a context tells which is meant."
                                      : ". Ask for objects of " + quotedNames(universe, aliases, " or ") +
                                            " in their place."));
}

}  // namespace

// Keeps references to the universe and the named objects, so both must outlive the finder.
// `variables` is called just here: another choice of contexts needs a new finder.
RouteFinder::RouteFinder(const Universe& usedUniverse, const Variables& variables,
                         const std::map<ElementId, std::string>& namedObjects)
    : universe(usedUniverse), objects(namedObjects), joins(universe, chosenContexts(universe, variables)) {}

Route RouteFinder::Find(const AskedTables& asked) const {
    if (asked.all.empty()) return {};
    // Even if a tree is found, an alias is looked for when that tree repeats counted rows, as a
    // sum would then take them several times. This must precede the refusals, which don't return.
    std::vector<JoinTree> trees = joins.Find(asked);
    // Without a measure, a query may repeat rows: it lists all values that belong together.
    if (trees.empty() || (trees.front().distance.spreads > 0 && !asked.counted.empty()))
        requireNoAliasInPlace(universe, asked);
    if (trees.empty()) refuseUnconnected(universe, joins, asked, objects);
    if (trees.size() > 1) refuseAmbiguous(universe, asked, trees);
    return {asked.all, std::move(trees.front().keyJoins)};
}

std::optional<Route> RouteFinder::FindUnambiguous(const AskedTables& asked) const {
    if (asked.all.empty()) return Route();
    std::vector<JoinTree> trees = joins.Find(asked);
    // Unlike Find, this rejects a spreading tree even if nothing is counted.
    if (trees.size() != 1 || trees.front().distance.spreads > 0) return std::nullopt;
    return Route(asked.all, std::move(trees.front().keyJoins));
}

}  // namespace reporting
