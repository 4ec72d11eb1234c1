/*
 * Turns element kinds into names and back, and the values of elements into JSON and back through
 * writeFields and readFields. The description of a universe joins both, with a first line for the
 * definition and one more for each element in the lists.
 */
#include "reporting/universe/universe_text.h"

#include <algorithm>
#include <iterator>

#include "reporting/universe/element_fields.h"

namespace reporting {

namespace {

// In the order of ElementKind.
constexpr std::string_view kindNames[] = {"universe", "table",     "join", "context",  "class",
                                          "object",   "condition", "note", "hierarchy"};

}  // namespace

// The kind is the index, so a new ElementKind needs its name at the same position in kindNames.
std::string_view nameOf(ElementKind kind) {
    return kindNames[static_cast<std::size_t>(kind)];
}

ElementKind elementKindOf(std::string_view name) {
    const auto* found = std::ranges::find(kindNames, name);
    // The position gives the kind: "join" is found at 2 and becomes ElementKind(2).
    return found == std::end(kindNames) ? ElementKind::universe : ElementKind(found - std::begin(kindNames));
}

template <class Values>
std::string writeValues(const Values& values) {
    return writeFields(values);
}

template <class Values>
Values readValues(std::string_view text) {
    return readFields<Values>(text);
}

// The templates are defined here and not in the header, so other files can link only to the types
// listed below.
#define VALUES(Values)                                       \
    template std::string writeValues<Values>(const Values&); \
    template Values readValues<Values>(std::string_view);
VALUES(TableValues)
VALUES(JoinValues)
VALUES(ContextValues)
VALUES(ClassValues)
VALUES(ObjectValues)
VALUES(ConditionValues)
VALUES(NoteValues)
VALUES(HierarchyValues)
VALUES(UniverseDefinition)
VALUES(UniverseRevision)
#undef VALUES

std::string describeUniverse(const Universe& universe) {
    std::string text = "universe " + writeValues(universe.Definition()) + '\n';
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            text += nameOf(kind);
            text += ' ' + std::to_string(element->Id()) + ' ' + writeValues(**element) + '\n';
        }
    });
    return text;
}

}  // namespace reporting
