#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// A universe can use the tables and classes of others. It holds copies of their elements, with the number of
// the link in the upper half of each id, and shows them as they were when the link was last refreshed.
namespace reporting {

// Gives the number of the new link. What it brings stands in the drawing as it does there, but moved.
std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance = {});

// Takes over what has changed in the linked universe, and also what that one links. Places in the drawing
// stay, and new tables have none yet.
void refreshLink(Universe& universe, std::uint32_t number, const Universe& linked);

// Another file in place of the one that was linked.
void replaceLink(Universe& universe, std::uint32_t number, const std::string& file, const Universe& linked);

void removeLink(Universe& universe, std::uint32_t number);  // with all that came through it

// Ends the link, but what came through it becomes the universe's own, under new ids.
void adoptLink(Universe& universe, std::uint32_t number);

}  // namespace reporting
