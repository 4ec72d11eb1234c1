#pragma once

#include <optional>
#include <string>
#include <vector>

#include "orx.h"

class EngineHost;

// The variable that a name means in a line of a macro, or a record's field, such as "order.price", in the
// innermost call of the procedure around the line. Nothing while that procedure isn't running.
std::optional<ORX_VAR_INFO> findVariable(const EngineHost& host, const std::string& path, int line,
                                         const std::string& name);

// What a popup tells of a variable.
struct VariableDescription {
    std::vector<std::string> lines;
    bool hasValue;  // an array, a record or an object has none
    bool canChange;
};
VariableDescription describeVariable(const EngineHost& host, const ORX_VAR_INFO& variable,
                                     const std::string& name);
