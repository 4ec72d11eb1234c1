/*
 * Keeps what the universe's own elements lose when linked elements go, and gives it back later.
 * removeUntilBack writes each affected element as text before and after the removal, and puts both
 * texts into the definition's waiting list. wakeWaiting takes these entries off the list and
 * restores the elements from them, even if what they name is still missing; removeUntilBack then
 * removes that again and makes new entries.
 */
#include "reporting/universe/waiting_elements.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "reporting/universe/element_references.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/lost_values.h"
#include "reporting/universe/values_text.h"

namespace reporting {

namespace {

template <class Values>
void wake(const Universe& universe, ElementList<Values>& list, const WaitingElement& waiting) {
    auto whole = readValues<Values>(waiting.whole);
    const Element<Values>* present = list.Find(waiting.id);
    // An empty left means that the removal took the whole element, so it is added under its old
    // id, unless that id is in use. Otherwise it only lost some values.
    if (waiting.left.empty()) {
        if constexpr (requires { whole.classId; }) {
            // Without its class the element isn't restored, and its entry is already off the list.
            // So a class has to be woken before its elements.
            if (!universe.Classes().Find(whole.classId)) return;
        }
        if (!present) list.Add(std::move(whole), waiting.id);
    } else if (present) {
        Values values = **present;
        // whole and left show what was lost, while values is the element as it is now.
        giveBackLost(values, whole, readValues<Values>(waiting.left));
        list.Put(std::move(values), waiting.id);
    }
}

// A table that was taken in anew there has another number, but its name.
void findTablesAgain(Universe& universe) {
    std::vector<std::pair<ElementId, std::array<JoinEnd, 2>>> found;
    for (const Join* join : universe.Joins()) {
        auto isMissing = [&](const JoinEnd& end) {
            return end.table != 0 && !universe.Tables().Find(end.table);
        };
        if (!join->IsOwn() || std::ranges::none_of((*join)->ends, isMissing)) continue;
        try {
            // The text names the tables, so reading it again finds their present ids. Both ends
            // are replaced, or neither if this throws.
            found.emplace_back(join->Id(), readJoinEnds(universe, (*join)->text));
        } catch (const UniverseError&) {  // it isn't back
        }
    }
    for (auto& [id, ends] : found)
        universe.Joins().Modify(id, [&ends = ends](JoinValues& join) { join.ends = ends; });
}

// What the universe's own elements name, but nobody has.
Selection missingElements(const Universe& universe) {
    Selection missing;
    auto note = [&](ElementReference element) {
        if (!universe.Exists(element)) missing.insert(element);
        // Never a match, so refersTo has no reason to stop before the last reference.
        return false;
    };
    universe.VisitLists([&](ElementKind, const auto& list) {
        for (const auto* element : list) {
            if (element->IsOwn()) refersTo(**element, note);
        }
    });
    refersTo(universe.Definition(), note);
    return missing;
}

// The universe's own elements that name one of these, or one that may go along.
std::map<ElementReference, std::string> elementsBehind(const Universe& universe, Selection named) {
    std::map<ElementReference, std::string> found;
    // Repeats until a pass finds nothing new, as an element may name one that comes later in the
    // lists. If a context names a join and the join a missing table, the join is found first, then
    // the context in this pass or the next.
    for (bool isNew = true; isNew;) {
        isNew = false;
        universe.VisitLists([&](ElementKind kind, const auto& list) {
            for (const auto* element : list) {
                ElementReference own{kind, element->Id()};
                auto isNamed = [&](ElementReference other) { return named.contains(other); };
                if (!element->IsOwn() || found.contains(own) || !refersTo(**element, isNamed)) continue;
                found[own] = writeValues(**element);
                named.insert(own);
                isNew = true;
            }
        });
    }
    return found;
}

}  // namespace

void wakeWaiting(Universe& universe) {
    auto isOwn = [](const WaitingElement& waiting) { return isOwnElement(waiting.id); };
    // A copy, as the entries are erased before they are woken.
    const std::vector<WaitingElement> all = universe.Definition().waiting;
    if (std::ranges::none_of(all, isOwn)) return;
    universe.ModifyDefinition(
        [&](UniverseDefinition& definition) { std::erase_if(definition.waiting, isOwn); });
    for (const WaitingElement& waiting : all) {
        if (!isOwn(waiting)) continue;
        universe.VisitLists([&](ElementKind kind, auto& list) {
            if (kind == waiting.kind) wake(universe, list, waiting);
        });
    }
}

void removeUntilBack(Universe& universe, const Selection& gone) {
    // This comes first, or tables that only changed their number would count as missing and the
    // joins would lose them.
    findTablesAgain(universe);
    std::set<std::uint32_t> links;
    for (const LinkedUniverse& link : universe.Definition().links) links.insert(link.number);
    for (const LinkedUniverse& ended : universe.Definition().endedLinks) {
        // A number added here also counts for the entries after it, so a chain of ended links is
        // followed if it is in order.
        if (links.contains(ended.through)) links.insert(ended.number);  // not by this universe's author
    }
    Selection missing = missingElements(universe), forGood;
    std::ranges::copy_if(missing, std::inserter(forGood, forGood.end()),
                         [&](ElementReference element) { return !links.contains(linkNumber(element.id)); });
    // Done before the texts are written, so that what belongs to none of the links isn't in them
    // and doesn't come back.
    universe.RemoveLinked(forGood);
    missing.insert(gone.begin(), gone.end());
    if (missing.empty()) return;
    std::map<ElementReference, std::string> before = elementsBehind(universe, missing);
    universe.RemoveLinked(missing);
    std::vector<WaitingElement> waiting;
    for (const auto& [element, whole] : before) {
        std::string left;
        universe.VisitLists([&, id = element.id, wanted = element.kind](ElementKind kind, const auto& list) {
            if (kind != wanted) return;
            if (const auto* present = list.Find(id)) left = writeValues(**present);
        });
        // An element that kept all its values has nothing to wait for. One that was removed has an
        // empty left.
        if (left != whole) waiting.push_back({element.kind, element.id, whole, left});
    }
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        std::ranges::move(waiting, std::back_inserter(definition.waiting));
    });
}

std::vector<std::string> waitingElements(const Universe& universe) {
    std::vector<std::string> names;
    for (const WaitingElement& waiting : universe.Definition().waiting) {
        const bool isNamed = waiting.kind != ElementKind::classKind;  // else its objects are
        if (!isNamed || !isOwnElement(waiting.id)) continue;
        // The list only supplies the type to read the text with, as the element itself may be
        // gone.
        universe.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>&) {
            if (kind != waiting.kind) return;
            auto values = readValues<Values>(waiting.whole);
            if constexpr (requires { values.name; }) names.push_back(values.name);
            if constexpr (requires { values.text; }) names.push_back(values.text);
        });
    }
    return names;
}

}  // namespace reporting
