#pragma once

#include <optional>
#include <string>

namespace reporting {

// The number format of an object as spreadsheets write it: "dd mmm yyyy hh:nn" is "dd\ mmm\ yyyy\ hh:mm".
// Nothing: they have none like it, or it follows the settings of whoever looks at it.
std::optional<std::string> workbookFormat(const std::string& format);

}  // namespace reporting
