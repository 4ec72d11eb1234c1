/*
 * Turns a snapshot of a universe into text without the password of its connection, and reads such
 * text back line by line. A line starts with the kind of element, followed by its number, except
 * for the definition, and its values. Whether the elements fit together is checked after the last
 * line, as no single line can show it.
 */
#include "reporting/files/universe_state.h"

#include <algorithm>
#include <charconv>

#include "reporting/databases/connection_text.h"
#include "reporting/universe/consistency.h"
#include "reporting/universe/universe_error.h"
#include "reporting/universe/universe_text.h"
#include "reporting/universe/values_text.h"

namespace reporting {

UniverseDefinition withoutPassword(UniverseDefinition definition) {
    ConnectionText connection(definition.connectionText);
    if (!connection.TakePassword().empty()) definition.connectionText = connection.Text();
    return definition;
}

std::string writeState(const UniverseSnapshot& state) {
    Universe universe;
    universe.Restore(state);
    // Works on the temporary universe, so the caller's snapshot keeps its password.
    universe.ModifyDefinition(
        [](UniverseDefinition& definition) { definition = withoutPassword(definition); });
    return describeUniverse(universe);
}

static std::string_view takeUntil(std::string_view& text, char end) {
    const std::string_view taken = text.substr(0, text.find(end));
    // The end character is removed but not returned: "object 7" gives "object" and leaves "7".
    // Without one, the whole rest is taken, and std::min keeps the removal within the text.
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

// Such as: object 7 {"name":"Region"}
static void readElement(std::string_view line, Universe& universe) {
    const ElementKind kind = elementKindOf(takeUntil(line, ' '));
    if (kind == ElementKind::universe)
        return universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition = readValues<UniverseDefinition>(line); });
    const std::string_view number = takeUntil(line, ' ');
    ElementId id = 0;
    std::from_chars(number.data(), number.data() + number.size(), id);
    universe.VisitLists([&]<class Values>(ElementKind listKind, ElementList<Values>& list) {
        if (listKind == kind) list.Add(readValues<Values>(line), id);
    });
}

void readState(std::string_view text, Universe& universe) {
    while (!text.empty()) readElement(takeUntil(text, '\n'), universe);
    // When this throws, the universe already holds the elements that were read.
    if (!isConsistent(universe)) throw UniverseError("The elements of this state don't fit together.");
}

}  // namespace reporting
