#pragma once

#include <vector>

#include "core/orx.h"

class orxContext;

// Routines of hosts see a String variable that they get by reference as an engine string, which a Variant
// points to. The variable has that form only as long as this object lives.
class orxLentTexts {
public:
    explicit orxLentTexts(orxContext& callersContext) : context(callersContext) {}
    ~orxLentTexts();
    orxLentTexts(const orxLentTexts&) = delete;
    orxLentTexts& operator=(const orxLentTexts&) = delete;

    void Add(const ORX_VARIANT& argument);

private:
    orxContext& context;
    std::vector<ORX_DESCR*> variables;
};
