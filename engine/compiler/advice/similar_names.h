#pragma once

#include <string>
#include <string_view>

class HostClass;
struct NameScopes;

// What was probably meant; empty when nothing is similar enough.
std::string similarName(const NameScopes& names, std::string_view name);
std::string similarVariable(const NameScopes& names, std::string_view name);  // of the module
std::string similarType(const NameScopes& names, std::string_view name);
std::string similarMember(const HostClass& type, std::string_view name);
