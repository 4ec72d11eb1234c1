#pragma once

#include <string>
#include <string_view>

#include "core/values/international.h"

enum class NamedFormat { None, Pattern, General, YesNo, TrueFalse, OnOff };

// What a name such as "Currency" or "short date" means. For Pattern the format to use in its place is stored.
NamedFormat findNamedFormat(std::string_view name, const International& settings, std::string& pattern);
