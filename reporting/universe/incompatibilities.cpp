/*
 * Decides which objects and conditions can't be combined with a table of measures. The constructor
 * works out the tables of each item and the key joins once; DetectFor then answers for any table
 * from these alone, so later changes to the universe need a new detector.
 */
#include "reporting/universe/incompatibilities.h"

#include <algorithm>
#include <set>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// An item with invalid references counts by its own text.
std::vector<ElementId> tablesOf(const Universe& universe, const ObjectValues& object) try {
    return sqlOf(universe, object).tables;
} catch (const UniverseError&) {
    // The blank keeps the last word of one text from running into the first of the other.
    return tablesIn(universe, object.select + ' ' + object.where);
}

std::vector<ElementId> tablesOf(const Universe& universe, const ConditionValues& condition) try {
    return sqlOf(universe, condition).tables;
} catch (const UniverseError&) {
    return tablesIn(universe, condition.where);
}

}  // namespace

IncompatibilityDetector::IncompatibilityDetector(const Universe& universe) : keyJoins(keyJoinsOf(universe)) {
    // An object counts as a measure by its qualification or because its SELECT text computes
    // totals, whatever it is declared to be.
    for (const Object* object : universe.Objects())
        objects.push_back({object->Id(), tablesOf(universe, **object),
                           (*object)->qualification == Qualification::measure ||
                               computesTotals(universe, (*object)->select)});
    for (const PredefinedCondition* condition : universe.Conditions())
        conditions.push_back({condition->Id(), tablesOf(universe, **condition)});
}

IncompatibilityDetector::Items IncompatibilityDetector::DetectFor(ElementId table) const {
    auto measures = [&](const Item& item) { return item.isMeasure && has(item.tables, table); };
    if (std::ranges::none_of(objects, measures)) return {};
    const std::vector<ElementId> above = tablesAbove(keyJoins, {table});
    const std::set<ElementId> reached(above.begin(), above.end());
    auto select = [&](const std::vector<Item>& items) {
        std::vector<ElementId> incompatible;
        for (const Item& item : items) {
            // An item without tables counts as reached, since the test holds for an empty list.
            const bool isReached =
                std::ranges::all_of(item.tables, [&](ElementId used) { return reached.contains(used); });
            // Say sales lead to customers, and the table is sales. A customer's name is
            // compatible, and so is a measure that uses both tables. A measure of customers alone
            // is not, although its table is reached. Conditions aren't marked as measures, so only
            // the first test concerns them.
            if (!isReached || (item.isMeasure && !item.tables.empty() && !measures(item)))
                incompatible.push_back(item.id);
        }
        return incompatible;
    };
    return {select(objects), select(conditions)};
}

}  // namespace reporting
