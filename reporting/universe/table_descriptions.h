#pragma once

#include <vector>

#include "reporting/universe/loop_alias.h"

namespace reporting {

// Tables that only describe the rows of another one: they have one row for each, and nothing else is joined
// with them. So are names in several languages, where a restriction such as text.language_id=1 chooses one.
std::vector<LoopAlias::Companion> descriptionsOf(const Universe& universe,
                                                 const std::vector<TableLink>& links, ElementId table);

}  // namespace reporting
