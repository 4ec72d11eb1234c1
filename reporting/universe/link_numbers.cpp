#include "reporting/universe/link_numbers.h"

#include <algorithm>

namespace reporting {

namespace {

constexpr std::uint32_t largestLinkNumber = 0x7fff;  // so that ids are positive for whoever has signed ones

template <class Test>
std::uint32_t takeEnded(UniverseDefinition& definition, Test isSame) {
    auto ended = std::ranges::find_if(definition.endedLinks, isSame);
    if (ended == definition.endedLinks.end()) return 0;
    std::uint32_t number = ended->number;
    definition.endedLinks.erase(ended);
    return number;
}

std::uint32_t freeNumber(const UniverseDefinition& definition, const LinkedUniverse& link) {
    std::uint32_t hash = 2166136261u;
    for (char c : link.name + '\n' + link.origin) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    auto isTaken = [&](std::uint32_t number) {
        return std::ranges::count(definition.links, number, &LinkedUniverse::number) > 0 ||
               std::ranges::count(definition.endedLinks, number, &LinkedUniverse::number) > 0 ||
               std::ranges::any_of(definition.formerIds,
                                   [&](const FormerId& id) { return linkNumber(id.former) == number; });
    };
    for (std::uint32_t tried = 0; tried < largestLinkNumber; ++tried) {
        std::uint32_t number = (hash + tried) % largestLinkNumber + 1;
        if (!isTaken(number)) return number;
    }
    throw UniverseError("A universe has at most 32767 links.");
}

}  // namespace

std::string originOf(const Universe& universe) {
    return universe.revision.created.empty() ? ""
                                             : universe.revision.created + ' ' + universe.revision.createdBy;
}

std::uint32_t takeLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link) {
    std::uint32_t known = takeEnded(definition, [&](const LinkedUniverse& ended) {
        bool mayBeSame = ended.origin == link.origin || ended.origin.empty() || link.origin.empty();
        bool hasSameName = !link.name.empty() && ended.name == link.name;
        return mayBeSame && (ended.file == link.file || hasSameName);
    });
    return known != 0 ? known : freeNumber(definition, link);
}

std::uint32_t takeNextLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link) {
    std::uint32_t known = takeEnded(definition, [&](const LinkedUniverse& ended) {
        return !link.origin.empty() && ended.origin == link.origin;
    });
    return known != 0 ? known : freeNumber(definition, link);
}

}  // namespace reporting
