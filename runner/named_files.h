#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Other files that the text of a macro names, as they are written there.
struct NamedFiles {
    std::vector<std::string> modules;  // of procedures that are declared with BasicLib
    std::vector<std::string> includes;
};

NamedFiles namedFilesIn(std::string_view source);

// How a program finds the files of macros. Paths and texts are in code page 1252.
struct MacroFiles {
    std::function<std::string(const std::string& name)> includePath;
    std::function<std::string(const std::string& name)> sourcePath;           // of a module
    std::function<std::optional<std::string>(const std::string& path)> read;  // nothing: there is none
};

// The sources of all modules that a macro calls, and of those that they call.
std::vector<std::string> sourcesOfCalledModules(const std::string& macro, const MacroFiles& files);
