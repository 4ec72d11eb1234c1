/*
 * Declares the pane that joins the class tree view with the two mode buttons and the commands for
 * the tree. The tree and the sheets come from the view, and the pane works on them through
 * references, so that both see the same selection and the same pending changes.
 */
#pragma once

#include "designeragent/classes/tree_search.h"
#include "designeragent/windows/classes/class_tree_view.h"
#include "designeragent/windows/designer_pane.h"

class QRadioButton;

// The content of the universe window: the class tree, and the choice between objects and conditions.
class ClassTreePane : public DesignerPane {
    Q_OBJECT

public:
    explicit ClassTreePane(UniverseWindows& ofUniverse);

    ClassTree& Tree() { return tree; }
    ClassTreeView& View() { return *view; }
    ItemSheets& Sheets() { return sheets; }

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
    void AddNew(DesignerCommand command, const std::function<bool()>& isEnabled,
                const std::function<void()>& add);
    std::vector<reporting::ElementId> SelectedObjects() const;
    void FormatObjects();
    void ClearFormats();
    void SelectAll();
    void SelectItemsOfTables();
    void FindNext();
    void DeleteAfterQuestion(const std::string& commandName);
    void ShowMode();
    void ShowName();  // of the current item, in the status bar

    UniverseDocument& document;
    // The order of these members matters, as they are initialised in it: tree and sheets are taken
    // from view, and search is built on tree.
    ClassTreeView* view;
    ClassTree& tree;
    ItemSheets& sheets;
    TreeSearch search;
    QRadioButton* objects;
    QRadioButton* conditions;
};
