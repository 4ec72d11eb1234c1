#pragma once

#include <vector>

#include "core/orx_automation.h"

class orxContext;

// Converts values between macros and automation objects. These know no classes of the engine, and take every
// object for an automation object.

// Whether a value can be passed to an automation object. Stores IllegalFunctionCall for an object of a host's
// class.
bool checkAutomationValue(orxContext& context, const ORX_VARIANT& value);

// Converts a result, or the new value of a variable that was passed by reference.
void oleVariantToEngine(orxContext& context, ORX_VARIANT& value, const ORX_VARIANT& before = {});

// Variants of a macro that are passed by reference, as long as this object exists.
class LentVariants {
public:
    explicit LentVariants(orxContext& callersContext) : context(callersContext) {}
    ~LentVariants();
    LentVariants(const LentVariants&) = delete;
    LentVariants& operator=(const LentVariants&) = delete;

    // False: the value can't be passed.
    bool Add(ORX_VARIANT& argument);

private:
    struct Variable {
        ORX_VARIANT* variant;
        ORX_VARIANT before;
    };

    orxContext& context;
    std::vector<Variable> variables;
};
