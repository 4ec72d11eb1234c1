#include "designeragent/loops/context_edit.h"

#include <algorithm>
#include <utility>

#include "reporting/universe/loop_solutions.h"
#include "reporting/universe/names.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

static std::set<ElementId> joinsOf(const ContextValues& context) {
    return {context.joins.begin(), context.joins.end()};
}

std::vector<ContextValues> missingContexts(const Universe& universe) {
    std::vector<ContextValues> proposed = proposeContexts(universe);
    std::erase_if(proposed, [&](const ContextValues& proposal) {
        return std::ranges::any_of(universe.Contexts(), [&](const Context* context) {
            return joinsOf(**context) == joinsOf(proposal);
        });
    });
    return proposed;
}

Selection selectionOfContext(const Universe& universe, ElementId context) {
    Selection selection{{ElementKind::context, context}};
    for (ElementId join : (*universe.Contexts().Find(context))->joins)
        selection.insert({ElementKind::join, join});
    return selection;
}

ContextEdit::ContextEdit(const Universe& ofUniverse, std::set<ElementId> chosenJoins)
    : joins(std::move(chosenJoins)), universe(ofUniverse) {}

ContextEdit::ContextEdit(const Universe& ofUniverse, const Context& context)
    : name(context->name),
      description(context->description),
      joins(joinsOf(*context)),
      universe(ofUniverse),
      id(context.Id()) {}

bool ContextEdit::TakeNextProposal() {
    std::vector<ContextValues> proposed = missingContexts(universe);
    if (proposed.empty()) return false;
    name = proposed.front().name;
    joins = joinsOf(proposed.front());
    return true;
}

std::size_t ContextEdit::LoopCount() const {
    return findUndecidedLoops(universe, {joins.begin(), joins.end()}).size();
}

ElementId ContextEdit::Store(Universe& changed) const {
    std::vector<ElementId> inOrder;
    for (const Join* join : changed.Joins()) {
        if (joins.contains(join->Id())) inOrder.push_back(join->Id());
    }
    if (IsNew()) {
        std::string checked = checkName(changed, {ElementKind::context, 0}, name);
        return changed.Contexts().Add({checked, description, std::move(inOrder)}).Id();
    }
    renameElement(changed, {ElementKind::context, id}, name);
    changed.Contexts().Modify(id, [&](ContextValues& context) {
        context.description = description;
        if (joinsOf(context) != joins) context.joins = std::move(inOrder);
    });
    return id;
}
