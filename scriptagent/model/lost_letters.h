#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/application/application.h"

// Scripts have no letters beyond code page 1252: a city that they read as "?ód?" comes back so, in their
// conditions and in the names of their files. What they have read tells what is meant, and else the values of
// the open documents.

// It could be several texts, or none that is known.
class AmbiguousValue : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

void noteRead(std::string_view text);  // by a script

std::string valueMeant(const reporting::Application& application, const std::string& text);
// Of a condition for a single value: ";" and "|" stand between values, unless an open document has the whole
// text.
std::vector<std::string> valuesMeant(const reporting::Application& application, const std::string& text);
// A formula, with the values that stand in it between quotes of one kind.
std::string quotedMeant(const reporting::Application& application, const std::string& text, char quote);
// An SQL text, in which quotes within comments and names begin no value.
std::string sqlMeant(const reporting::Application& application, const std::string& sql);

// A text for people, in which a part may be one that was read. What isn't clear keeps its question marks.
std::string textMeant(const std::string& text);
// A file must not get a name that others could get too.
std::string fileNameMeant(const std::string& text);
