#include "reporting/universe/link_numbers.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <ranges>
#include <tuple>
#include <utility>

namespace reporting {

namespace {

constexpr std::uint32_t largestLinkNumber = 0x7fff;  // so that ids are positive for whoever has signed ones

bool isFormer(const UniverseDefinition& definition, std::uint32_t number) {
    return std::ranges::any_of(definition.formerIds,
                               [&](const FormerId& id) { return linkNumber(id.former) == number; });
}

// The last one, as far as there are several.
template <class Test>
std::optional<LinkedUniverse> takeEnded(UniverseDefinition& definition, Test isSame) {
    auto ended = std::ranges::find_if(definition.endedLinks | std::views::reverse, isSame);
    if (ended == definition.endedLinks.rend()) return {};
    LinkedUniverse link = std::move(*ended);
    definition.endedLinks.erase(std::next(ended).base());
    return link;
}

bool hasOriginOf(const LinkedUniverse& ended, const LinkedUniverse& link) {
    return !link.origin.empty() && ended.origin == link.origin;
}

std::uint32_t freeNumber(const UniverseDefinition& definition, const LinkedUniverse& link) {
    std::uint32_t hash = 2166136261u;
    for (char c : link.name + '\n' + link.origin) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    auto isTaken = [&](std::uint32_t number) {
        return std::ranges::count(definition.links, number, &LinkedUniverse::number) > 0 ||
               std::ranges::count(definition.endedLinks, number, &LinkedUniverse::number) > 0 ||
               isFormer(definition, number);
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

LinkedUniverse numberedLink(UniverseDefinition& definition, const LinkedUniverse& link) {
    auto hadItsPlace = [&](const LinkedUniverse& ended) {
        bool hasSameName = !link.name.empty() && ended.name == link.name;
        return (ended.file == link.file || hasSameName) && !isFormer(definition, ended.number);
    };
    auto isSame = [&](const LinkedUniverse& ended) { return hasOriginOf(ended, link) && hadItsPlace(ended); };
    std::optional<LinkedUniverse> known = takeEnded(definition, isSame);
    if (!known) known = takeEnded(definition, hadItsPlace);
    LinkedUniverse numbered = link;
    numbered.number = known ? known->number : freeNumber(definition, link);
    if (known) std::tie(numbered.file, numbered.origin) = std::tie(known->file, known->origin);
    return numbered;
}

std::uint32_t takeNextLinkNumber(UniverseDefinition& definition, const LinkedUniverse& link) {
    auto known = takeEnded(definition, [&](const LinkedUniverse& ended) { return hasOriginOf(ended, link); });
    return known ? known->number : freeNumber(definition, link);
}

}  // namespace reporting
