#pragma once

#include "reporting/application/rights.h"

// What the user of this program may do, by the number of the right.
reporting::RightLevel userRight(int number);
