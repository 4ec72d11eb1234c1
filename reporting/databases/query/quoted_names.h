#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Names as refusals of queries write them.
namespace reporting {

std::string quotedName(const Universe& universe, ElementId table);

// "a", "b" or "c"
std::string quotedNames(const Universe& universe, const std::vector<ElementId>& tables,
                        const char* lastSeparator = ", ");
std::string quotedContexts(const Universe& universe, const std::vector<ElementId>& contexts,
                           const char* lastSeparator = ", ");

}  // namespace reporting
