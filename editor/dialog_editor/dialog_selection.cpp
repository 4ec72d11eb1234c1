/*
 * Keeps the order of choosing: Add moves an id to the end instead of doubling it and ignores 0, so
 * Choose(0) empties the selection.
 */
#include "editor/dialog_editor/dialog_selection.h"

#include <algorithm>

bool DialogSelection::Has(int control) const {
    return std::ranges::find(chosen, control) != chosen.end();
}

void DialogSelection::Choose(int control) {
    chosen.clear();
    Add(control);
}

void DialogSelection::Add(int control) {
    std::erase(chosen, control);
    if (control) chosen.push_back(control);
}

void DialogSelection::Toggle(int control) {
    if (!std::erase(chosen, control)) Add(control);
}
