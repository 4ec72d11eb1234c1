#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace platform {

std::string countText(std::size_t count, const char* one, const char* many);  // "1 loop", "3 loops"
// "Sales, Shops and 12 more": no more than so many are named.
std::string namesText(const std::vector<std::string>& names, std::size_t mostNamed = 8);

}  // namespace platform
