#pragma once

#include "orx.h"

// Registers everything that scripts see of the application: the types with their members, the global objects
// and the constants.
ORX_ERROR registerScriptTypes(orxInstance* engine);
