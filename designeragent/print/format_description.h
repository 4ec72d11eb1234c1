#pragma once

#include "designeragent/print/print_lines.h"
#include "reporting/universe/object_format.h"

// Lists the properties that an object's display format sets.
void describeFormat(const reporting::ObjectFormat& format, PrintLines& lines);
