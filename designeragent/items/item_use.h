#pragma once

#include <string>

#include "reporting/universe/universe.h"

// Tells a user who else needs which of these objects and conditions. Empty: nobody.
std::string textOfUse(const reporting::Universe& universe, const reporting::Selection& items);

// Tells what texts of pasted objects and conditions refer to, but isn't here. Empty: all is.
std::string textOfMissing(const reporting::Universe& universe, const reporting::Selection& pasted);
