/*
 * Keeps variables in a plain list that is searched from the start, with letter case mattering. Add
 * looks for the name first, which keeps names unique as long as nobody renames a variable.
 */
#include "reporting/application/variables.h"

namespace reporting {

std::shared_ptr<Variable> Variables::Find(std::string_view name) const {
    for (const std::shared_ptr<Variable>& variable : variables) {
        if (variable->name == name) return variable;
    }
    return nullptr;
}

std::shared_ptr<Variable> Variables::Add(const Variable& variable) {
    if (std::shared_ptr<Variable> existing = Find(variable.name)) return existing;
    // The caller's variable is copied, so later changes have to go through the returned pointer.
    return variables.emplace_back(std::make_shared<Variable>(variable));
}

void Variables::Remove(std::string_view name) {
    std::erase_if(variables,
                  [&](const std::shared_ptr<Variable>& variable) { return variable->name == name; });
}

}  // namespace reporting
