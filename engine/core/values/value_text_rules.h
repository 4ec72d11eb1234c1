#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/values/international.h"

class orxInstance;

// What the text of a value depends on besides the value.
struct ValueTextRules {
    // The rules of the instance, which must outlive them.
    static ValueTextRules Of(orxInstance& instance);

    const International& international;
    bool shortYearsAre19xx = false;
    std::function<std::string(int32_t number)> message;  // the names of days and months
};
