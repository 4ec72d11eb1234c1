#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// "5 classes", "17 objects", "1 condition" and so on, up to the hierarchies.
std::vector<std::string> universeContents(const reporting::Universe& universe);

// "2023-01-09 10:30:00  by  ann"; a moment that is none is "-".
std::string momentAndUser(const std::string& moment, const std::string& user);
