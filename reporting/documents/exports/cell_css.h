#pragma once

#include <string>

#include "reporting/universe/object_format.h"

namespace reporting {

// The format as CSS for the cells of a column, such as "font-weight: bold; "; empty: as the page has them.
std::string cellCss(const ObjectFormat& format);

std::string cssNumber(double number);  // with two digits behind the point

}  // namespace reporting
