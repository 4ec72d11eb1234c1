#pragma once

#include "designeragent/structure/arranging/joined_tables.h"

// Divides a group into parts of a size that can be overlooked, with as few joins as possible between them.
std::vector<std::vector<std::size_t>> partsOf(const JoinedTables& group);
