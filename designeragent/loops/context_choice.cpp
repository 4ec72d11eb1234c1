/*
 * Keeps two lists of contexts, proposed and chosen, and moves entries between them until Create
 * adds the chosen ones to a universe. The proposals are computed once, on construction.
 */
#include "designeragent/loops/context_choice.h"

#include <algorithm>

#include "designeragent/loops/context_edit.h"
#include "platform/unicode_case.h"
#include "reporting/universe/context_proposals.h"
#include "reporting/universe/names.h"

using namespace reporting;

ContextChoice::ContextChoice(const Universe& ofUniverse)
    : universe(ofUniverse), proposed(proposeContexts(ofUniverse)) {}

void ContextChoice::Move(const std::vector<std::size_t>& places, Contexts& from, Contexts& to) {
    Contexts staying;
    for (std::size_t i = 0; i < from.size(); i++) {
        // Indexes refer to the list before the move, and their order doesn't matter: places 2 and
        // 0 of A, B, C append A and C, and leave B.
        bool isMoved = std::ranges::find(places, i) != places.end();
        (isMoved ? to : staying).push_back(std::move(from[i]));
    }
    from = std::move(staying);
}

void ContextChoice::Rename(std::size_t place, const std::string& typed) {
    std::string name = checkName(universe, {ElementKind::context, 0}, typed);
    std::string key = platform::toLowerUnicode(name);
    for (const Contexts* list : {&proposed, &chosen}) {
        for (const ContextValues& other : *list) {
            // The entry is told apart by its address, so it may keep its name or change only the
            // case. Both lists are compared, since a proposed context may still be chosen later.
            if (&other != &chosen[place] && platform::toLowerUnicode(other.name) == key)
                throw UniverseError("Another context in the lists is called " + name + " already.");
        }
    }
    chosen[place].name = name;
}

void ContextChoice::Create(Universe& changed) const {
    for (const ContextValues& context : chosen)
        changed.Select(selectionOfContext(changed, changed.Contexts().Add(context).Id()));
}
