#pragma once

#include <string>
#include <vector>

#include "core/orx.h"

struct orxActivation;
struct orxModuleVariable;
class orxModule;

// The variables that a debugger sees, as a thread stands: their names, types and where their values are.
class orxVariableList {
public:
    explicit orxVariableList(orxThread& thread) : thread(thread) {}

    // Each adds the variables of one kind; `level` counts the running procedures from the outermost, 1.
    void AddParameters(int level);  // and before them a Function's result
    void AddLocals(int level);
    void AddModuleVariables(orxModule& module, uint8_t* data);
    void AddDeclaredGlobals(const orxModule& module);
    void AddSharedGlobals();

    std::vector<ORX_VAR_INFO> variables;

private:
    ORX_VAR_INFO Describe(const orxModule& module, const std::string& name, ORX_SCOPE scope) const;
    void Add(ORX_VAR_INFO info, const orxModule& module, const orxModuleVariable& variable, uint8_t* values,
             uint8_t* descriptors);
    void AddOfProcedure(int level, const std::string& name, ORX_DATATYPE type, uint8_t* value);

    orxThread& thread;
};
