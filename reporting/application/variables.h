#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace reporting {

// A value or a list of values that the application, scripts and the prompts of queries share by name.
struct Variable {
    std::string name;
    std::string text = {};      // as entered; splitValues separates the values of a list
    bool isFromScript = false;  // scripts can remove only these
    bool isHidden = false;      // a secret: scripts see only its length
};

// The variables of the program, in the order in which they were added. They are owned here, and referred to
// by weak pointers elsewhere.
class Variables {
public:
    std::size_t Count() const { return variables.size(); }
    std::shared_ptr<Variable> At(std::size_t index) const { return variables[index]; }
    std::shared_ptr<Variable> Find(std::string_view name) const;  // null: there is none
    std::shared_ptr<Variable> Add(
        const Variable& variable);  // returns an existing variable of this name unchanged
    void Remove(std::string_view name);

private:
    std::vector<std::shared_ptr<Variable>> variables;
};

}  // namespace reporting
