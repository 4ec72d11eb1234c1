#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runner/engine_host.h"

// Whole files of macros, through the engine's file hooks.

std::optional<std::string> readMacroFile(const EngineHost& host, const std::string& path);

// Returns what the user has to know when it isn't written; the old file stays then. Empty: it is.
std::string writeMacroFile(const EngineHost& host, const std::string& path, std::string_view contents);
