#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "core/orx_automation.h"

class orxContext;

// The numbers by which an automation object knows its members. Each object keeps those that it was asked for.
class orxMemberIds {
public:
    // The id of the member, then those of its named arguments. A null name is the default member. Empty when
    // the object doesn't know one of the names.
    static std::vector<int32_t> Find(orxContext& context, OrxAutomationObject& object, const char* member,
                                     std::span<const char* const> argumentNames);

private:
    static const int32_t* Lookup(const OrxAutomationObject& object, std::string_view member);
    static void Keep(OrxAutomationObject& object, std::string_view member, int32_t id);
};
