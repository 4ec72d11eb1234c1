#pragma once

#include <cstdint>
#include <map>

#include "reporting/universe/universe.h"

// What happens to elements whose universe or link is gone.
namespace reporting {

const LinkedUniverse* findLink(const Universe& universe, std::uint32_t number);  // null: it has ended

Selection elementsWithoutLink(const Universe& universe);

// Whatever names the elements names these from now on, which exist already.
void followNewIds(Universe& universe, const std::map<ElementReference, ElementId>& newIds);

// They get ids of the universe's own.
void makeOwn(Universe& universe, const Selection& elements);

// Tables among these that something else uses, by their ids or in a text of the universe's own.
Selection usedTables(const Universe& universe, const Selection& gone);

// Tables that something else uses stay. Those without a link become the universe's own.
void removeGone(Universe& universe, Selection gone);

}  // namespace reporting
