#pragma once

#include "reporting/universe/universe.h"

// The objects or the conditions whose SQL uses one of the selected tables.
mavik::Selection itemsOfSelectedTables(const mavik::Universe& universe, mavik::ElementKind kind);
