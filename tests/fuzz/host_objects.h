#pragma once

#include "core/orx.h"

// Gives macros the object Root, of a class with methods for values of every type, the object Book, which
// finds its members itself, and automation objects of the class Leaf. When they are called for something
// else, they end the process.
void shareHostObjects(orxInstance* instance);
