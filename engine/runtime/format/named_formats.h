#pragma once

#include <string>
#include <string_view>

#include "core/values/international.h"

enum class NamedFormat { None, Pattern, General, YesNo, TrueFalse, OnOff };

// Finds a format by a name such as "Currency" or "short date". For NamedFormat::Pattern, `pattern` gets the
// format that it stands for.
NamedFormat findNamedFormat(std::string_view name, const International& settings, std::string& pattern);
