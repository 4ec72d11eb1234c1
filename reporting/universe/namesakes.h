#pragma once

#include <string>

#include "reporting/universe/universe.h"

namespace reporting {

// Beside the table archive.sample, databases don't know which sample.cost means. Where a whole query names
// both, this gives the one with an owner an alias: FROM sample, archive.sample sample2.
std::string withNamesakesApart(const Universe& universe, std::string sql);

}  // namespace reporting
