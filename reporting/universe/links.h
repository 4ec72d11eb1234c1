#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// A universe can use the tables and classes of others. It holds copies of their elements, with the number of
// the link in the upper half of each id, and brings them up to date whenever it is opened or asked.
namespace reporting {

// Gives the number of the new link. What it brings stands in the drawing as it does there, but moved.
std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance = {});

// Takes over what has changed in the linked universe, and also what that one links. Places in the drawing
// stay, and new tables have none yet. Gives the number that the link has from now on: another one when its
// file was made anew.
std::uint32_t refreshLink(Universe& universe, std::uint32_t number, const Universe& linked);

// Another file in place of the one that was linked. What has the same names there stays as it is known.
std::uint32_t replaceLink(Universe& universe, std::uint32_t number, const std::string& file,
                          const Universe& linked);

// Ends the link with all that came through it, but for what another link brings as well.
void removeLink(Universe& universe, std::uint32_t number);

// The same, but what came through it becomes the universe's own. Documents find it as before.
void adoptLink(Universe& universe, std::uint32_t number);

}  // namespace reporting
