#pragma once

#include <functional>
#include <string>

#include "macro_host.h"

// Compiles those modules that the macro calls whose sources are newer, or that are missing. `moduleOf` tells
// where the module of a source belongs.
Outcome compileCalledModules(MacroHost& host, const std::string& macro,
                             const std::function<std::string(const std::string& source)>& moduleOf);
