#pragma once

#include <list>
#include <string>
#include <vector>

#include "core/orx.h"

// Where the statements of the last compile stand that came from included files. Modules have no place for it.
struct IncludedStatements {
    std::list<std::string> files;  // full paths, which the statements name
    std::vector<ORX_INCLUDED_STATEMENT> statements;
};
