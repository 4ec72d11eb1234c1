#pragma once

#include "designeragent/print/print_lines.h"
#include "reporting/universe/object_format.h"

// Tells what is set of an object's display format.
void describeFormat(const reporting::ObjectFormat& format, PrintLines& lines);
