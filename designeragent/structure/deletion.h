#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Asks a user about tables and joins that objects, conditions or contexts need, and names the aliases that go
// with their tables. Empty: nothing needs them, and no more goes than is selected.
std::string questionBeforeDeleting(const reporting::Universe& universe, const reporting::Selection& elements);
std::vector<std::string> aliasesGoingWith(const reporting::Universe& universe,
                                          const reporting::Selection& elements);
