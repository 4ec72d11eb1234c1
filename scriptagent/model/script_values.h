#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "orx.h"
#include "outside/mavik/data/value.h"

// Values of the application as scripts have them.
ORX_VARIANT emptyVariant();
ORX_VARIANT nullVariant();
ORX_VARIANT scriptValue(const mavik::Value& value);  // a missing one is Null

// Reads a date as CDate does. Nothing: it is another text.
std::optional<mavik::DateTime> readScriptDate(std::string_view text);

// Scripts write several values in one text, with ";", "|" or tabs between them.
std::vector<std::string> splitValues(std::string_view text);
std::string joinValues(const std::vector<std::string>& values);  // with ";"
