#pragma once

#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// Replaces each @Select(Class\Object) and @Where(Class\Object) by the SQL of the item, in which references
// stay. Unknown names and other spellings, such as @select, stay as well.
std::string withShownReferences(const reporting::Universe& universe, std::string_view text);
