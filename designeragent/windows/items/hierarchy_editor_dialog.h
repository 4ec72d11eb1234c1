/*
 * Declares a dialog that works on its own HierarchyEdit until accept stores it. `listed` filters
 * `model` by what `edit` holds, while the hierarchy tree is filled from `edit` directly.
 */
#pragma once

#include <memory>

#include "designeragent/items/hierarchy_edit.h"
#include "designeragent/windows/classes/item_tree_model.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/items/ui_hierarchy_editor_dialog.h"

class UniverseWindows;

// Lets a user group the objects of a universe into hierarchies.
class HierarchyEditorDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit HierarchyEditorDialog(UniverseWindows& ofUniverse);
    // Defined in the source file, where ListedItems is complete, as the unique_ptr needs to delete
    // it.
    ~HierarchyEditorDialog() override;

    void accept() override;
    void done(int result) override;

protected:
    // Removes hierarchy items that are dropped on the classes.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    class ListedItems;

    void ConnectButtons();
    void Show(const HierarchyEdit::Items& selected);
    void ShowButtons();
    std::vector<reporting::ElementReference> SelectedItems() const;
    void AddBehind(HierarchyEdit::Item item);
    void RemoveSelected();
    void MoveSelected(std::optional<HierarchyEdit::Item> behind);
    void Rename(int hierarchy, const QString& name);

    UniverseWindows& universe;
    // The order of these members counts: `model` is built from `items`, and `listed` refers to
    // `model` and `edit`, so it must be destroyed before them.
    HierarchyEdit edit;
    TreeItems items;
    ItemTreeModel model;
    std::unique_ptr<ListedItems> listed;
    Ui::HierarchyEditorDialog controls;
};
