/*
 * Finds joins to propose and judges them. proposeJoins detects candidates by the universe's
 * strategy, keeps those between the given tables and marks many to many ones. From its list,
 * likelyAmong picks the probable joins, and countOverlookedKeys counts the declared keys that are
 * missing there; both match joins by the joinKey of their text. When the universe has changed,
 * removeOutdatedProposals shortens the list.
 */
#include "designeragent/joins/join_proposals.h"

#include <algorithm>
#include <set>

#include "designeragent/joins/own_references.h"
#include "designeragent/joins/shared_keys.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/table_links.h"

using namespace reporting;

// For a single table, those to all others count.
static bool isBetween(const std::vector<ElementId>& tables, const JoinValues& join) {
    auto isGiven = [&](const JoinEnd& end) { return std::ranges::find(tables, end.table) != tables.end(); };
    // An empty list of tables lets no join through.
    return tables.size() == 1 ? std::ranges::any_of(join.ends, isGiven)
                              : std::ranges::all_of(join.ends, isGiven);
}

// Databases tell the keys that a table has, and those of any other may lead to a single one.
static std::vector<ElementId> tablesWithKeysOf(const Universe& universe,
                                               const std::vector<ElementId>& tables) {
    if (tables.size() != 1) return tables;
    std::vector<ElementId> all;
    for (const Table* table : universe.Tables()) all.push_back(table->Id());
    return all;
}

// Each join of a key of several columns finds many rows alone.
static void markManyToMany(const Universe& universe, Connection& connection,
                           std::vector<JoinValues>& proposals) {
    // The proposals go into a copy, so that the detector has them side by side while the caller's
    // universe stays as it is. All are added before the first is examined, since joins of one key
    // count together.
    Universe joined;
    joined.Restore(universe.TakeSnapshot());
    for (const JoinValues& join : proposals) joined.Joins().Add(join);
    CardinalityDetector detector(joined, connection);
    for (JoinValues& join : proposals) {
        // A join that leads to a key is passed over without asking the detector. Results other
        // than many to many are dropped, and the join keeps the cardinality it came with.
        bool isDoubtful = connectsTables(join) && tableReferredTo(universe, join) == 0;
        if (isDoubtful && detector.DetectWithJoinsBeside(join) == Cardinality::manyToMany)
            join.cardinality = Cardinality::manyToMany;
    }
}

std::vector<JoinValues> proposeJoins(const Universe& universe, Connection& connection,
                                     const std::vector<ElementId>& tables) {
    JoinStrategy strategy = joinStrategyOf(universe.Definition());
    bool isByKeys = strategy == JoinStrategy::foreignKeys;
    std::vector<JoinValues> joins = detectJoins(
        universe, connection, {isByKeys ? tablesWithKeysOf(universe, tables) : tables, strategy, false});
    // For a single table, foreign keys were read from all tables, so unrelated joins must go.
    // Doing it first spares markManyToMany from examining them.
    std::erase_if(joins, [&](const JoinValues& join) { return !isBetween(tables, join); });
    markManyToMany(universe, connection, joins);
    return joins;
}

std::vector<std::size_t> likelyAmong(const std::vector<JoinValues>& proposals, const Universe& universe,
                                     Connection& connection, const std::vector<ElementId>& tables) {
    JoinStrategy strategy = joinStrategyOf(universe.Definition());
    const bool isByNames = strategy != JoinStrategy::external && strategy != JoinStrategy::foreignKeys;
    std::set<std::string> ofKeys;
    auto isOfKey = [&](const JoinValues& join) { return ofKeys.contains(joinKey(universe, join.text)); };
    auto addKeys = [&](const std::vector<JoinValues>& joins) {
        for (const JoinValues& join : joins) ofKeys.insert(joinKey(universe, join.text));
    };
    if (isByNames) {
        addKeys(detectJoins(universe, connection, {tables, JoinStrategy::namesOfKeys, false}));
        std::vector<ElementId> doubtful;
        // Only the tables of proposals that the names of keys haven't confirmed are asked for
        // their declared keys.
        for (const JoinValues& join : proposals) {
            if (!isOfKey(join)) doubtful.insert(doubtful.end(), {join.ends[0].table, join.ends[1].table});
        }
        DeclaredKeys declared;
        declared.Add(universe, connection, doubtful);
        addKeys(declared.joins);
    }
    auto isLikely = [&](const JoinValues& join) {
        if (strategy == JoinStrategy::external) return true;
        // The tables of the proposals must still exist, since the result of Find is used
        // unchecked.
        auto isAlias = [&](const JoinEnd& end) { return (*universe.Tables().Find(end.table))->IsAlias(); };
        // Foreign keys need no further proof, but a join found by names must be among those of
        // keys as well.
        return std::ranges::none_of(join.ends, isAlias) && (!isByNames || isOfKey(join));
    };
    std::vector<std::size_t> likely;
    // The places hold only until the list changes, as in removeOutdatedProposals.
    for (std::size_t place = 0; place < proposals.size(); ++place) {
        if (isLikely(proposals[place])) likely.push_back(place);
    }
    return likely;
}

std::size_t countOverlookedKeys(const Universe& universe, Connection& connection,
                                const std::vector<ElementId>& tables,
                                const std::vector<JoinValues>& proposals) {
    // This strategy reads the declared keys itself, so it overlooks none.
    if (joinStrategyOf(universe.Definition()) == JoinStrategy::foreignKeys) return 0;
    DeclaredKeys declared;
    declared.Add(universe, connection, tablesWithKeysOf(universe, tables));
    std::set<std::string> known;
    for (const JoinValues& join : proposals) known.insert(joinKey(universe, join.text));
    // If three keys are declared between the tables and two of them are proposed already, this
    // gives 1.
    return std::size_t(std::ranges::count_if(declared.joins, [&](const JoinValues& join) {
        return isBetween(tables, join) && !known.contains(joinKey(universe, join.text));
    }));
}

void removeOutdatedProposals(const Universe& universe, std::vector<JoinValues>& proposals) {
    std::erase_if(proposals, [&](const JoinValues& join) {
        bool isWhole =
            universe.Tables().Find(join.ends[0].table) && universe.Tables().Find(join.ends[1].table);
        // The order matters: a join whose table is gone is settled before the other two functions
        // would get it.
        return !isWhole || findJoin(universe, join.text) || isJoinedByAlias(universe, join);
    });
}
