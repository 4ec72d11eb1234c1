/*
 * Holds whole dialogs with their selections for undo and redo. The caller adds the state from
 * before a change; Undo and Redo then exchange the present state for the top of a stack, or leave
 * it if that stack is empty.
 */
#pragma once

#include <vector>

#include "editor/dialog_editor/dialog_block.h"
#include "editor/dialog_editor/dialog_selection.h"

struct DialogState {
    DialogBlock block;
    DialogSelection selection;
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
