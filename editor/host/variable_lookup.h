#pragma once

#include <optional>
#include <string>
#include <vector>

#include "orx.h"

class CEngineHost;

// The variable that a name means in a line of a macro, in the innermost call of the procedure around the
// line. Nothing while that procedure isn't running.
std::optional<ORX_VAR_INFO> FindVariable(const CEngineHost& host, const std::string& path, int line,
                                         const std::string& name);

// What a popup tells of a variable.
struct VariableDescription {
    std::vector<std::string> lines;
    bool hasValue;  // an array, a record or an object has none
    bool canChange;
};
VariableDescription DescribeVariable(const CEngineHost& host, const ORX_VAR_INFO& variable,
                                     const std::string& name);
