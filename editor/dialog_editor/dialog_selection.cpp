#include "editor/dialog_editor/dialog_selection.h"

#include <algorithm>

bool DialogSelection::Has(int control) const {
    return std::ranges::find(chosen, control) != chosen.end();
}

void DialogSelection::ChooseNew(int control) {
    chosen = {control};
    isNew = true;
}

void DialogSelection::Choose(int control) {
    Choose(control ? std::vector{control} : std::vector<int>());
}

void DialogSelection::Choose(std::vector<int> controls) {
    isNew = isNew && controls == chosen;
    chosen = std::move(controls);
}

void DialogSelection::Add(int control) {
    isNew = isNew && control == Last();
    std::erase(chosen, control);
    if (control) chosen.push_back(control);
}

void DialogSelection::Toggle(int control) {
    isNew = false;
    if (!std::erase(chosen, control)) Add(control);
}
