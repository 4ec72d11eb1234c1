#pragma once

#include "reporting/universe/universe.h"

// The year, quarter or month of an object's date, as the universe's database computes it.
std::string periodText(const reporting::Universe& universe, reporting::Period period,
                       reporting::ElementId date);

// After the universe got another database, or a date another format there: writes the texts of periods anew
// that nobody has changed.
void rewritePeriods(reporting::Universe& universe);
