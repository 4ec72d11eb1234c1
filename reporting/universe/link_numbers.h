#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// Documents know elements by the number of their link, so a number stands for one universe for ever.
namespace reporting {

// When and by whom a universe was created; empty: nobody noted it.
std::string originOf(const Universe& universe);

// A new link gets the number that its universe had before, with the file and the origin that it had then.
// Else the number follows from the universe, so that whoever finds the link finds the same one, also before
// it is saved.
LinkedUniverse numberedLink(UniverseDefinition& definition, const LinkedUniverse& link);

// The number when the file of a link holds another universe than before.
std::uint32_t takeNextLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link);

}  // namespace reporting
