#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "designeragent/commands/command.h"

struct CommandState {
    bool isEnabled = true;
    bool isChecked = false;
    bool isShown = true;     // in the menus
    std::string menuText{};  // in place of the usual one

    bool operator==(const CommandState&) const = default;
};

// The commands that a pane, a universe or the program carries out. A command goes to the focused pane, then
// to its universe, then to the program: the first that knows it also decides whether it is enabled. A command
// that can't be carried out throws a runtime_error, whose text the user reads.
class CommandTarget {
public:
    using Run = std::function<void()>;
    using State = std::function<CommandState()>;

    void Add(DesignerCommand command, Run run, State state = {}) {
        entries[command] = {std::move(run), std::move(state)};
    }
    // Adds a command without a check mark.
    void AddWhen(DesignerCommand command, std::function<bool()> isEnabled, Run run) {
        Add(command, std::move(run),
            [isEnabled = std::move(isEnabled)] { return CommandState{.isEnabled = isEnabled()}; });
    }

    bool Knows(DesignerCommand command) const { return entries.contains(command); }
    CommandState StateOf(DesignerCommand command) const {
        auto found = entries.find(command);
        if (found == entries.end()) return {.isEnabled = false};
        return found->second.state ? found->second.state() : CommandState();
    }
    void Execute(DesignerCommand command) {
        auto found = entries.find(command);
        if (found == entries.end()) return;
        Run run = found->second.run;  // it may destroy this object
        run();
    }

private:
    struct Entry {
        Run run;
        State state;
    };
    std::map<DesignerCommand, Entry> entries;
};
