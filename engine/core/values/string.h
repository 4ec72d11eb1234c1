#pragma once

#include <string_view>

#include "core/orx.h"

// Engine strings (ORX_BSTR): counted texts on a heap that all instances and hosts share, so either side can
// free them. Null is the empty text, and the result of a failed allocation.

inline constexpr std::size_t longestString = 65000;

std::string_view textOf(const char* string);

// Null when the text is too long for a string.
ORX_BSTR makeString(std::string_view text);
// These raise an error instead, so that no macro goes on without the text.
ORX_BSTR requiredString(std::string_view text);
ORX_BSTR dupString(const char* string);
ORX_BSTR concatStrings(const char* left, const char* right);
// Puts the text behind that of the string, which may move. False, and nothing changed, when it can't be had.
bool appendString(ORX_BSTR& string, std::string_view text);

// -1, 0 or 1, by Option Compare Text and Option Compare Binary.
int compareStringsText(std::string_view left, std::string_view right);
int compareStringsBinary(std::string_view left, std::string_view right);
