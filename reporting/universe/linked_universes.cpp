/*
 * Adds, refreshes, replaces and ends links. The first three make sure that the definition has the
 * link under the right number and leave the elements to LinkUpdate. Removing and adopting both end
 * the link first, and differ in whether its elements go or become the universe's own.
 */
#include "reporting/universe/linked_universes.h"

#include <algorithm>

#include "reporting/universe/link_update.h"
#include "reporting/universe/linked_elements.h"

namespace reporting {

std::string originOf(const Universe& universe) {
    const UniverseRevision& revision = universe.revision;
    // Time and creator together tell universes apart. Empty means unknown, not equal.
    return revision.created.empty() ? "" : revision.created + ' ' + revision.createdBy;
}

std::string originOf(const Universe& universe, ElementId element) {
    if (isOwnElement(element)) return originOf(universe);
    const LinkedUniverse* link = findLink(universe, linkNumber(element));
    return link ? link->origin : "";
}

std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance) {
    LinkedUniverse link{.file = file, .origin = originOf(linked)};
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        // The number is made from the origin or file, so these are set first. The link has to be
        // listed before LinkUpdate runs, which looks it up by number.
        link.number = freeLinkNumber(definition, link);
        definition.links.push_back(link);
    });
    return LinkUpdate(universe, link.number, linked).Run(distance);
}

std::uint32_t refreshLink(Universe& universe, std::uint32_t number, const Universe& linked) {
    // Without a distance, the elements keep their places in the drawing.
    return LinkUpdate(universe, number, linked).Run(std::nullopt);
}

std::uint32_t replaceLink(Universe& universe, std::uint32_t number, const std::string& file,
                          const Universe& linked) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        LinkedUniverse& link = *std::ranges::find(definition.links, number, &LinkedUniverse::number);
        link.file = file;
        // The same universe in another file keeps its number, and so the ids of its elements. If
        // the origin is unknown, nothing shows that the ids still mean the same, so the number
        // changes.
        if (link.origin.empty() || link.origin != originOf(linked))
            number = numberAnew(definition, link, originOf(linked));
    });
    return refreshLink(universe, number, linked);
}

// Also ends the links that came with this one alone.
static void endLink(Universe& universe, std::uint32_t number) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links) {
            std::erase(link.broughtBy, number);
            // 0 stands for the user. The link stays if another link still brings it.
            if (link.number == number) std::erase(link.broughtBy, 0u);
        }
        removeUnusedLinks(definition);
    });
}

void removeLink(Universe& universe, std::uint32_t number) {
    endLink(universe, number);
    // Works only after endLink, since elements are found by their link being gone. Those of a link
    // that stays aren't touched.
    removeGone(universe, elementsWithoutLink(universe));
}

void adoptLink(Universe& universe, std::uint32_t number) {
    endLink(universe, number);
    // Copies them under own ids and moves all references, so nothing that uses them is lost.
    makeOwn(universe, elementsWithoutLink(universe));
}

}  // namespace reporting
