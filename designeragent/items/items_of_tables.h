#pragma once

#include "reporting/universe/universe.h"

// The objects or the conditions whose SQL uses one of the selected tables.
reporting::Selection itemsOfSelectedTables(const reporting::Universe& universe, reporting::ElementKind kind);
