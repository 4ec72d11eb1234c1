#pragma once

#include <string>
#include <vector>

#include "reporting/documents/document.h"

// The scripts in a document. False: there is no document, or no such script.
namespace scriptStorage {

bool store(reporting::Document* document, const std::string& name, const std::string& text);
bool load(reporting::Document* document, const std::string& name, std::string& text);
bool clear(reporting::Document* document);
bool list(reporting::Document* document, std::vector<std::string>& names);  // appends them

}  // namespace scriptStorage
