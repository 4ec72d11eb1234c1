#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Everything that changes a universe for good runs here as one command with a name, and can be taken back and
// repeated.
class CommandHistory {
public:
    explicit CommandHistory(Universe& universe) : universe(universe) {}

    // Runs an action that answers whether it succeeded. One that fails, throws or changes nothing leaves no
    // command; when it fails or throws, all that it changed is put back. An action may run others, which
    // become parts of its command.
    bool Run(const std::string& name, const std::function<bool()>& action);
    // The same as a part of the last command, if that has this name.
    bool RunFurther(const std::string& name, const std::function<bool()>& action);

    // Empty: there is nothing to undo or to redo.
    const std::string& UndoName() const { return done ? commands[done - 1].name : none; }
    const std::string& RedoName() const { return done < commands.size() ? commands[done].name : none; }
    void Undo();
    void Redo();
    void TakeBack();                                    // undoes the last command as if it had never run
    bool HasLastAdded(ElementReference element) const;  // whether it came with the last command
    // In all states that undo and redo lead to: for what must not come back.
    void ModifyDefinitions(const std::function<void(UniverseDefinition&)>& change);

    std::function<void()> onChange;  // after a command, an undo and a redo

private:
    struct Command {
        std::string name;
        UniverseSnapshot before, after;
    };

    void Changed() const {
        if (onChange) onChange();
    }

    Universe& universe;
    std::vector<Command> commands;
    std::size_t done = 0;  // commands behind it have been undone
    bool isRunning = false;
    const std::string none;
};

}  // namespace reporting
