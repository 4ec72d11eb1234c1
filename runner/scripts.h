#pragma once

#include <string>

// Scripts are macros that work with documents. Their files end with ".spt".
bool isScript(const std::string& path);
bool isPlainMacro(const std::string& path);     // by its ending ".orx"
bool namesDocuments(const std::string& macro);  // so that it has to become a script
