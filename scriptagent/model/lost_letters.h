#pragma once

#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/application/application.h"

// Scripts have no letters beyond code page 1252: a city that they read as "?ód?" comes back so, in their
// conditions and in the names of their files. What they have read tells what is meant, and else the values of
// the open documents.

// It could be several texts, or none that is known, or has no text at all.
class UnclearValue : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

void noteRead(std::string_view text);  // by a script

std::string valueMeant(const reporting::Application& application, const std::string& text);
// All that a column of texts may mean by it.
std::set<std::string, std::less<>> valuesReadAs(const std::string& text,
                                                const reporting::ResultColumn& column);
// A formula, with the values that stand in it between quotes of one kind.
std::string quotedMeant(const reporting::Application& application, const std::string& text, char quote);
// An SQL text, in which quotes within comments and names begin no value.
std::string sqlMeant(const reporting::Application& application, const std::string& sql);

// The name of one of these elements. A script can only write what it reads of it, and means it when no other
// name looks so. Else the name as it is written.
std::string nameMeant(const std::string& written, const std::vector<std::string>& existing);
template <class Elements, class NameOf>
std::string nameMeant(const std::string& written, const Elements& elements, NameOf nameOf) {
    if (written.find('?') == written.npos) return written;
    std::vector<std::string> existing;
    for (const auto& element : elements) existing.push_back(std::invoke(nameOf, element));
    return nameMeant(written, existing);
}

// A text for people, in which a part may be one that was read. What isn't clear keeps its question marks.
std::string textMeant(const std::string& text);
// A file must not get a name that others could get too.
std::string fileNameMeant(const std::string& text);
