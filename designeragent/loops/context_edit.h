#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/open_loops.h"

// Those that have at least one of the joins.
std::vector<reporting::ElementId> contextsWithAny(const reporting::Universe& universe,
                                                  const std::vector<reporting::ElementId>& joins);

// Whether these joins have all of the loop.
bool isInside(const reporting::JoinLoop& loop, const std::vector<reporting::ElementId>& contextJoins);

// A context is selected together with its joins, so that the drawing shows them.
reporting::Selection selectionOfContext(const reporting::Universe& universe, reporting::ElementId context);

// A context while a user changes it: a set of joins with a name.
class ContextEdit {
public:
    ContextEdit(const reporting::Universe& ofUniverse,
                std::set<reporting::ElementId> chosenJoins);  // a new one
    ContextEdit(const reporting::Universe& ofUniverse, const reporting::Context& context);

    bool IsNew() const { return id == 0; }
    bool IsReadOnly() const { return id != 0 && !reporting::isOwnElement(id); }

    std::string name{}, description{};
    std::set<reporting::ElementId> joins;

    bool TakeNextProposal();  // false: there is none
    std::size_t LoopCount() const;  // that have to be ended, once it is stored
    reporting::ElementId Store(reporting::Universe& changed) const;

private:
    const reporting::Universe& universe;
    reporting::ElementId id = 0;  // 0: a new one
};
