#pragma once

#include <memory>
#include <vector>

#include "editor/dialog_editor/dialog_block.h"
#include "editor/dialog_editor/dialog_selection.h"

struct DialogState {
    DialogBlock block;
    DialogSelection selection;
    // Before the dialog got another size, as long as nothing else has changed since: what a smaller one has
    // pushed in comes back out with a larger one.
    std::shared_ptr<const DialogBlock> unsized = {};
};

// The states before and behind the present one.
class DialogHistory {
public:
    bool CanUndo() const { return !done.empty(); }
    bool CanRedo() const { return !undone.empty(); }

    void Add(DialogState before);
    void Undo(DialogState& present) { Step(present, done, undone); }
    void Redo(DialogState& present) { Step(present, undone, done); }

private:
    static void Step(DialogState& present, std::vector<DialogState>& from, std::vector<DialogState>& to);

    std::vector<DialogState> done, undone;
};
