#pragma once

#include <string>
#include <string_view>

class HostClass;
struct NameScopes;

// How many letters differ, are missing, were added or changed places with their neighbour.
size_t differingLetters(std::string_view left, std::string_view right);

// What was probably meant; empty when nothing is similar enough.
std::string similarName(const NameScopes& names, std::string_view name);
std::string similarVariable(const NameScopes& names, std::string_view name);  // of the module
std::string similarType(const NameScopes& names, std::string_view name);
std::string similarMember(const HostClass& type, std::string_view name);
