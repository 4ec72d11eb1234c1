#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "reporting/databases/result_column.h"

// Values of a column as files store them: the length of each value's text plus one, and the text. 0 is a
// missing value. Lengths are written in unsigned LEB128.
namespace reporting {

std::string packValues(const ResultColumn& column, std::size_t first, std::size_t count);

// Appends packed values. False: they are damaged.
bool appendPacked(ResultColumn& column, std::string_view packed);

}  // namespace reporting
