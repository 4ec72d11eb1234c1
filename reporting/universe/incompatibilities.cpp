#include "reporting/universe/incompatibilities.h"

#include <algorithm>
#include <type_traits>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// An item with invalid references counts by its own text.
std::vector<ElementId> tablesOf(const Universe& universe, const ObjectValues& object) try {
    return sqlOf(universe, object).tables;
} catch (const UniverseError&) {
    return tablesIn(universe, object.select + ' ' + object.where);
}

std::vector<ElementId> tablesOf(const Universe& universe, const ConditionValues& condition) try {
    return sqlOf(universe, condition).tables;
} catch (const UniverseError&) {
    return tablesIn(universe, condition.where);
}

}  // namespace

template <class Values>
IncompatibilityDetector::Needs IncompatibilityDetector::NeedsOf(const Element<Values>& item) const {
    Needs needs{.item = item.Id(), .tables = {}};
    for (ElementId table : tablesOf(universe, *item))
        needs.tables.push_back(universe.Tables().IndexOf(table));
    if constexpr (std::is_same_v<Values, ObjectValues>)
        needs.isMeasure =
            item->qualification == Qualification::measure || computesTotals(universe, item->select);
    return needs;
}

IncompatibilityDetector::IncompatibilityDetector(const Universe& detectedUniverse)
    : universe(detectedUniverse), next(detectedUniverse.Tables().Count()), hasMeasures(next.size()) {
    for (const KeyJoin& keyJoin : keyJoinsOf(universe)) {
        for (ElementId table : keyJoin.tables) {
            if (keyJoin.LeadsToOne(table))
                next[universe.Tables().IndexOf(keyJoin.Beside(table))].push_back(
                    universe.Tables().IndexOf(table));
        }
    }
    for (const Object* object : universe.Objects()) objects.push_back(NeedsOf(*object));
    for (const PredefinedCondition* condition : universe.Conditions())
        conditions.push_back(NeedsOf(*condition));
    for (const Needs& object : objects) {
        for (std::size_t table : object.tables) {
            if (object.isMeasure) hasMeasures[table] = true;
        }
    }
}

std::vector<bool> IncompatibilityDetector::TablesReachedFrom(std::size_t table) const {
    std::vector<bool> isReached(next.size());
    std::vector<std::size_t> open{table};
    isReached[table] = true;
    while (!open.empty()) {
        std::size_t from = open.back();
        open.pop_back();
        for (std::size_t to : next[from]) {
            if (isReached[to]) continue;
            isReached[to] = true;
            open.push_back(to);
        }
    }
    return isReached;
}

IncompatibilityDetector::Items IncompatibilityDetector::DetectFor(ElementId table) const {
    std::size_t index = universe.Tables().IndexOf(table);
    if (!hasMeasures[index]) return {};
    std::vector<bool> isReached = TablesReachedFrom(index);
    auto select = [&](const std::vector<Needs>& items) {
        std::vector<ElementId> incompatible;
        for (const Needs& needs : items) {
            bool isComplete =
                std::ranges::all_of(needs.tables, [&](std::size_t used) { return isReached[used]; });
            bool beginsHere = !needs.isMeasure || needs.tables.empty() ||
                              std::ranges::find(needs.tables, index) != needs.tables.end();
            if (!isComplete || !beginsHere) incompatible.push_back(needs.item);
        }
        return incompatible;
    };
    return {select(objects), select(conditions)};
}

}  // namespace reporting
