#pragma once

#include <initializer_list>
#include <string_view>

// Of a line as it was written: its words, without regard to upper and lower case.

std::string_view trimmed(std::string_view text);
// Takes the first word out of the text: empty where something else stands.
std::string_view takeWord(std::string_view& text);
std::string_view lastWord(std::string_view text);
bool hasWord(std::string_view text, std::string_view word);
bool isOneOf(std::string_view word, std::initializer_list<std::string_view> words);
// The line gives the variable a value: by '=', or by a statement that reads or counts.
bool setsVariable(std::string_view line, std::string_view variable);
// A value that a call without parentheses has behind its name: "-5", but neither "- 5" nor "(5)".
bool beginsArgument(std::string_view behindName);
