#pragma once

#include "designeragent/find/match_text.h"

// What a user is told when a text stands nowhere: "YEAR" stands nowhere in the tree. Match case is on.
std::string textOfNothingFound(const TextSearch& search, const std::string& place);
