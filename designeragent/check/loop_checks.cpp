#include <unordered_set>

#include "designeragent/check/check_run.h"
#include "reporting/universe/loop_solutions.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

namespace {

std::string numberAndPath(std::size_t number, const JoinLoop& loop, const Universe& universe) {
    return std::to_string(number) + ':' + pathOfLoop(universe, loop);
}

const char* stateOf(const LoopContexts& contexts) {
    if (contexts.isSolved) return "solved";
    if (contexts.contexts.empty()) return "in no context";
    return contexts.contexts.size() == 1 && contexts.isCut ? "solved by a context"
                                                           : "not solved by its contexts";
}

std::string proposalOf(const Universe& universe, const LoopAlias& alias) {
    return "ends with an alias of " + (*universe.Tables().Find(alias.table))->name + " for " +
           (*universe.Joins().Find(alias.join))->text;
}

IntegrityResultItem loopsInsideContexts(const CheckRun& run) {
    IntegrityResultItem result;
    for (const Context* context : run.universe.Contexts()) {
        run.Begin("Checking " + (*context)->name);
        std::size_t number = 0;
        for (JoinLoop& loop : findUndecidedLoops(run.universe, (*context)->joins)) {
            std::string text = (*context)->name + ", loop " + numberAndPath(++number, loop, run.universe);
            result.children.push_back({.text = std::move(text), .loop = std::move(loop)});
        }
    }
    result.text = summaryOf("Loops inside contexts", result.children.size());
    return result;
}

IntegrityResultItem joinsInNoContext(const Universe& universe) {
    std::unordered_set<ElementId> covered;
    for (const Context* context : universe.Contexts())
        covered.insert((*context)->joins.begin(), (*context)->joins.end());
    IntegrityResultItem result;
    for (const Join* join : universe.Joins()) {
        if (covered.contains(join->Id())) continue;
        result.children.push_back({.text = (*join)->text, .element = {ElementKind::join, join->Id()}});
    }
    result.text = summaryOf("Joins in no context", result.children.size());
    return result;
}

}  // namespace

std::size_t checkLoops(const CheckRun& run, IntegrityResultItem& group) {
    run.Begin("Looking for loops");
    JoinGraph graph(run.universe);
    std::vector<JoinLoop> loops = findUndecidedLoops(run.universe);
    std::vector<std::optional<LoopAlias>> aliases = findLoopAliases(run.universe, loops);
    std::size_t number = 0, count = 0;
    for (JoinLoop& loop : loops) {
        LoopContexts contexts = graph.ContextsOf(loop);
        IntegrityResultItem state{.text = stateOf(contexts)};
        if (!contexts.isSolved) {
            count++;
            for (ElementId id : contexts.contexts)
                state.children.push_back({.text = (*run.universe.Contexts().Find(id))->name});
        }
        const std::optional<LoopAlias>& alias = aliases[number];
        std::string text = "Loop " + numberAndPath(++number, loop, run.universe);
        IntegrityResultItem item{
            .text = std::move(text), .loop = std::move(loop), .children = {std::move(state)}};
        if (alias && !contexts.isSolved) item.children.push_back({.text = proposalOf(run.universe, *alias)});
        group.children.push_back(std::move(item));
    }
    return count;
}

// Without contexts nothing is wrong with them.
std::size_t checkContexts(const CheckRun& run, IntegrityResultItem& group) {
    group.children.push_back(loopsInsideContexts(run));
    if (run.universe.Contexts().Count() == 0) return 0;
    group.children.push_back(joinsInNoContext(run.universe));
    return group.children[0].children.size() + group.children[1].children.size();
}
