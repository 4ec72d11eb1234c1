#include "reporting/universe/link_update.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "reporting/universe/element_references.h"
#include "reporting/universe/former_ids.h"
#include "reporting/universe/gone_elements.h"
#include "reporting/universe/link_numbers.h"
#include "reporting/universe/names.h"
#include "reporting/universe/waiting_elements.h"

namespace reporting {

namespace {

const LinkedUniverse& linkOf(const Universe& universe, std::uint32_t number) {
    return *std::ranges::find(universe.Definition().links, number, &LinkedUniverse::number);
}

template <class Change>
void changeLink(Universe& universe, std::uint32_t number, Change change) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        change(*std::ranges::find(definition.links, number, &LinkedUniverse::number));
    });
}

}  // namespace

std::uint32_t LinkUpdate::Run(bool isOtherFile, std::optional<GridPoint> distance) {
    wakeWaiting(universe);
    FindLinks();
    FindElements(isOtherFile);
    LinkedElements elements(universe, linked, links, known);
    std::map<ElementId, std::string> tableNames, classNames;
    std::set<ElementId> futureAliases;
    for (const auto& [element, there] : known) {
        if (there == 0) continue;
        if (element.kind == ElementKind::table) {
            std::string name = elements.NameOfTable(there);
            if (name != (*universe.Tables().Find(element.id))->name) tableNames[element.id] = name;
            if (elements.IsLikeAlias(there)) futureAliases.insert(element.id);
        } else if (element.kind == ElementKind::classKind) {
            std::string name = elements.NameOfClass(there);
            if (name != (*universe.Classes().Find(element.id))->name) classNames[element.id] = name;
        }
    }
    followTableNames(universe, tableNames, futureAliases);  // the universe's own texts
    FollowClassNames(classNames);
    keepReferences(universe, [&] { Take(elements, distance); });
    EndUnusedLinks();
    return number;
}

// Also in texts that name an object which is gone for now.
void LinkUpdate::FollowClassNames(const std::map<ElementId, std::string>& names) {
    if (names.empty()) return;
    keepReferences(universe, [&] {
        for (const auto& [id, name] : names) {
            ClassValues values = **universe.Classes().Find(id);
            values.name = name;
            universe.Classes().Put(std::move(values), id);
        }
    });
}

void LinkUpdate::FindLinks() {
    links.here[0] = number;
    for (const LinkedUniverse& inner : linked.Definition().links) {
        std::uint32_t here = NumberOf(inner);
        links.here[inner.number] = here;
        if (linkOf(universe, here).through == number) continue;
        links.shared.insert(here);
        changeLink(universe, here, [&](LinkedUniverse& link) {
            if (std::ranges::find(link.alsoThrough, number) == link.alsoThrough.end())
                link.alsoThrough.push_back(number);
        });
    }
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links) HandOver(link);
    });
}

// A universe that comes by several ways is here once.
std::uint32_t LinkUpdate::NumberOf(const LinkedUniverse& inner) {
    const std::vector<LinkedUniverse>& known = universe.Definition().links;
    auto find = [&](auto isSame) {
        auto found = std::ranges::find_if(known, isSame);
        return found == known.end() ? 0 : found->number;
    };
    auto isFile = [&](const LinkedUniverse& link) {
        return link.number != number && link.file == inner.file;
    };
    if (std::uint32_t own = find([&](const auto& link) { return link.through == 0 && isFile(link); }))
        return own;
    if (std::uint32_t same = find(isFile)) return same;
    std::uint32_t moved = find([&](const LinkedUniverse& link) {
        return link.through == number && link.name == inner.name &&
               std::ranges::count(linked.Definition().links, link.file, &LinkedUniverse::file) == 0;
    });
    if (moved != 0) return moved;
    LinkedUniverse added{.number = 0, .name = inner.name, .file = inner.file, .through = number};
    added.origin = inner.origin;
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        added = numberedLink(definition, added);
        added.file = inner.file;
        definition.links.push_back(added);
    });
    return added.number;
}

// What this link no longer brings may still come through another.
void LinkUpdate::HandOver(LinkedUniverse& link) const {
    bool isBrought =
        std::ranges::any_of(links.here, [&](const auto& one) { return one.second == link.number; });
    if (isBrought) return;
    std::erase(link.alsoThrough, number);
    if (link.through != number || link.alsoThrough.empty()) return;
    link.through = link.alsoThrough.front();
    link.alsoThrough.erase(link.alsoThrough.begin());
}

void LinkUpdate::FindElements(bool isOtherFile) {
    std::map<std::uint32_t, std::uint32_t> there;
    std::set<std::uint32_t> mine{number};
    for (const LinkedUniverse& link : universe.Definition().links) {
        if (link.through == number) mine.insert(link.number);
    }
    for (const LinkedUniverse& former : universe.Definition().endedLinks) {
        if (former.through == number) mine.insert(former.number);
    }
    for (const auto& [inner, here] : links.here) there[here] = inner;
    recallGone(universe, mine);
    Selection before;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            if (mine.contains(linkNumber(element->Id()))) before.insert({kind, element->Id()});
        }
    });
    LinkedMatches matches(universe, before, linked);
    std::set<std::uint32_t> renumbered;
    Selection found;  // there
    for (ElementReference element : before) {
        known[element] = 0;
        auto link = there.find(linkNumber(element.id));
        if (link == there.end()) continue;
        ElementReference same{element.kind, link->second << 16 | elementNumber(element.id)};
        Numbering numbering = NumberingOf(link->second, isOtherFile);
        if (!linked.Exists(same)) {  // the next element there may get its number
            if (numbering == Numbering::other) renumbered.insert(link->second);
        } else if (matches.IsSame(element, same.id, numbering)) {
            known[element] = same.id;
            found.insert(same);
        } else {
            renumbered.insert(link->second);
        }
    }
    auto findByName = [&](ElementReference element) { return matches.FindByName(element); };
    auto findBySql = [&](ElementReference element) { return matches.FindBySql(element); };
    auto findKept = [&](ElementReference element) {  // links have the same numbers there
        ElementReference kept{element.kind, presentId(linked, element)};
        return kept.id != element.id && linked.Exists(kept) ? kept.id : 0;
    };
    auto findMissing = [&](auto find) {
        for (auto& [element, id] : known) {
            if (id != 0) continue;
            ElementReference other{element.kind, find(element)};
            if (other.id != 0 && found.insert(other).second) id = other.id;
        }
    };
    findMissing(findByName);
    findMissing(findKept);
    findMissing(findBySql);
    for (std::uint32_t link : renumbered) Renumber(link);
}

