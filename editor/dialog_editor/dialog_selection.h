#pragma once

#include <vector>

// Which controls of a dialog are chosen, by their ids. The last one shows its properties, and others are
// aligned to it. Nothing chosen is the dialog itself.
class DialogSelection {
public:
    int Last() const { return chosen.empty() ? 0 : chosen.back(); }
    bool Has(int control) const;
    const std::vector<int>& All() const { return chosen; }

    // Of a control that was just added, and has no text of its own yet.
    bool IsNew() const { return isNew; }
    void ChooseNew(int control);
    void ForgetNew() { isNew = false; }

    void Choose(int control);
    void Choose(std::vector<int> controls);
    void Add(int control);  // again: it becomes the last one
    void Toggle(int control);

private:
    std::vector<int> chosen;
    bool isNew = false;
};
