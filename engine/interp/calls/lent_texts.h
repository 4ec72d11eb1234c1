#pragma once

#include <vector>

#include "core/orx.h"

class orxContext;

// Turns String variables into engine strings while a routine of the host has them by reference, in a Variant.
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
