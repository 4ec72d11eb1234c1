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
    void StoreTypedName();  // which is still open in its editor

    void SetActive(bool isActive) override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    QRadioButton* AddModeButton(const QString& text, const QIcon& icon, TreeMode mode);
    void ConnectDrops();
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
    void EditName();

    void TreeChanged();
    void ShowSelection();
    void ShowName();  // of the current item, in the status bar
    void ViewSelectionChanged();
    void ClassCollapsed(const QModelIndex& closed);
    bool IsHiddenAlone(reporting::ElementReference item, const reporting::Selection& selected) const;
    void SelectAfterApply(const reporting::Selection& selected, reporting::ElementReference current);
    void Select(const reporting::Selection& selected, reporting::ElementReference current);

    UniverseDocument& document;
    ClassTree tree;
    TreeSearch search;
    ClassTreeModel model;
    ItemTreeView* view;
    ItemSheets sheets;
    QRadioButton* objects;
    QRadioButton* conditions;
    bool isSelecting = false;  // while view and universe take over each other's selection
    bool isAsking = false;     // the sheet's question about its changes is open
    bool opensNext = false;    // opens the selected item after that question
    Subscription subscription;
};
