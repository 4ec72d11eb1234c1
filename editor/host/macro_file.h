#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "editor/host/engine_host.h"

// Whole files of macros, through the engine's file hooks.

std::optional<std::string> ReadMacroFile(const CEngineHost& host, const std::string& path);

enum class WriteResult { done, notCreated, notWritten };
WriteResult WriteMacroFile(const CEngineHost& host, const std::string& path, std::string_view contents);
