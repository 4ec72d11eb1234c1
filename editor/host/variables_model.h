#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "orx.h"

class CEngineHost;

struct VariableLine {
    std::string text;         // with "+" or "-" before what can be opened or closed
    bool expandable = false;  // shown with a mark of its own
};

// The variables of the call that the debugger shows, as lines of text. It remembers what the user opened, for
// each module and procedure.
class VariablesModel {
public:
    explicit VariablesModel(CEngineHost& engineHost);  // and becomes the host's variables window
    ~VariablesModel();

    // Thread null: the shown one. Frame below 1: the innermost.
    void Refresh(orxThread* thread = nullptr, int frame = 0);
    void ToggleAtLine(std::size_t line);
    // With the full name, such as "order.lines(2).price".
    std::optional<ORX_VAR_INFO> FindVariableAtLine(std::size_t line, std::string& qualifiedName);
    void ForgetModule(ORX_MODULE module);

    const std::vector<VariableLine>& Lines() const { return lines; }
    // After a refresh. The place in the text may stay where it was when the same call is still shown.
    std::function<void(bool sameCall)> changed;

private:
    CEngineHost& host;
    std::vector<VariableLine> lines;
};
