#pragma once

#include <string>
#include <vector>

#include "reporting/documents/document.h"

// The scripts that a document keeps. False: there is no document, or no such script.
namespace scriptStorage {

bool store(mavik::Document* document, const std::string& name, const std::string& text);
bool load(mavik::Document* document, const std::string& name, std::string& text);
bool clear(mavik::Document* document);
bool list(mavik::Document* document, std::vector<std::string>& names);  // behind those that it holds

}  // namespace scriptStorage
