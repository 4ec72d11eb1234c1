#pragma once

#include <functional>

namespace platform {

// Whether C code that somebody else wrote came to its end. One that reads memory that isn't there, divides by
// zero or gives up doesn't end the program. No destructor runs then: the work must own nothing.
bool survives(const std::function<void()>& work);

}  // namespace platform
