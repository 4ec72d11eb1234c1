#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runner/engine_host.h"

// Read and write a macro's file through the engine's file hooks.

std::optional<std::string> readMacroFile(const EngineHost& host, const std::string& path);

// Returns an error message, and leaves the old file then. Empty: it is written.
std::string writeMacroFile(const EngineHost& host, const std::string& path, std::string_view contents);
