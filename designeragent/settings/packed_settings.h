#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "reporting/application/settings.h"

// The options in a settings file of an older version, by their present names. Most of them shared a few
// numbers.
std::map<std::string, std::int64_t> packedSettings(const reporting::Settings& store);
