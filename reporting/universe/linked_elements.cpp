/*
 * Finds and changes elements by the link number in their ids. References are moved by a map of old
 * to new ids, and the old elements are removed only afterwards, so that nothing points to an
 * element that is gone. Removing keeps tables that others still need, and turns them into the
 * universe's own if their link has ended.
 */
#include "reporting/universe/linked_elements.h"

#include <algorithm>
#include <string>
#include <vector>

#include "reporting/universe/element_references.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

const LinkedUniverse* findLink(const Universe& universe, std::uint32_t number) {
    const std::vector<LinkedUniverse>& links = universe.Definition().links;
    auto found = std::ranges::find(links, number, &LinkedUniverse::number);
    // Points into the definition's vector, so it is valid only until the links change.
    return found == links.end() ? nullptr : &*found;
}

std::uint32_t freeLinkNumber(const UniverseDefinition& definition, const LinkedUniverse& link) {
    constexpr std::uint32_t largest = 0x7fff;  // so that ids are positive as signed integers too
    std::uint32_t hash = 2166136261u;          // FNV-1a
    for (char c : link.origin.empty() ? link.file : link.origin)
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    for (std::uint32_t tried = 0; tried < largest; ++tried) {
        // Goes on to the next number if one is taken, and starts over at 1 after the largest: a
        // hash of 32766 tries 32767 first, then 1.
        const std::uint32_t number = (hash + tried) % largest + 1;
        if (std::ranges::count(definition.links, number, &LinkedUniverse::number) == 0) return number;
    }
    throw UniverseError("A universe has at most 32767 links.");
}

std::uint32_t numberAnew(UniverseDefinition& definition, LinkedUniverse& link, const std::string& origin) {
    const std::uint32_t former = link.number;
    link.origin = origin;
    link.number = freeLinkNumber(definition, link);
    // Other links know this one by its number in `broughtBy`, so they would lose their bringer
    // without this.
    for (LinkedUniverse& other : definition.links) std::ranges::replace(other.broughtBy, former, link.number);
    return link.number;
}

void removeUnusedLinks(UniverseDefinition& definition) {
    std::erase_if(definition.links, [](const LinkedUniverse& link) { return link.broughtBy.empty(); });
}

Selection elementsWithoutLink(const Universe& universe) {
    Selection found;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            // Own elements have no link to look for, so they are left out.
            if (!element->IsOwn() && !findLink(universe, linkNumber(element->Id())))
                found.insert({kind, element->Id()});
        }
    });
    return found;
}

// Two old ids may lead to the same new one, which would then be listed twice.
static std::vector<ElementId> withoutRepeated(const std::vector<ElementId>& ids) {
    std::vector<ElementId> once;
    addMissing(once, ids);
    return once;
}

void followNewIds(Universe& universe, const std::map<ElementReference, ElementId>& newIds) {
    auto isFormer = [&](ElementReference element) { return newIds.contains(element); };
    auto follow = [&](auto& values) {
        mapReferences(values, [&](ElementReference element) {
            auto found = newIds.find(element);
            // Ids that aren't in the map stay as they are.
            return found == newIds.end() ? element.id : found->second;
        });
        if constexpr (requires { values.joins; }) values.joins = withoutRepeated(values.joins);
        if constexpr (requires { values.classes; }) values.classes = withoutRepeated(values.classes);
    };
    universe.VisitLists([&](ElementKind kind, auto& list) {
        // The ids are collected first, because Put changes the list that the loop runs over.
        std::vector<ElementId> changed;
        for (const auto* element : list) {
            // The former elements themselves keep their references, as they are about to be
            // replaced.
            if (!isFormer({kind, element->Id()}) && refersTo(**element, isFormer))
                changed.push_back(element->Id());
        }
        for (ElementId id : changed) {
            auto values = **list.Find(id);
            follow(values);
            list.Put(std::move(values), id);
        }
    });
    // The definition refers to elements as well, for instance in its list of classes.
    universe.ModifyDefinition(follow);
}

void makeOwn(Universe& universe, const Selection& elements) {
    std::map<ElementReference, ElementId> newIds;
    universe.VisitLists([&](ElementKind kind, auto& list) {
        // Add makes the list longer, so the count is taken before, and the copies aren't visited.
        for (std::size_t place = 0, count = list.Count(); place < count; ++place) {
            const auto& element = list[place];
            const ElementReference former{kind, element.Id()};
            if (elements.contains(former)) newIds[former] = list.Add(*element).Id();
        }
    });
    // The copies still refer to the former ids of one another. They aren't former elements
    // themselves, so this corrects them along with all other users.
    followNewIds(universe, newIds);
    universe.RemoveAlone(elements);
}

Selection usedTables(const Universe& universe, const Selection& gone) {
    Selection used;
    auto use = [&](ElementReference element) {
        // Follows an alias to its table: if alias b of table a is used and both are gone, both are
        // kept. It ends at the first table that isn't gone.
        for (; element.kind == ElementKind::table && gone.contains(element);
             element.id = (*universe.Tables().Find(element.id))->aliasOf)
            used.insert(element);  // and the table of an alias
        // Never a match, so that the search goes on through all references of the element.
        return false;
    };
    // The selection is sorted by kind, so its first element tells whether it has tables at all.
    if (gone.empty() || gone.begin()->kind != ElementKind::table) return {};  // tables come first
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            // What goes itself doesn't keep a table alive.
            if (!gone.contains({kind, element->Id()})) refersTo(**element, use);
        }
    });
    visitItemTexts(universe, [&](ElementReference item, const std::string& sql) {
        // Only the texts of own items count here. Linked items keep a table by their ids alone.
        if (!isOwnElement(item.id)) return;
        for (ElementId table : tablesIn(universe, sql)) use({ElementKind::table, table});
    });
    return used;
}

void removeGone(Universe& universe, Selection gone) {
    Selection withoutLink;
    // The set is complete before the loop starts, so erasing from `gone` doesn't affect it.
    for (ElementReference table : usedTables(universe, gone)) {
        gone.erase(table);
        if (!findLink(universe, linkNumber(table.id))) withoutLink.insert(table);
    }
    universe.RemoveAlone(gone);
    // Comes last, so that only elements that remain have their references changed.
    makeOwn(universe, withoutLink);
}

}  // namespace reporting
