/*
 * Runs commands on the universe as a whole or not at all, and keeps a snapshot from before and
 * after each for undo and redo. The first `done` commands are in effect; those behind them have
 * been undone and wait for Redo. Changed() follows whenever the list or that border moves.
 */
#include "outside/mavik/universe/command_history.h"

#include <utility>

namespace mavik {

bool CommandHistory::Run(const std::string& name, const std::function<bool()>& action) {
    // Only the outermost command takes snapshots, so its parts are undone together. A part that
    // fails isn't rolled back here: the outer action must pass the failure on.
    if (isRunning) return action();  // a part of the command that runs
    UniverseSnapshot before = universe.TakeSnapshot();
    bool hasSucceeded = false;
    isRunning = true;
    try {
        hasSucceeded = action();
    } catch (...) {
        // Without this reset, later commands would count as parts of this one and never be
        // recorded.
        isRunning = false;
        universe.Restore(before);
        throw;
    }
    isRunning = false;
    if (!hasSucceeded) {
        universe.Restore(before);
        return false;
    }

    UniverseSnapshot after = universe.TakeSnapshot();
    // The selection isn't compared, so a command that only selects succeeds without an undo step
    // and leaves the undone commands available.
    if (!after.HasSameContent(before)) {
        // A new command discards the undone ones: with five commands and two undone, three stay
        // and the new one becomes the fourth.
        commands.resize(done);
        commands.push_back({name, std::move(before), std::move(after)});
        done++;
        Changed();
    }
    return true;
}

void CommandHistory::Undo() {
    if (done == 0) return;
    // `done` drops first, since the last command in effect stands at done - 1.
    universe.Restore(commands[--done].before);
    Changed();
}

void CommandHistory::Redo() {
    if (done == commands.size()) return;
    universe.Restore(commands[done++].after);
    Changed();
}

void CommandHistory::Clear() {
    // Forgets the steps only; the universe keeps its present content.
    commands.clear();
    done = 0;
    Changed();
}

}  // namespace mavik
