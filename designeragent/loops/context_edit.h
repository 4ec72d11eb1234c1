#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/open_loops.h"

// The contexts that have at least one of the joins.
std::vector<reporting::ElementId> contextsWithAny(const reporting::Universe& universe,
                                                  const std::vector<reporting::ElementId>& joins);

// Whether the joins contain the whole loop.
bool isInside(const reporting::JoinLoop& loop, const std::vector<reporting::ElementId>& contextJoins);

// A context is selected together with its joins, so that the drawing shows them.
reporting::Selection selectionOfContext(const reporting::Universe& universe, reporting::ElementId context);

// A context that is edited in a dialog: a set of joins with a name.
class ContextEdit {
public:
    // A new context.
    ContextEdit(const reporting::Universe& ofUniverse, std::set<reporting::ElementId> chosenJoins);
    ContextEdit(const reporting::Universe& ofUniverse, const reporting::Context& context);

    bool IsNew() const { return id == 0; }
    bool IsReadOnly() const { return id != 0 && !reporting::isOwnElement(id); }

    std::string name{}, description{};
    std::set<reporting::ElementId> joins;

    bool TakeNextProposal();        // false: there is none
    std::size_t LoopCount() const;  // open loops inside the context
    reporting::ElementId Store(reporting::Universe& changed) const;

private:
    const reporting::Universe& universe;
    reporting::ElementId id = 0;  // 0: a new one
};
