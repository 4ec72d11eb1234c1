#pragma once

#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// The text with the SQL behind each @Select(Class\Object) and @Where(Class\Object), as the items have it:
// what they refer to themselves is not followed. A name that nothing has stays as it is, and so does
// a call in other letters.
std::string withShownReferences(const reporting::Universe& universe, std::string_view text);
