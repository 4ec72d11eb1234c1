#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe_definition.h"

// Joins, hierarchies and documents know linked elements by the number of their link, so it stands for one
// universe.
namespace reporting {

// It follows from the universe, so that a link that is put in again is known as before.
std::uint32_t freeLinkNumber(const UniverseDefinition& definition, const LinkedUniverse& link);

// The link leads to another universe from now on. Gives its new number.
std::uint32_t numberAnew(UniverseDefinition& definition, LinkedUniverse& link, const std::string& origin);

// Those that neither the user nor another link brings.
void removeUnusedLinks(UniverseDefinition& definition);

}  // namespace reporting
