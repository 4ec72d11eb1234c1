#pragma once

#include <string>
#include <string_view>

class NameScopes;

// How many letters differ, are missing, were added or changed places with their neighbour.
size_t differingLetters(std::string_view left, std::string_view right);

// The known name, or type, that was probably meant; empty when none is similar enough.
std::string similarName(const NameScopes& names, std::string_view name, bool isType);
