/*
 * Keeps undo and redo as two stacks of whole states; adding a state empties the redo stack.
 */
#include "editor/dialog_editor/dialog_history.h"

#include <utility>

void DialogHistory::Add(DialogState before) {
    done.push_back(std::move(before));
    undone.clear();
}

void DialogHistory::Step(DialogState& present, std::vector<DialogState>& from, std::vector<DialogState>& to) {
    if (from.empty()) return;
    to.push_back(std::exchange(present, std::move(from.back())));
    from.pop_back();
}
