#pragma once

#include <QString>
#include <string>
#include <string_view>

// Macros are texts of code page 1252, windows show Unicode.
QString fromMacroText(std::string_view text);
std::string toMacroText(const QString& text);

// Each of them once.
QString charactersOutsideMacros(const QString& text);
