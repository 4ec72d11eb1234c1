#pragma once

#include <string>
#include <string_view>

#include "core/values/international.h"

enum class orxNamedFormat { None, Pattern, General, YesNo, TrueFalse, OnOff };

// What a name such as "Currency" or "short date" means. For Pattern the format to use in its place is stored.
orxNamedFormat orxFindNamedFormat(std::string_view name, const orxInternational& settings,
                                  std::string& pattern);
