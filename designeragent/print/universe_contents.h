#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

std::string countText(std::size_t count, const char* one, const char* many);  // "1 loop", "3 loops"
std::string namesText(const std::vector<std::string>& names);                 // the first ones, "and 12 more"

// "5 classes", "17 objects", "1 condition" and so on, up to the hierarchies.
std::vector<std::string> universeContents(const reporting::Universe& universe);

// "2023-01-09 10:30:00  by  ann"; a moment that is none is "-".
std::string momentAndUser(const std::string& moment, const std::string& user);
