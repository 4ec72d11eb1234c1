/*
 * Hands out the numbers of links and keeps them consistent within a definition: a link that gets
 * another number is renamed in the `broughtBy` lists too, and links with an empty list can be
 * dropped.
 */
#include "reporting/universe/link_numbers.h"

#include <algorithm>

#include "reporting/universe/universe_error.h"

namespace reporting {

std::uint32_t freeLinkNumber(const UniverseDefinition& definition, const LinkedUniverse& link) {
    constexpr std::uint32_t largest = 0x7fff;  // so that ids are positive for whoever has signed ones
    std::uint32_t hash = 2166136261u;          // FNV-1a
    for (char c : link.origin.empty() ? link.file : link.origin)
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    for (std::uint32_t tried = 0; tried < largest; ++tried) {
        // The remainder plus 1 gives 1 to 32767, so 0 is never handed out.
        const std::uint32_t number = (hash + tried) % largest + 1;
        if (std::ranges::count(definition.links, number, &LinkedUniverse::number) == 0) return number;
    }
    throw UniverseError("A universe has at most 32767 links.");
}

std::uint32_t numberAnew(UniverseDefinition& definition, LinkedUniverse& link, const std::string& origin) {
    const std::uint32_t former = link.number;
    link.origin = origin;
    // The origin has to be set before, as the hash is made from it. The link still holds its
    // former number here, so it can't get that one again.
    link.number = freeLinkNumber(definition, link);
    for (LinkedUniverse& other : definition.links) std::ranges::replace(other.broughtBy, former, link.number);
    return link.number;
}

void removeUnusedLinks(UniverseDefinition& definition) {
    std::erase_if(definition.links, [](const LinkedUniverse& link) { return link.broughtBy.empty(); });
}

}  // namespace reporting
