#pragma once

#include <cstddef>

#include "designeragent/tables/database_values.h"

// The first values, each once and in order, that users choose from when they limit this object. The object is
// taken as it stands here, whatever the universe has stored of it.
DatabaseValues readListOfValues(const reporting::Universe& universe, reporting::Connection& connection,
                                reporting::ElementId id, reporting::ObjectValues object,
                                std::size_t mostRows);
