#pragma once

#include "reporting/application/rights.h"

// What the user of this program may do, by the number of the right.
mavik::RightLevel userRight(int number);
