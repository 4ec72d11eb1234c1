#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "orx.h"

class EngineHost;

struct VariableLine {
    std::string text;         // with "+" or "-" before what can be opened or closed
    bool expandable = false;  // shown with a mark of its own
};

// The variables of the call that the debugger shows, as lines of text. It remembers what the user opened, for
// each module and procedure.
class VariablesModel {
public:
    explicit VariablesModel(EngineHost& engineHost);  // and becomes the host's variables window
    ~VariablesModel();
    VariablesModel(const VariablesModel&) = delete;
    VariablesModel& operator=(const VariablesModel&) = delete;

    struct Owner {  // of variables: a procedure, a module without one, or neither
        ORX_MODULE module = 0;
        int procedure = -1;
        auto operator<=>(const Owner&) const = default;
    };

    // Thread null: the shown one. Frame below 1: the innermost.
    void Refresh(orxThread* thread = nullptr, int frame = 0);
    void Clear();  // the macro goes on, and they may have other values meanwhile
    bool AreOf(const ORX_CALLFRAME_INFO& call) const;
    void ToggleAtLine(std::size_t line);
    // With the full name, such as "order.lines(2).price". The addresses in it hold until the macro goes on.
    std::optional<ORX_VAR_INFO> FindVariableAtLine(std::size_t line, std::string& qualifiedName);
    void ForgetModule(ORX_MODULE module);

    const std::vector<VariableLine>& Lines() const { return lines; }
    const Owner& ShownProcedure() const { return shownProcedure; }
    std::function<void()> changed;  // after a refresh

private:
    friend class VariableLineWriter;

    enum Section { globals, moduleVariables, locals };
    struct Item {  // what stands on a line
        Section section;
        Owner owner;
        std::string path;  // of a section's header: empty
        ORX_DATATYPE type = ORX_DATATYPE_NONE;
        void* value = nullptr;  // null: no variable of its own
        uint16_t scope = 0;
    };

    EngineHost& host;
    std::vector<VariableLine> lines;
    std::vector<Item> items;  // one for each line
    std::array<bool, 3> openSections = {false, false, true};
    std::map<Owner, std::set<std::string>> openItems;
    Owner shownProcedure;
};
