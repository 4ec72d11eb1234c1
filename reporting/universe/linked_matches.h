#pragma once

#include <map>
#include <set>
#include <string>

#include "reporting/universe/universe.h"

namespace reporting {

// What tells whether two universes give the same elements the same numbers.
enum class Numbering {
    same,      // they are one universe, so whatever was renamed or rewritten there keeps its number
    likely,    // nothing tells, but the file is the same
    unlikely,  // nothing tells, and it is another file
    other      // they were made apart from each other
};

// Finds the elements that a universe has from a linked one among those that the linked one has now.
class LinkedMatches {
public:
    LinkedMatches(const Universe& universe, const Selection& elements, const Universe& linked);

    // Whether the element has this id there now. Else the id has another meaning there.
    bool IsSame(ElementReference element, ElementId idThere, Numbering numbering) const;
    // There; 0: it has none of that name.
    ElementId FindByName(ElementReference element) const;
    // An item with the same SQL text, so that it answers the same; 0: there is none, or more than one.
    ElementId FindBySql(ElementReference element) const;

private:
    struct Known {
        std::string name, content;
    };
    using Name = std::pair<ElementKind, std::string>;

    std::map<ElementReference, Known> before, now;
    std::map<Name, ElementId> idsThere, idsBySql;
    std::set<Name> namesBefore;
};

}  // namespace reporting
