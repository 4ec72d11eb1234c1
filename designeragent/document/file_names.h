#pragma once

#include <string>

// A file name of at most eight characters that still tells what the universe is about: "Sales & Costs (1999)"
// becomes "Sale1999". Empty for a universe without a name.
std::string proposedFileName(const std::string& universeName);

std::string nextUnnamedFile();  // "Unnamed1", then "Unnamed2" ...
