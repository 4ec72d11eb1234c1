#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// The undo history of a universe. Every lasting change runs here as a command with a name.
class CommandHistory {
public:
    explicit CommandHistory(Universe& universe) : universe(universe) {}

    // Runs an action as one command. If it throws, its changes are taken back. An action that changes nothing
    // adds no command. Actions may be nested, and are one command then.
    void Run(const std::string& name, const std::function<void()>& action);
    // The same, but extends the last command if that has the same name.
    void RunMerged(const std::string& name, const std::function<void()>& action);

    // Empty: there is nothing to undo or to redo.
    const std::string& UndoName() const { return done ? commands[done - 1].name : none; }
    const std::string& RedoName() const { return done < commands.size() ? commands[done].name : none; }
    void Undo();
    void Redo();
    void DropLast();                                    // undoes the last command, which can't be redone
    bool HasLastAdded(ElementReference element) const;  // whether the last command has added it
    // Changes the definition in all states of the history, so that undo and redo don't bring old values back.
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
