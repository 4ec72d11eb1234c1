#pragma once

#include <memory>
#include <vector>

#include "editor/dialog_editor/dialog_block.h"
#include "editor/dialog_editor/dialog_selection.h"

// What a user goes on changing until it fits. Each step begins with the dialog as it was before the first
// one: what a smaller dialog has pushed in comes back out with a larger one, and the items of a list with its
// kind.
struct DialogTrial {
    enum Matter { nothing, size, kind, array };

    Matter matter = nothing;
    int control = 0;
    std::shared_ptr<const DialogBlock> before = {};
};

struct DialogState {
    DialogBlock block;
    DialogSelection selection;
    DialogTrial trial = {};  // as long as nothing else has changed since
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
