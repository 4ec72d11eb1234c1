#pragma once

#include "reporting/universe/universe.h"

// The SELECT text for the year, quarter or month of an object's date, in any database.
std::string periodText(const reporting::Universe& universe, reporting::Period period,
                       reporting::ElementId date);
