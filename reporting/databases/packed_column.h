#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "reporting/databases/result_column.h"

// Values of a column in the form in which files keep them: each as its text behind the length of that, plus
// one; 0 is a missing value. Lengths have seven bits in each byte, lowest first, and a set eighth bit in all
// but the last.
namespace reporting {

std::string packValues(const ResultColumn& column, std::size_t first, std::size_t count);

// Appends packed values. False: they are damaged.
bool appendPacked(ResultColumn& column, std::string_view packed);

}  // namespace reporting
