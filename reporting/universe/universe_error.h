#pragma once

#include <stdexcept>

namespace reporting {

// A change that a universe refuses. The text tells a user why; nothing has changed.
struct UniverseError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace reporting
