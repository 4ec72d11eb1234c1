#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runner/engine_host.h"

// Whole files of macros, through the engine's file hooks.

std::optional<std::string> readMacroFile(const EngineHost& host, const std::string& path);

enum class WriteResult { done, notCreated, notWritten };
WriteResult writeMacroFile(const EngineHost& host, const std::string& path, std::string_view contents);
