#pragma once

#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

namespace reporting {

std::string_view nameOf(ElementKind kind);         // "table"
ElementKind elementKindOf(std::string_view name);  // universe: there is no such kind

// The fields of an element as JSON, with the names of element_fields.h. Default values are left out.
template <class Values>
std::string writeValues(const Values& values);

// Ignores unknown fields. Throws a UniverseError when the text is damaged.
template <class Values>
Values readValues(std::string_view text);

// A universe as text, for people and tests: its definition, then one element a line in the universe's order,
// with kind, id and all values that aren't the default.
std::string describeUniverse(const Universe& universe);

}  // namespace reporting
