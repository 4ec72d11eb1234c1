/*
 * Compares the stored cardinality of each join between tables with the one detected in the
 * database, and looks for tables whose joins disagree on whether they are optional. The first part
 * needs the connection; the second reads just the universe. Both add to the same group, whose size
 * is the result.
 */
#include <set>
#include <utility>

#include "designeragent/check/check_run.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/universe/key_joins.h"

using namespace reporting;

namespace {

// Equal values are no fault, even if both are unknown, so that test has to come first.
const char* faultOf(Cardinality stored, Cardinality detected) {
    if (stored == detected) return nullptr;
    if (stored == Cardinality::unknown) return ": no cardinality";
    return detected == Cardinality::unknown ? ": cannot be detected" : ": other cardinality";
}

// Tables that are optional by one join to another table, but not by a second join between the same two.
std::set<ElementId> tablesOptionalInPart(const Universe& universe) {
    std::set<std::pair<ElementId, ElementId>> optional, required;  // the table, and the other one
    for (const Join* join : universe.Joins()) {
        if (!connectsTables(**join)) continue;
        // Each join enters both directions. If optionalEnd is 1, the pair (first table, second
        // table) goes to optional and (second, first) to required; with 2 it is the reverse.
        for (std::size_t end : {0, 1})
            ((*join)->optionalEnd == end + 1 ? optional : required)
                .emplace((*join)->ends[end].table, (*join)->ends[1 - end].table);
    }
    // A set, so that a table is reported once even if its joins to several tables disagree.
    std::set<ElementId> found;
    for (const auto& tables : optional) {
        if (required.contains(tables)) found.insert(tables.first);
    }
    return found;
}

}  // namespace

std::size_t checkCardinalities(const CheckRun& run, IntegrityResultItem& group) {
    const Universe& universe = run.universe;
    run.Begin("Reading the tables of the database");
    CardinalityDetector detector(universe, run.connection);
    for (const Join* join : universe.Joins()) {
        if (!connectsTables(**join)) continue;
        run.Begin("Checking " + (*join)->text);
        if (const char* fault = faultOf((*join)->cardinality, detector.DetectWithJoinsBeside(**join)))
            group.children.push_back(
                {.text = (*join)->text + fault, .element = {ElementKind::join, join->Id()}});
    }
    for (ElementId id : tablesOptionalInPart(universe)) {
        group.children.push_back(
            {.text = (*universe.Tables().Find(id))->name + ": optional by one join and not by another",
             .element = {ElementKind::table, id}});
    }
    return group.children.size();
}
