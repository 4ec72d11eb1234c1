/*
 * Links other universes into this one, refreshes their copied elements and ends such links. Adding
 * and replacing first write the link's entry in the definition; like refreshing, they then leave
 * the elements to LinkUpdate. Ending a link begins with the set of link numbers that end with it,
 * and the elements are found through the link number in their ids. The entries in the definition
 * go last, since earlier steps still read them.
 */
#include "reporting/universe/links.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "reporting/universe/former_ids.h"
#include "reporting/universe/gone_elements.h"
#include "reporting/universe/link_numbers.h"
#include "reporting/universe/link_update.h"
#include "reporting/universe/waiting_elements.h"

namespace reporting {

namespace {

// The link and those that came through it, but for what another link brings as well.
std::set<std::uint32_t> linksEndingWith(const Universe& universe, std::uint32_t number) {
    // If link 3 came through link 2, ending 2 gives {2, 3}. A link with an entry in alsoThrough is
    // left out, even the given one itself, so the result can lack the number or be empty.
    std::set<std::uint32_t> numbers;
    for (const LinkedUniverse& link : universe.Definition().links) {
        if ((link.number == number || link.through == number) && link.alsoThrough.empty())
            numbers.insert(link.number);
    }
    return numbers;
}

Selection elementsOf(const Universe& universe, const std::set<std::uint32_t>& links) {
    Selection elements;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            if (links.contains(linkNumber(element->Id()))) elements.insert({kind, element->Id()});
        }
    });
    return elements;
}

void endLink(Universe& universe, std::uint32_t number, const std::set<std::uint32_t>& numbers) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links) {
            if (numbers.contains(link.number)) continue;
            if (link.number == number || link.through == number) {
                // Links that get here were left out by linksEndingWith because alsoThrough has
                // entries, so front() exists. With through 2 and alsoThrough {5, 7}, link 5
                // becomes the way and {7} remains.
                link.through = link.alsoThrough.front();
                link.alsoThrough.erase(link.alsoThrough.begin());
            }
            // Only if the link itself ends: one that another link brings too stays in the list,
            // and others may still come through it.
            if (numbers.contains(number)) std::erase(link.alsoThrough, number);
        }
        std::erase_if(definition.links,
                      [&](const LinkedUniverse& link) { return numbers.contains(link.number); });
    });
    wakeWaiting(universe);  // nothing comes through the link any more, so nobody waits for it
    removeUntilBack(universe, {});
}

// So that documents find their objects again when the same universe is linked later.
void rememberNumbers(Universe& universe, const std::set<std::uint32_t>& numbers) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        // Copied by value, so that clearing through changes only the remembered entry and not the
        // one in links.
        for (LinkedUniverse link : definition.links) {
            if (!numbers.contains(link.number)) continue;
            link.through = 0;
            definition.endedLinks.push_back(link);
        }
    });
}

}  // namespace

std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance) {
    LinkedUniverse link{.number = 0, .name = linked.Definition().name, .file = file};
    link.origin = originOf(linked);
    bool isOtherFile = false;
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        link = numberedLink(definition, link);
        // numberedLink may return an entry with another file. The new file takes its place, and
        // the former one is compared with it.
        isOtherFile = std::exchange(link.file, file) != file;
        definition.links.push_back(link);
    });
    return LinkUpdate(universe, link.number, linked).Run(isOtherFile, distance);
}

std::uint32_t refreshLink(Universe& universe, std::uint32_t number, const Universe& linked) {
    return LinkUpdate(universe, number, linked).Run(false, std::nullopt);
}

std::uint32_t replaceLink(Universe& universe, std::uint32_t number, const std::string& file,
                          const Universe& linked) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        // The number must be that of a present link, since the found entry is used at once.
        std::ranges::find(definition.links, number, &LinkedUniverse::number)->file = file;
    });
    return LinkUpdate(universe, number, linked).Run(true, std::nullopt);
}

void removeLink(Universe& universe, std::uint32_t number) {
    std::set<std::uint32_t> numbers = linksEndingWith(universe, number);
    const Selection elements = elementsOf(universe, numbers);
    // The elements are noted while they are still in the lists, and rememberNumbers must run
    // before endLink, which erases the entries that it copies.
    rememberGone(universe, elements);
    universe.RemoveLinked(elements);
    rememberNumbers(universe, numbers);
    endLink(universe, number, numbers);
}

void adoptLink(Universe& universe, std::uint32_t number) {
    std::set<std::uint32_t> numbers = linksEndingWith(universe, number);
    Selection linked = elementsOf(universe, numbers);
    NewIds newIds;
    universe.VisitLists([&](ElementKind kind, auto& list) {
        // Goes through the selection made beforehand and not through the list, which grows with
        // each Add.
        for (ElementReference element : linked) {
            if (element.kind == kind) newIds[element] = list.Add(**list.Find(element.id)).Id();
        }
    });
    // Has to happen while the originals still exist beside their copies, as RemoveLinked takes
    // them away next.
    followNewIds(universe, newIds);
    universe.RemoveLinked(linked);
    endLink(universe, number, numbers);
}

}  // namespace reporting