Numbering LinkUpdate::NumberingOf(std::uint32_t there, bool isOtherFile) const {
    const std::string& known = linkOf(universe, links.here.at(there)).origin;
    const std::string now = there == 0 ? originOf(linked) : linkOf(linked, there).origin;
    if (!known.empty() && !now.empty() && known != now) return Numbering::other;
    if (there == 0 && isOtherFile) return Numbering::unlikely;
    return known.empty() || now.empty() ? Numbering::likely : Numbering::same;
}

// The ids that were known so far stay those of the former elements.
void LinkUpdate::Renumber(std::uint32_t there) {
    std::uint32_t former = links.here.at(there);
    std::string origin = there == 0 ? originOf(linked) : linkOf(linked, there).origin;
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        LinkedUniverse ended = linkOf(universe, former), next = ended;
        next.origin = origin;
        next.number = takeNextLinkNumber(definition, next);
        ended.through = next.number;  // where it may come back
        for (LinkedUniverse& other : definition.endedLinks) {
            if (other.through == former) other.through = next.number;
        }
        definition.endedLinks.push_back(ended);
        for (LinkedUniverse& link : definition.links) {
            if (link.number == former) link = next;
            if (link.through == former) link.through = next.number;
            std::ranges::replace(link.alsoThrough, former, next.number);
        }
        links.here[there] = next.number;
    });
    if (there == 0) number = links.here[0];
}

void LinkUpdate::Take(LinkedElements& elements, std::optional<GridPoint> distance) {
    Selection taken = elements.Take(distance), gone, lost;
    NewIds newIds;
    for (const auto& [element, there] : known) {
        if (taken.contains(element)) continue;
        gone.insert(element);
        if (there == 0) lost.insert(element);
        if (there == 0) continue;
        ElementId here = elements.Here({element.kind, there});
        if (here != element.id) newIds[element] = here;
    }
    followNewIds(universe, newIds);
    RememberNames(elements, taken);
    EmptyClasses(gone, taken);
    TakeClasses(elements);
    rememberGone(universe, lost);
    removeUntilBack(universe, gone);
}

// What stood in a class that is gone may stand in another one now, and must not go with it.
void LinkUpdate::EmptyClasses(const Selection& gone, const Selection& taken) {
    for (ElementReference element : gone) {
        if (element.kind != ElementKind::classKind) continue;
        ClassValues values = **universe.Classes().Find(element.id);
        mapReferences(values, [&](ElementReference other) { return taken.contains(other) ? 0 : other.id; });
        universe.Classes().Put(std::move(values), element.id);
    }
}

void LinkUpdate::RememberNames(const LinkedElements& elements, const Selection& taken) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        std::vector<NameThere>& names = definition.namesThere;
        std::erase_if(names, [&](const NameThere& name) {
            return known.contains({name.kind, name.id}) || taken.contains({name.kind, name.id});
        });
        std::ranges::move(elements.NamesThere(taken), std::back_inserter(names));
        std::ranges::sort(names);  // so that the same ones are no change
    });
}

// The uppermost ones, which may be others than before.
void LinkUpdate::TakeClasses(const LinkedElements& elements) {
    std::vector<ElementId> uppermost;
    for (ElementId id : linked.Definition().classes)
        uppermost.push_back(elements.Here({ElementKind::classKind, id}));
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        std::erase_if(definition.classes, [&](ElementId id) {
            const Class* found = universe.Classes().Find(id);
            return found && (*found)->parent != 0;
        });
        for (ElementId id : uppermost) {
            if (std::ranges::find(definition.classes, id) == definition.classes.end())
                definition.classes.push_back(id);
        }
    });
}

void LinkUpdate::EndUnusedLinks() {
    std::set<std::uint32_t> used;
    for (const auto& [there, here] : links.here) used.insert(here);
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (const LinkedUniverse& link : definition.links) {
            if (link.through == number && !used.contains(link.number)) definition.endedLinks.push_back(link);
        }
        std::erase_if(definition.links, [&](const LinkedUniverse& link) {
            return link.through == number && !used.contains(link.number);
        });
        for (LinkedUniverse& link : definition.links) {
            if (link.number == number) {
                link.name = linked.Definition().name;
                link.origin = originOf(linked);
            }
            for (const LinkedUniverse& inner : linked.Definition().links) {
                if (links.here.at(inner.number) != link.number || link.through != number) continue;
                link.name = inner.name;
                link.file = inner.file;
                link.origin = inner.origin;
            }
        }
    });
}

}  // namespace reporting
