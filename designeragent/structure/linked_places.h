#pragma once

#include "reporting/universe/universe.h"

// How far the tables of another universe must move to stand below those that are in this one already.
mavik::GridPoint distanceOfLinked(const mavik::Universe& universe, const mavik::Universe& linked);
