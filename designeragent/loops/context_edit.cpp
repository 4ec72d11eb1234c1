/*
 * Edits a context apart from the universe until Store writes it. An edit starts from chosen joins,
 * an existing context or the next proposal, and LoopCount can try it out on a copy at any time.
 * The joins are held as a set, so their order matters only when they are stored.
 */
#include "designeragent/loops/context_edit.h"

#include <algorithm>

#include "reporting/universe/context_proposals.h"
#include "reporting/universe/names.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

static std::set<ElementId> joinsOf(const ContextValues& context) {
    return {context.joins.begin(), context.joins.end()};
}

std::vector<ElementId> contextsWithAny(const Universe& universe, const std::vector<ElementId>& joins) {
    std::vector<ElementId> found;
    for (const Context* context : universe.Contexts()) {
        // The search returns the end of the context's own joins if none is shared, so an empty
        // list of joins finds no context.
        if (std::ranges::find_first_of((*context)->joins, joins) != (*context)->joins.end())
            found.push_back(context->Id());
    }
    return found;
}

bool isInside(const JoinLoop& loop, const std::vector<ElementId>& contextJoins) {
    return std::ranges::all_of(
        loop, [&](ElementId join) { return std::ranges::find(contextJoins, join) != contextJoins.end(); });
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
    // Proposals are computed anew on each call, so they reflect contexts stored since the last
    // one. If there are none, the edit stays as it is.
    std::vector<ContextValues> proposed = proposeContexts(universe);
    if (proposed.empty()) return false;
    name = proposed.front().name;
    joins = joinsOf(proposed.front());
    return true;
}

std::size_t ContextEdit::LoopCount() const {
    const std::vector<ElementId> chosen(joins.begin(), joins.end());
    // The edit is applied to a restored snapshot, because the loops must be judged as if it were
    // stored, while the real universe stays unchanged.
    Universe stored;
    stored.Restore(universe.TakeSnapshot());
    if (IsNew())
        stored.Contexts().Add({.name = name, .joins = chosen});
    else
        stored.Contexts().Modify(id, [&](ContextValues& context) { context.joins = chosen; });
    return std::size_t(std::ranges::count_if(
        findOpenLoops(stored), [&](const OpenLoop& loop) { return isInside(loop.joins, chosen); }));
}

ElementId ContextEdit::Store(Universe& changed) const {
    // Goes through the joins of the universe, which gives them its order and drops those that it
    // no longer has.
    std::vector<ElementId> inOrder;
    for (const Join* join : changed.Joins()) {
        if (joins.contains(join->Id())) inOrder.push_back(join->Id());
    }
    if (IsNew()) {
        std::string checked = checkName(changed, {ElementKind::context, 0}, name);
        return changed.Contexts().Add({checked, description, std::move(inOrder)}).Id();
    }
    // Renaming comes first, so that an exception for the name leaves the description and the joins
    // untouched.
    renameElement(changed, {ElementKind::context, id}, name);
    changed.Contexts().Modify(id, [&](ContextValues& context) {
        context.description = description;
        // The same joins in another order are no change: a context stored with 7, 3 keeps that
        // order if the set is still 3 and 7.
        if (joinsOf(context) != joins) context.joins = std::move(inOrder);
    });
    return id;
}
