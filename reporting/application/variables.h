#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace reporting {

// A value, or several, that the application, scripts and the prompts of queries share under a name.
struct Variable {
    std::string name;
    std::string text = {};      // as it was given; a list takes the values that splitValues finds in it
    bool isFromScript = false;  // so scripts may take it away again
    bool isHidden = false;      // a secret: scripts see only its length
};

// The variables of the process, in the order in which they were added. A variable lives until it is removed;
// all others hold it weakly.
class Variables {
public:
    std::size_t Count() const { return variables.size(); }
    std::shared_ptr<Variable> At(std::size_t place) const { return variables[place]; }
    std::shared_ptr<Variable> Find(std::string_view name) const;  // null: there is none
    std::shared_ptr<Variable> Add(
        const Variable& variable);  // or the one that has its name already, unchanged
    void Remove(std::string_view name);

private:
    std::vector<std::shared_ptr<Variable>> variables;
};

}  // namespace reporting
