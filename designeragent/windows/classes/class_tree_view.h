#pragma once

#include <QTreeView>

#include "designeragent/windows/classes/class_tree_model.h"
#include "designeragent/windows/items/item_sheets.h"

// The class tree of a universe, with the property sheet of its current item. Its items can be renamed and
// dragged. The view and the universe share their selection.
class ClassTreeView : public QTreeView {
    Q_OBJECT

public:
    explicit ClassTreeView(EditedUniverse& ofUniverse);

    ClassTree& Tree() { return tree; }
    ClassTreeModel& Model() { return treeModel; }
    ItemSheets& Sheets() { return sheets; }
    void EditName();        // of the current item
    void StoreTypedName();  // which is still open in its editor

Q_SIGNALS:
    void selectionShown();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    virtual void ShowRoot() {}  // after the universe has changed

    EditedUniverse& universe;

private:
    void TreeChanged();
    void ShowSelection();
    void ViewSelectionChanged();
    void ClassCollapsed(const QModelIndex& closed);
    bool IsHiddenAlone(reporting::ElementReference item, const reporting::Selection& selected) const;
    void SelectAfterApply(const reporting::Selection& selected, reporting::ElementReference current);
    void Select(const reporting::Selection& selected, reporting::ElementReference current);

    ClassTree tree;
    ClassTreeModel treeModel;
    ItemSheets sheets;
    bool isSelecting = false;  // while view and universe take over each other's selection
    bool isAsking = false;     // the sheet's question about its changes is open
    bool opensNext = false;    // opens the selected item after that question
    Subscription subscription;
};
