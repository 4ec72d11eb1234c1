#pragma once

#include <string>
#include <string_view>

#include "reporting/universe/object_format.h"

namespace reporting {

// The format as CSS for the cells of a column, such as "font-weight: bold; "; empty: as the page has them.
std::string cellCss(const ObjectFormat& format);

// In quotation marks.
std::string cssText(std::string_view text);

}  // namespace reporting
