#pragma once

#include <string>

// Scripts are macros that use the objects of documents. Their files have the extension ".spt".
bool isScript(const std::string& path);
bool isPlainMacro(const std::string& path);     // with the extension ".orx"
bool namesDocuments(const std::string& macro);  // whether its text names an object that only scripts have
