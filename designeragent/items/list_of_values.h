#pragma once

#include <cstddef>

#include "designeragent/tables/database_values.h"

// The first distinct values of an object, in order. Users choose from them in conditions. The object is given
// as edited, and may differ from the stored one.
DatabaseValues readListOfValues(const reporting::Universe& universe, reporting::Connection& connection,
                                reporting::ElementId id, reporting::ObjectValues object,
                                std::size_t mostRows);
