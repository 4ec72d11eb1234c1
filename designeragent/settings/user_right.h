#pragma once

#include "reporting/application/rights.h"

// The level of one of the user's rights, by its number.
reporting::RightLevel userRight(int number);
