#include "designeragent/windows/classes/class_tree_view.h"

#include <QApplication>
#include <QKeyEvent>
#include <utility>

#include "designeragent/windows/item_views.h"
#include "designeragent/windows/name_delegate.h"

using namespace reporting;

ClassTreeView::ClassTreeView(EditedUniverse& ofUniverse)
    : universe(ofUniverse),
      tree(universe.Document()),
      treeModel(tree, universe.Document().Universe(), universe.Frame()),
      sheets(universe, tree, *this),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) TreeChanged();
          if (change == DocumentChange::selection) ShowSelection();
          if (change != DocumentChange::file) sheets.ShowCurrent();
      })) {
    setItemDelegate(new NameDelegate(this));
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // a double-click opens the item's sheet
    setDragDropMode(DragDrop);
    setDefaultDropAction(Qt::MoveAction);
    setEditTriggers(EditKeyPressed);  // not by a click, as typing then searches the tree
    setModel(&treeModel);
    tree.onModeChange = [this] { TreeChanged(); };
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &ClassTreeView::ViewSelectionChanged);
    connect(this, &QTreeView::collapsed, this, &ClassTreeView::ClassCollapsed);
    onItemOpened(*this, [this] {
        if (isAsking)
            opensNext = true;
        else
            sheets.Open();
    });
    connect(&treeModel, &ClassTreeModel::nameRefused, this,
            [this](const QModelIndex& item, const QString& typed) { editNameAgain(*this, item, typed); });
    // Queued, so that the drag has ended. With the focus here, Ctrl+Z undoes the drop.
    connect(
        &treeModel, &ClassTreeModel::dropTaken, this, [this] { setFocus(); }, Qt::QueuedConnection);
}

void ClassTreeView::EditName() {
    QModelIndex index = treeModel.IndexOf(tree.Current());
    if (!index.isValid()) return;
    if (!isOwnElement(tree.Current().id))
        throw UniverseError("This comes from a linked universe and can be renamed only there.");
    setFocus();
    scrollTo(index);
    edit(index);
}

void ClassTreeView::StoreTypedName() {
    const QWidget* focused = QApplication::focusWidget();
    if (focused != this && isAncestorOf(focused)) setFocus();
}

// Alt with an arrow is a command that moves the item. If the item can't move on, the view must not select
// another one.
void ClassTreeView::keyPressEvent(QKeyEvent* event) {
    const bool isArrow = event->key() >= Qt::Key_Left && event->key() <= Qt::Key_Down;
    if (isArrow && event->modifiers().testFlag(Qt::AltModifier)) return event->ignore();
    QTreeView::keyPressEvent(event);
}

// ---- The selection of the view and of the universe

void ClassTreeView::TreeChanged() {
    bool before = std::exchange(isSelecting, true);
    selectionModel()->clearSelection();  // or Qt would move the selection row by row
    treeModel.Refresh();
    ShowRoot();
    isSelecting = before;
    ShowSelection();
}

void ClassTreeView::ShowSelection() {
    if (std::exchange(isSelecting, true)) return;
    selectionModel()->select(treeModel.RangesOf(tree.Selected()), QItemSelectionModel::ClearAndSelect);
    QModelIndex current = treeModel.IndexOf(tree.Current());
    selectionModel()->setCurrentIndex(current, QItemSelectionModel::NoUpdate);
    // Expands the classes around an item. The view itself doesn't do so during a drop.
    auto showAbove = [this](ElementReference item) {
        for (QModelIndex above = treeModel.IndexOf(item).parent(); above.isValid(); above = above.parent())
            expand(above);
    };
    showAbove(tree.Current());
    const Selection selected = tree.Selected();
    for (ElementReference item : selected)
        if (IsHiddenAlone(item, selected)) showAbove(item);
    if (current.isValid()) scrollTo(current);
    isSelecting = false;
    Q_EMIT selectionShown();
}

// Whether the item is out of sight in a collapsed class, unless that class is selected too. Commands must not
// change what the user doesn't see.
bool ClassTreeView::IsHiddenAlone(ElementReference item, const Selection& selected) const {
    bool isHidden = false;
    for (item = tree.Items().ParentOf(item); item != TreeItems::root; item = tree.Items().ParentOf(item)) {
        if (selected.contains(item)) {
            isHidden = false;
        } else if (!isExpanded(treeModel.IndexOf(item))) {
            isHidden = true;
        }
    }
    return isHidden;
}

void ClassTreeView::ViewSelectionChanged() {
    if (isSelecting || isAsking) return;
    Selection selected;
    for (const QModelIndex& index : selectionModel()->selectedIndexes())
        selected.insert(treeModel.ItemAt(index));
    std::erase_if(selected,
                  [this, all = selected](ElementReference item) { return IsHiddenAlone(item, all); });
    ElementReference current = treeModel.ItemAt(currentIndex());
    // QTreeView changes the selection before the current index.
    if (selected.size() == 1) current = *selected.begin();
    SelectAfterApply(selected, current);
}

// Items in a collapsed class are deselected. The class becomes the current item if it hides that.
void ClassTreeView::ClassCollapsed(const QModelIndex& closed) {
    if (isSelecting || isAsking) return;
    const Selection before = tree.Selected();
    Selection selected = before;
    std::erase_if(selected, [&](ElementReference item) { return IsHiddenAlone(item, before); });
    const bool hidesCurrent = IsHiddenAlone(tree.Current(), {});
    if (selected == before && !hidesCurrent) return;
    const ElementReference holder = treeModel.ItemAt(closed);
    if (selected.empty()) selected = {holder};
    SelectAfterApply(selected, hidesCurrent ? holder : tree.Current());
}

void ClassTreeView::SelectAfterApply(const Selection& selected, ElementReference current) {
    if (!sheets.HaveChanges()) return Select(selected, current);
    // The question opens only after the view has handled its event.
    isAsking = true;
    QMetaObject::invokeMethod(
        this,
        [this, selected, current] {
            bool maySelect = sheets.MaybeApply();
            if (maySelect)
                Select(selected, current);
            else
                ShowSelection();
            isAsking = false;
            if (std::exchange(opensNext, false) && maySelect) sheets.Open();
        },
        Qt::QueuedConnection);
}

void ClassTreeView::Select(const Selection& selected, ElementReference current) {
    bool before = std::exchange(isSelecting, true);
    universe.Frame().Attempt([&] { tree.Select(selected, current); });
    isSelecting = before;
    ShowSelection();
}
