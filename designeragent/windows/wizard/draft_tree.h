#pragma once

#include <functional>

#include "designeragent/windows/classes/class_tree_model.h"
#include "designeragent/windows/classes/item_tree_view.h"
#include "designeragent/windows/items/item_sheets.h"

// The classes of a universe in the wizard. They can be renamed, moved, opened and removed.
class DraftTree : public ItemTreeView {
    Q_OBJECT

public:
    explicit DraftTree(EditedUniverse& ofUniverse);
    ~DraftTree() override { delete sheets.Sheet(); }

    using FindClass = std::function<reporting::ElementId()>;
    void ShowOnly(FindClass findShownClass);  // the content of this class; 0: nothing yet
    ClassTree& Tree() { return tree; }
    void Select(const reporting::Selection& items);
    void Open();        // the sheet of the current item
    void Remove();      // what is selected
    bool CloseSheet();  // false: changes are left to apply

Q_SIGNALS:
    void selectionMoved();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Refresh();
    void ShowRoot();
    void ViewSelectionChanged();

    EditedUniverse& universe;
    ClassTree tree;
    ClassTreeModel model;
    ItemSheets sheets;
    FindClass findOnlyClass;  // empty: all classes are shown
    bool isRefreshing = false;
    Subscription subscription;
};
