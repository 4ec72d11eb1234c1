#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace reporting {

// The number format of an object as spreadsheets write it: "dd mmm yyyy hh:nn" is "dd mmm yyyy hh:mm".
// Nothing: it means something else to them, or follows the settings of whoever looks at it.
std::optional<std::string> workbookFormat(const std::string& format);

// Where people who know spreadsheets leave a blank as wide as the bracket or minus of other numbers: #,##0_)
bool leavesBlank(std::string_view format, std::size_t place);

}  // namespace reporting
