#pragma once

#include <string>
#include <vector>

#include "core/orx.h"

struct Activation;
struct ModuleVariable;
class Module;

// The variables at the present position of a thread, for debuggers: their names, types and addresses.
class VariableList {
public:
    explicit VariableList(orxThread& thread) : thread(thread) {}

    // Each adds the variables of one kind; `level` counts the running procedures from the outermost, 1.
    void AddParameters(int level);  // and before them a Function's result
    void AddLocals(int level);
    void AddModuleVariables(Module& module, uint8_t* data);
    void AddDeclaredGlobals(const Module& module);
    void AddSharedGlobals();

    std::vector<ORX_VAR_INFO> variables;

private:
    ORX_VAR_INFO Describe(const Module& module, const std::string& name, ORX_SCOPE scope) const;
    void Add(ORX_VAR_INFO info, const Module& module, const ModuleVariable& variable, uint8_t* values,
             uint8_t* descriptors);
    void AddOfProcedure(int level, const std::string& name, ORX_DATATYPE type, uint8_t* value);

    orxThread& thread;
};
