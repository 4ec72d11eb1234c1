/*
 * Reports the open loops of a universe and how its contexts deal with them. checkLoops lists each
 * loop with its contexts and the aliases that could end it; checkContexts lists loops that lie
 * inside a context, and joins that belong to none. Both number the loops by their position in the
 * result of findOpenLoops, so that a number means the same loop in both groups.
 */
#include <unordered_set>

#include "designeragent/check/check_run.h"
#include "designeragent/loops/context_edit.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

namespace {

std::string numberAndPath(std::size_t number, const JoinLoop& loop, const Universe& universe) {
    return std::to_string(number) + ':' + pathOfLoop(universe, loop);
}

std::string proposalOf(const Universe& universe, const LoopAlias& alias) {
    return "ends with an alias of " + (*universe.Tables().Find(alias.table))->name + " for " +
           (*universe.Joins().Find(alias.join))->text;
}

// The children are collected first, as the text depends on whether there are any.
IntegrityResultItem contextsOf(const Universe& universe, const JoinLoop& loop) {
    IntegrityResultItem item;
    for (ElementId id : contextsWithAny(universe, loop))
        item.children.push_back({.text = (*universe.Contexts().Find(id))->name});
    item.text = item.children.empty() ? "in no context" : "not solved by its contexts";
    return item;
}

// Loops have the same numbers as in checkLoops.
IntegrityResultItem loopsInsideContexts(const CheckRun& run) {
    IntegrityResultItem result;
    if (run.universe.Contexts().Count() > 0) run.Begin("Looking for loops inside contexts");
    std::size_t number = 0;
    for (OpenLoop& loop : findOpenLoops(run.universe)) {
        // Counts loops that are skipped below as well. If just the second of three loops lies
        // inside a context, it is still called loop 2.
        ++number;
        std::string names;
        for (const Context* context : run.universe.Contexts()) {
            if (isInside(loop.joins, (*context)->joins)) names += (*context)->name + ", ";
        }
        if (names.empty()) continue;
        // The text is built before the joins are moved out, as the members of a braced list are
        // evaluated in order. Each name in names brings its own comma and blank, which lead over
        // to the word loop.
        result.children.push_back({.text = names + "loop " + numberAndPath(number, loop.joins, run.universe),
                                   .loop = std::move(loop.joins)});
    }
    result.text = summaryOf("Loops inside contexts", result.children.size());
    return result;
}

// A join without a context belongs to every context, so these joins are listed, but aren't findings.
IntegrityResultItem joinsInNoContext(const Universe& universe) {
    std::unordered_set<ElementId> covered;
    for (const Context* context : universe.Contexts())
        covered.insert((*context)->joins.begin(), (*context)->joins.end());
    IntegrityResultItem result;
    for (const Join* join : universe.Joins()) {
        if (covered.contains(join->Id())) continue;
        result.children.push_back({.text = (*join)->text, .element = {ElementKind::join, join->Id()}});
    }
    // The count stands in a text of its own, since summaryOf would call these joins findings.
    result.text = result.children.empty()
                      ? summaryOf("Joins in no context", 0)
                      : "Joins in no context, which serve each: " + std::to_string(result.children.size());
    return result;
}

}  // namespace

std::size_t checkLoops(const CheckRun& run, IntegrityResultItem& group) {
    run.Begin("Looking for loops");
    std::size_t number = 0;
    for (OpenLoop& loop : findOpenLoops(run.universe)) {
        IntegrityResultItem item{.text = "Loop " + numberAndPath(++number, loop.joins, run.universe)};
        item.children.push_back(contextsOf(run.universe, loop.joins));
        for (const LoopAlias& alias : loop.aliases)
            item.children.push_back({.text = proposalOf(run.universe, alias)});
        // Moved last, because the path and the contexts above are read from these joins.
        item.loop = std::move(loop.joins);
        group.children.push_back(std::move(item));
    }
    // The number of loops; the lines on contexts and aliases below them don't count.
    return number;
}

std::size_t checkContexts(const CheckRun& run, IntegrityResultItem& group) {
    group.children.push_back(loopsInsideContexts(run));
    // Without contexts every join would be listed as being in none, so that list is left out.
    if (run.universe.Contexts().Count() == 0) return 0;
    group.children.push_back(joinsInNoContext(run.universe));
    // The first child holds the loops inside contexts, so it has to be added first. The joins in
    // no context don't enter the result.
    return group.children[0].children.size();
}
