#pragma once

#include "reporting/universe/universe.h"

// Tables that all hang together by joins, each with five columns.
void addLargeStructure(reporting::Universe& universe, int tableCount, int joinCount);
