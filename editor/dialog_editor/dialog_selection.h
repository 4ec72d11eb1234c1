#pragma once

#include <utility>
#include <vector>

// The ids of the chosen controls. The last one shows its properties, and the others are aligned to it. If no
// control is chosen, the dialog itself is.
class DialogSelection {
public:
    int Last() const { return chosen.empty() ? 0 : chosen.back(); }
    bool Has(int control) const;
    const std::vector<int>& All() const { return chosen; }

    void Choose(int control);
    void Choose(std::vector<int> controls) { chosen = std::move(controls); }
    void Add(int control);  // a control that is chosen already becomes the last one
    void Toggle(int control);

private:
    std::vector<int> chosen;
};
