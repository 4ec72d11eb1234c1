#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Proposals for contexts whose joins no context of the universe has yet.
std::vector<mavik::ContextValues> missingContexts(const mavik::Universe& universe);

// A context is selected together with its joins, so that the drawing shows them.
mavik::Selection selectionOfContext(const mavik::Universe& universe, mavik::ElementId context);

// A context while a user changes it: a set of joins with a name.
class ContextEdit {
public:
    ContextEdit(const mavik::Universe& ofUniverse, std::set<mavik::ElementId> chosenJoins);  // a new one
    ContextEdit(const mavik::Universe& ofUniverse, const mavik::Context& context);

    bool IsNew() const { return id == 0; }
    bool IsReadOnly() const { return id != 0 && !mavik::isOwnElement(id); }

    std::string name{}, description{};
    std::set<mavik::ElementId> joins;

    bool TakeNextProposal();  // false: there is none
    std::size_t LoopCount() const;
    mavik::ElementId Store(mavik::Universe& changed) const;

private:
    const mavik::Universe& universe;
    mavik::ElementId id = 0;  // 0: a new one
};
