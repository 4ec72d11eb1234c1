#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// Documents know elements by the number of their link, so a number stands for one universe for ever.
namespace reporting {

// When and by whom a universe was created; empty: nobody noted it.
std::string originOf(const Universe& universe);

// The number for a new link: that of the same one when it was linked before. It follows from the universe, so
// that whoever finds the link finds the same number, also before it is saved.
std::uint32_t takeLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link);

// The number when the file of a link holds another universe than before.
std::uint32_t takeNextLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link);

}  // namespace reporting
