#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "reporting/universe/object_format.h"

namespace reporting {

// The format as CSS for the cells of a column, such as "font-weight: bold; "; empty: as the page has them.
std::string cellCss(const ObjectFormat& format);

std::string cssText(std::string_view text);  // in quotation marks
std::string cssNumber(double number);        // with one digit behind the point
std::string cssShare(double part, double whole);
std::string cssColumn(std::size_t column);  // its cells

}  // namespace reporting
