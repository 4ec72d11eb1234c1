/*
 * Saves elements as text in the definition's waiting list before they are removed, and later turns
 * them back into elements with their old ids. rememberGone appends to that list; recallGone takes
 * out the entries of the given links and adds those that still fit.
 */
#include "reporting/universe/gone_elements.h"

#include <algorithm>
#include <iterator>
#include <type_traits>
#include <utility>
#include <vector>

#include "reporting/universe/values_text.h"

namespace reporting {

// Nobody names the others once they are gone.
static bool isKnownElsewhere(ElementKind kind) {
    return kind == ElementKind::table || kind == ElementKind::classKind || kind == ElementKind::object ||
           kind == ElementKind::condition;
}

void rememberGone(Universe& universe, const Selection& elements) {
    std::vector<WaitingElement> gone;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        if (!isKnownElsewhere(kind)) return;
        for (const auto* element : list) {
            if (elements.contains({kind, element->Id()}))
                gone.push_back({kind, element->Id(), writeValues(**element), ""});
        }
    });
    if (gone.empty()) return;
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        std::ranges::move(gone, std::back_inserter(definition.waiting));
    });
}

// Whether nothing else is meant by what names the element.
template <class Values>
static bool isFree(const Universe& universe, const Values& values) {
    // A table needs a name that no present table has. Whatever belongs to a class needs that class
    // to exist at this moment, so a class that is recalled too must have been added before.
    if constexpr (std::is_same_v<Values, TableValues>) return !universe.FindTable(values.name);
    if constexpr (requires { values.classId; }) return universe.Classes().Find(values.classId) != nullptr;
    return true;
}

void recallGone(Universe& universe, const std::set<std::uint32_t>& links) {
    std::vector<WaitingElement> recalled;
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        auto others = [&](const WaitingElement& element) { return !links.contains(linkNumber(element.id)); };
        // Moves the entries of these links behind the others, with the order kept in both parts.
        // The returned range is the rear part, which is moved out and then erased.
        auto found = std::ranges::stable_partition(definition.waiting, others);
        std::ranges::move(found, std::back_inserter(recalled));
        definition.waiting.erase(found.begin(), found.end());
    });
    universe.VisitLists([&]<class Values>(ElementKind kind, ElementList<Values>& list) {
        for (const WaitingElement& element : recalled) {
            // An id that is in use again keeps its present element. The entry has already left the
            // waiting list and isn't put back.
            if (element.kind != kind || list.Find(element.id)) continue;
            // The kind was compared first, so the text is read as the same type of values that it
            // was written from.
            auto values = readValues<Values>(element.whole);
            if (isFree(universe, values)) list.Add(std::move(values), element.id);
        }
    });
}

}  // namespace reporting
