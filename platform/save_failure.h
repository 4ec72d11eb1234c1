#pragma once

#include <string>
#include <system_error>

namespace platform {

// Why a file couldn't be saved, and what its user can do. It ends without a full stop.
std::string whyNotSaved(const std::error_code& failure);

}  // namespace platform
