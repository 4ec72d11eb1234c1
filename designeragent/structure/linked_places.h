#pragma once

#include "reporting/universe/universe.h"

// How far the tables of another universe must move to stand below those that are in this one already.
reporting::GridPoint distanceOfLinked(const reporting::Universe& universe, const reporting::Universe& linked);
