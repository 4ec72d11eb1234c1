#pragma once

#include <string>

namespace platform {

std::string userName();  // by which the system knows who runs this process; empty: it doesn't say

}  // namespace platform
