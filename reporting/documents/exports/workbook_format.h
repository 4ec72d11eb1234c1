#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace reporting {

// The number format of an object as spreadsheets write it: "dd mmm yyyy hh:nn" becomes "dd mmm yyyy hh:mm".
// Nothing: spreadsheets read the format otherwise than macros, or it depends on the settings of the user.
std::optional<std::string> workbookFormat(const std::string& format);

// Whether "_" at this place leaves a space as wide as the next character, as in "#,##0_)".
bool leavesBlank(std::string_view format, std::size_t place);

}  // namespace reporting
