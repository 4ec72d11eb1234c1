#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "reporting/application/application.h"

// Scripts have no letters beyond code page 1252: a city that they read as "?ód?" comes back so in their
// conditions. Then the value of an open document is meant that reads like this.

// Several values do; the text tells which.
class AmbiguousValue : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

std::string valueMeant(const reporting::Application& application, const std::string& text);
// Of a condition for a single value: ";" and "|" stand between values, unless an open document has the whole
// text.
std::vector<std::string> valuesMeant(const reporting::Application& application, const std::string& text);
std::string formulaMeant(const reporting::Application& application,
                         const std::string& formula);  // with its texts
