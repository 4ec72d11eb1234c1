#pragma once

#include <functional>

#include "designeragent/windows/classes/class_tree_view.h"

// The classes of a universe in the wizard. They can be renamed, moved, opened and removed.
class DraftTree : public ClassTreeView {
    Q_OBJECT

public:
    explicit DraftTree(EditedUniverse& ofUniverse);
    ~DraftTree() override { delete Sheets().Sheet(); }

    using FindClass = std::function<reporting::ElementId()>;
    void ShowOnly(FindClass findShownClass);  // the content of this class; 0: nothing yet
    void Select(const reporting::Selection& items);
    void Remove();      // what is selected
    bool CloseSheet();  // false: changes are left to apply

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void ShowRoot() override;

private:
    FindClass findOnlyClass;  // empty: all classes are shown
};
