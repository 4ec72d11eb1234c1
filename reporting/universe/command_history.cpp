/*
 * Each command keeps a snapshot of the universe from before and after it, so undo and redo restore
 * snapshots and don't run actions again. `done` splits the list: commands in front of it are in
 * effect, and those from it on can be redone until a new command cuts them off.
 */
#include "reporting/universe/command_history.h"

#include <utility>

namespace reporting {

void CommandHistory::Run(const std::string& name, const std::function<void()>& action) {
    UniverseSnapshot before = universe.TakeSnapshot();
    // A nested call finds true here and adds no command, as the outer one's snapshots include its
    // changes. Both ways out put the old value back.
    const bool isPart = std::exchange(isRunning, true);  // of the command that runs
    try {
        action();
    } catch (...) {
        isRunning = isPart;
        universe.Restore(before);
        throw;
    }
    isRunning = isPart;

    UniverseSnapshot after = universe.TakeSnapshot();
    if (isPart || after.HasSameContent(before)) return;
    commands.resize(done);
    commands.push_back({name, std::move(before), std::move(after)});
    done++;
    Changed();
}

void CommandHistory::RunMerged(const std::string& name, const std::function<void()>& action) {
    const std::size_t before = done;
    const bool isPart = UndoName() == name && done == commands.size();
    Run(name, action);
    if (!isPart || done == before) return;
    // If `done` was 3, Run has made it 4. The third command keeps its older `before` and takes
    // over the new end state, and the fourth goes.
    commands[before - 1].after = std::move(commands.back().after);
    commands.pop_back();
    done--;
}

void CommandHistory::Undo() {
    if (done == 0) return;
    universe.Restore(commands[--done].before);
    Changed();
}

void CommandHistory::Redo() {
    if (done == commands.size()) return;
    universe.Restore(commands[done++].after);
    Changed();
}

void CommandHistory::DropLast() {
    if (done == 0) return;
    universe.Restore(commands[--done].before);
    commands.resize(done);
    Changed();
}

bool CommandHistory::HasLastAdded(ElementReference element) const {
    if (done == 0) return false;
    Universe before;
    before.Restore(commands[done - 1].before);
    return universe.Exists(element) && !before.Exists(element);
}

void CommandHistory::ModifyDefinitions(const std::function<void(UniverseDefinition&)>& change) {
    for (Command& command : commands) {
        for (UniverseSnapshot* state : {&command.before, &command.after}) {
            // The definition in a snapshot is shared and constant, so each state gets a changed
            // copy. The universe itself isn't touched here.
            UniverseDefinition changed = *state->definition;
            change(changed);
            state->definition = std::make_shared<const UniverseDefinition>(std::move(changed));
        }
    }
}

}  // namespace reporting
