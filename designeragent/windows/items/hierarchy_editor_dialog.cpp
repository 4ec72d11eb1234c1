/*
 * Edits hierarchies in a HierarchyEdit, which is stored in the universe only when the dialog is
 * accepted. One tree lists classes and objects, filtered by ListedItems; the other shows the
 * hierarchies. Adding, moving, removing and renaming change `edit` and then call Show, which
 * rebuilds the hierarchy tree, selects the given items, filters the list again and updates the
 * buttons. A drop on the hierarchies moves or adds items, depending on its source, and a drop on
 * the list removes them.
 */
#include "designeragent/windows/items/hierarchy_editor_dialog.h"

#include <QDropEvent>
#include <QMainWindow>
#include <QShortcut>
#include <QSortFilterProxyModel>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/name_delegate.h"
#include "designeragent/windows/universe_windows.h"

using namespace reporting;

// The classes with the objects that are in no hierarchy yet, or with all objects.
class HierarchyEditorDialog::ListedItems : public QSortFilterProxyModel {
public:
    ListedItems(ItemTreeModel& allItems, const HierarchyEdit& presentEdit)
        : all(allItems), edit(presentEdit) {
        setSourceModel(&all);
    }

    void ShowAll(bool isOn) {
        showsAll = isOn;
        invalidateFilter();
    }
    // To be called after a change of `edit`, which doesn't tell this model that an object has
    // entered or left a hierarchy.
    void Refresh() { invalidateFilter(); }
    ElementReference ItemAt(const QModelIndex& index) const { return all.ItemAt(mapToSource(index)); }

    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QSortFilterProxyModel::flags(index) | Qt::ItemIsDragEnabled;
    }

protected:
    bool filterAcceptsRow(int row, const QModelIndex& parent) const override {
        ElementReference item = all.ItemAt(all.index(row, 0, parent));
        // An object is hidden only while `showsAll` is off and `edit` holds it. Classes always
        // pass, so one whose objects are all used is still listed, without them.
        return showsAll || item.kind != ElementKind::object || !edit.Holds(item.id);
    }

private:
    ItemTreeModel& all;
    const HierarchyEdit& edit;
    bool showsAll = false;
};

HierarchyEditorDialog::HierarchyEditorDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Hierarchy"),
      universe(ofUniverse),
      edit(ofUniverse.Document().Universe()),
      items(ofUniverse.Document().Universe()),
      model(items, ofUniverse.Document().Universe()),
      listed(std::make_unique<ListedItems>(model, edit)) {
    controls.setupUi(this);
    controls.items->setModel(listed.get());
    controls.items->setSelectionMode(QAbstractItemView::ExtendedSelection);
    controls.items->setDragDropMode(QAbstractItemView::DragDrop);
    // A double-click adds the item, so it must not expand a class as well.
    controls.items->setExpandsOnDoubleClick(false);
    // Drag events go to the viewport of a scroll area, not to the view itself.
    controls.items->viewport()->installEventFilter(this);
    controls.items->setCurrentIndex(listed->index(0, 0));
    bool showsAll = universe.Frame().Settings().showsObjectsInHierarchies;
    controls.showsUsed->setChecked(showsAll);
    // Called directly, as the box is connected to the list only in ConnectButtons.
    listed->ShowAll(showsAll);
    ConnectButtons();
    // An item with a key and no object stands for the hierarchy itself, so the first hierarchy is
    // selected, if there is one.
    Show(edit.All().empty() ? HierarchyEdit::Items() : HierarchyEdit::Items{{edit.All().front().key}});
}

HierarchyEditorDialog::~HierarchyEditorDialog() = default;

void HierarchyEditorDialog::ConnectButtons() {
    HierarchyTree* tree = controls.hierarchies;
    auto click = [this](QPushButton* button, auto action) {
        connect(button, &QPushButton::clicked, this, action);
    };
    click(controls.add, [this, tree] { AddBehind(tree->Current()); });
    click(controls.remove, [this] { RemoveSelected(); });
    click(controls.moveUp, [this, tree] { MoveSelected(edit.PlaceAbove(tree->Selected())); });
    click(controls.moveDown, [this, tree] { MoveSelected(edit.PlaceBelow(tree->Selected())); });
    click(controls.newHierarchy, [this, tree] {
        const HierarchyEdit::Item added = edit.AddEmpty();
        // Creates the row of the new hierarchy, which EditName then has to find.
        Show({added});
        tree->EditName(added);
    });
    onItemOpened(*controls.items, [this, tree] { AddBehind(tree->Current()); });
    connect(controls.items->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &HierarchyEditorDialog::ShowButtons);
    connect(controls.showsUsed, &QCheckBox::toggled, this, [this](bool isOn) { listed->ShowAll(isOn); });
    // `clicked` comes from the user alone, so the setChecked in Show doesn't write `areUsed` back.
    connect(controls.usesHierarchies, &QRadioButton::clicked, this, [this] { edit.areUsed = true; });
    connect(controls.usesClasses, &QRadioButton::clicked, this, [this] { edit.areUsed = false; });

    connect(tree, &HierarchyTree::itemSelectionChanged, this, &HierarchyEditorDialog::ShowButtons);
    connect(tree, &HierarchyTree::nameEdited, this, &HierarchyEditorDialog::Rename);
    connect(tree, &HierarchyTree::itemsDropped, this, [this, tree](const QObject* source, auto behind) {
        // A drag within the tree is a move; for any other source, the items selected in the list
        // are added.
        if (source == tree)
            MoveSelected(behind);
        else
            AddBehind(behind);
    });
    auto* remove = new QShortcut(QKeySequence::Delete, tree);
    // Acts only while the tree itself has the focus, so Delete in its name editor still deletes a
    // character.
    remove->setContext(Qt::WidgetShortcut);
    connect(remove, &QShortcut::activated, this, &HierarchyEditorDialog::RemoveSelected);
}

