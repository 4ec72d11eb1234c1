#pragma once

#include "designeragent/classes/tree_search.h"
#include "designeragent/windows/classes/class_tree_model.h"
#include "designeragent/windows/classes/item_tree_view.h"
#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/items/item_sheets.h"

class QRadioButton;

// The content of the universe window: the class tree, and the choice between objects and conditions.
class ClassTreePane : public DesignerPane {
    Q_OBJECT

public:
    explicit ClassTreePane(UniverseWindows& ofUniverse);

    ClassTree& Tree() { return tree; }
    QTreeView& View() { return *view; }
    ItemSheets& Sheets() { return sheets; }
    void StoreTypedName();  // that is still open in the tree

    void SetActive(bool isActive) override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    QRadioButton* AddModeButton(const QString& text, const QIcon& icon, TreeMode mode);
    void TakeDrops();
    void Show(TreeMode mode);
    void AddCommands();
    void AddEditCommands();
    void AddItemCommands();
    void AddNew(DesignerCommand command, void (ClassTree::*add)(), const std::function<bool()>& isEnabled);
    std::vector<reporting::ElementId> SelectedObjects() const;
    void FormatObjects();
    void ClearFormats();
    void SelectAll();
    void SelectItemsOfTables();
    void FindNext();
    void DeleteAfterQuestion(const std::string& commandName);
    void OpenName();  // for typing

    void TreeChanged();
    void ShowSelection();
    void ShowName();  // of the current item, in the status bar
    void TakeSelection();
    void TakeClosed(const QModelIndex& closed);
    bool IsHiddenAlone(reporting::ElementReference item, const reporting::Selection& selected) const;
    void SelectWhenSettled(const reporting::Selection& selected, reporting::ElementReference current);
    void Select(const reporting::Selection& selected, reporting::ElementReference current);

    UniverseDocument& document;
    ClassTree tree;
    TreeSearch search;
    ClassTreeModel model;
    ItemTreeView* view;
    ItemSheets sheets;
    QRadioButton* objects;
    QRadioButton* conditions;
    bool isSelecting = false;  // one of view and universe follows the other
    bool isAsking = false;     // whether the sheet may go on to another item
    bool opensNext = false;    // that item, once it may
    Subscription subscription;
};
