#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// A universe can use the tables and classes of others. It holds copies of their elements, with the ids that
// they have there behind the number of the link, and brings them up to date whenever it is opened.
//
// Nothing of the universe's own goes with what is gone there: tables stay as long as something here uses
// them.
namespace reporting {

// When and by whom a universe was created, which tells it from others of its name; empty: nobody noted it.
std::string originOf(const Universe& universe);
std::string originOf(const Universe& universe, ElementId element);  // of the one that the element comes from

// Gives the number of the new link. What it brings stands in the drawing as it does there, but moved.
std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance = {});

// Takes over what the linked universe says now, and what that one links. Places in the drawing stay, and new
// tables have none yet. Gives the number of the link, which is another one when the universe was made anew.
std::uint32_t refreshLink(Universe& universe, std::uint32_t number, const Universe& linked);

// Another file in place of the one that was linked. In another universe, ids mean other elements: what has
// the same names there takes the place of the former ones.
std::uint32_t replaceLink(Universe& universe, std::uint32_t number, const std::string& file,
                          const Universe& linked);

// Ends the link. What came through it goes, but for what another link brings as well. Tables that are still
// used become the universe's own.
void removeLink(Universe& universe, std::uint32_t number);

// The same, but all that came through it becomes the universe's own.
void adoptLink(Universe& universe, std::uint32_t number);

}  // namespace reporting