// ---- What it shows

void HierarchyEditorDialog::Show(const HierarchyEdit::Items& selected) {
    controls.hierarchies->Show(edit, universe.Document().Universe());
    controls.hierarchies->Select(selected);
    listed->Refresh();
    (edit.areUsed ? controls.usesHierarchies : controls.usesClasses)->setChecked(true);
    ShowButtons();
}

void HierarchyEditorDialog::ShowButtons() {
    std::vector<ElementReference> added = SelectedItems();
    HierarchyEdit::Items selected = controls.hierarchies->Selected();
    bool hasClass =
        std::ranges::any_of(added, [](ElementReference item) { return item.kind == ElementKind::classKind; });
    // While there is no hierarchy, objects alone can't be added: the selection must include a
    // class.
    controls.add->setEnabled(edit.All().empty() ? hasClass : !added.empty());
    controls.remove->setEnabled(!selected.empty());
    controls.moveUp->setEnabled(edit.PlaceAbove(selected).has_value());
    controls.moveDown->setEnabled(edit.PlaceBelow(selected).has_value());
    controls.usesHierarchies->setEnabled(!edit.All().empty());
}

std::vector<ElementReference> HierarchyEditorDialog::SelectedItems() const {
    std::vector<ElementReference> selected;
    for (const QModelIndex& index : controls.items->selectionModel()->selectedIndexes())
        selected.push_back(listed->ItemAt(index));
    return selected;
}

// ---- What the user does

void HierarchyEditorDialog::AddBehind(HierarchyEdit::Item item) {
    std::vector<ElementReference> added = SelectedItems();
    // Taken before Add changes `edit`, but shown after it, when the user already sees the result.
    std::string reason = edit.WhyNotAdded(added);
    Show(edit.Add(added, item));
    if (!reason.empty()) universe.Frame().Ask().ShowMessage(QString::fromStdString(reason));
}

void HierarchyEditorDialog::MoveSelected(std::optional<HierarchyEdit::Item> behind) {
    // Without a place, there is nowhere to move to, and the selection stays as it is.
    if (behind) Show(edit.Move(controls.hierarchies->Selected(), *behind));
}

void HierarchyEditorDialog::RemoveSelected() {
    HierarchyEdit::Items selected = controls.hierarchies->Selected();
    if (selected.empty()) return;
    // A hierarchy's own item has 0 as its object. Only its removal needs a confirmation, as it
    // takes the objects along.
    const bool hasHierarchy =
        std::ranges::any_of(selected, [](HierarchyEdit::Item item) { return item.object == 0; });
    const QString question = "Delete the selected hierarchies with all their objects?";
    if (hasHierarchy && !universe.Frame().Ask().ConfirmLoss(question, "Delete")) return;
    // Finds the item ahead of the first removed one, to be selected afterwards. In the order A, a,
    // b, c with b and c selected, `first` is b and `before` is a. This must happen before Remove,
    // while the selected items are still in the order. If the very first item is selected,
    // `before` stays empty.
    HierarchyEdit::Items order = edit.InOrder();
    auto first = std::ranges::find_first_of(order, selected);
    HierarchyEdit::Item before = first == order.begin() ? HierarchyEdit::Item() : *(first - 1);
    edit.Remove(selected);
    Show({before});
}

void HierarchyEditorDialog::Rename(int hierarchy, const QString& name) {
    bool isTaken = universe.Frame().Attempt([&] { edit.Rename(hierarchy, name.toStdString()); });
    // Waits until the tree has closed its editor.
    QMetaObject::invokeMethod(
        this,
        [this, hierarchy, isTaken, name] {
            // Shows the name that `edit` holds now, which differs from the typed one if that was
            // refused. Editing then resumes with the typed text, which is captured by value
            // because this runs after Rename has returned.
            Show({{hierarchy}});
            QTreeWidget& tree = *controls.hierarchies;
            if (!isTaken) editNameAgain(tree, tree.currentIndex(), name);
        },
        Qt::QueuedConnection);
}

bool HierarchyEditorDialog::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::DragEnter && event->type() != QEvent::DragMove &&
        event->type() != QEvent::Drop)
        return DesignerDialog::eventFilter(watched, event);
    // The events for entering and moving derive from QDropEvent, so the cast holds for all three
    // types.
    auto* drop = static_cast<QDropEvent*>(event);
    bool isRemoval = drop->source() == controls.hierarchies;
    // After a move, the source tree would remove the dragged rows itself, though RemoveSelected
    // has already rebuilt it.
    drop->setDropAction(Qt::CopyAction);
    // Drags from elsewhere, such as from the list itself, are refused.
    drop->setAccepted(isRemoval);
    if (isRemoval && event->type() == QEvent::Drop) RemoveSelected();
    return true;
}

void HierarchyEditorDialog::accept() {
    bool isStored = universe.Run("Edit Hierarchies", [this](Universe& changed) { edit.Store(changed); });
    // If the hierarchies weren't stored, the dialog stays open and keeps the edits.
    if (isStored) DesignerDialog::accept();
}

// The state of the box is stored on Cancel, too.
void HierarchyEditorDialog::done(int result) {
    DesignerSettings& settings = universe.Frame().Settings();
    settings.showsObjectsInHierarchies = controls.showsUsed->isChecked();
    settings.Save();
    DesignerDialog::done(result);
}
