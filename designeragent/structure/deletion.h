#pragma once

#include <string>

#include "reporting/universe/universe.h"

// Asks a user about tables and joins that objects, conditions or contexts need. Empty: nothing needs them.
std::string questionBeforeDeleting(const reporting::Universe& universe, const reporting::Selection& elements);
