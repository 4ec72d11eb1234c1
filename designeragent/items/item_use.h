#pragma once

#include <string>

#include "reporting/universe/universe.h"

// Tells a user which of these objects and conditions something else needs. Empty: none.
std::string textOfUse(const reporting::Universe& universe, const reporting::Selection& items);
