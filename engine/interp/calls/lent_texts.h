#pragma once

#include <vector>

#include "core/orx.h"

class orxContext;

// Routines of hosts see a String variable that they get by reference as an engine string, which a Variant
// points to. The variable has that form only as long as this object lives.
class LentTexts {
public:
    explicit LentTexts(orxContext& callersContext) : context(callersContext) {}
    ~LentTexts();
    LentTexts(const LentTexts&) = delete;
    LentTexts& operator=(const LentTexts&) = delete;

    void Add(const ORX_VARIANT& argument);

private:
    orxContext& context;
    std::vector<ORX_DESCR*> variables;
};
