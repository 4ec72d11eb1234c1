#pragma once

#include <vector>

#include "core/orx_automation.h"

class orxContext;

// Values that macros exchange with automation objects. Such an object takes every object for one of its kind
// and knows nothing of the engine's classes.

// Whether a value may go to an automation object. Stores IllegalFunctionCall for one of a host's own classes.
bool checkAutomationValue(orxContext& context, const ORX_VARIANT& value);

// Makes a macro's value of what an automation object gave or left in a variable that had another value
// before.
void oleVariantToEngine(orxContext& context, ORX_VARIANT& value, const ORX_VARIANT& before = {});

// The Variants of a macro that an automation object may change as long as this object lives.
class LentVariants {
public:
    explicit LentVariants(orxContext& callersContext) : context(callersContext) {}
    ~LentVariants();
    LentVariants(const LentVariants&) = delete;
    LentVariants& operator=(const LentVariants&) = delete;

    // False: the value must not go to the object.
    bool Add(ORX_VARIANT& argument);

private:
    struct Variable {
        ORX_VARIANT* variant;
        ORX_VARIANT before;
    };

    orxContext& context;
    std::vector<Variable> variables;
};
