#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "reporting/universe/universe.h"

// Links by their numbers, which are part of the ids of linked elements, and these elements.
namespace reporting {

const LinkedUniverse* findLink(const Universe& universe, std::uint32_t number);  // null: there is none

// A free number for a new link. It is a hash of the linked universe, so that documents and joins find its
// elements again after the link was removed and added once more.
std::uint32_t freeLinkNumber(const UniverseDefinition& definition, const LinkedUniverse& link);

// Gives a new number to a link that has another universe now, and returns it.
std::uint32_t numberAnew(UniverseDefinition& definition, LinkedUniverse& link, const std::string& origin);

// Removes links that neither the user nor another link needs.
void removeUnusedLinks(UniverseDefinition& definition);

Selection elementsWithoutLink(const Universe& universe);

// Replaces all references to elements by new ids. Elements with these ids have to exist.
void followNewIds(Universe& universe, const std::map<ElementReference, ElementId>& newIds);

// Gives linked elements new ids, as elements of the universe itself.
void makeOwn(Universe& universe, const Selection& elements);

// The tables among `gone` that other elements use, by id or in an SQL text.
Selection usedTables(const Universe& universe, const Selection& gone);

// Removes the elements except tables that are still used. If their link is gone, such tables become the
// universe's own.
void removeGone(Universe& universe, Selection gone);

}  // namespace reporting
