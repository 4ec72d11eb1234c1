/*
 * Writes and reads the values of elements as JSON by handing them to writeFields and readFields of
 * element_fields.h.
 */
#include "reporting/universe/values_text.h"

#include "reporting/universe/element_fields.h"

namespace reporting {

template <class Values>
std::string writeValues(const Values& values) {
    return writeFields(values);
}

template <class Values>
Values readValues(std::string_view text) {
    return readFields<Values>(text);
}

// Callers see only the declarations of the header, so a type without a line here compiles there
// but fails to link.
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

}  // namespace reporting
