#include "designeragent/windows/wizard/draft_tree.h"

#include <QKeyEvent>
#include <utility>

#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/item_views.h"

using namespace reporting;

DraftTree::DraftTree(EditedUniverse& ofUniverse)
    : universe(ofUniverse),
      tree(universe.Document()),
      model(tree, universe.Document().Universe(), universe.Frame()),
      sheets(universe, tree, *this),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) Refresh();
      })) {
    tree.ownsFormulaBar = false;
    setModel(&model);
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, &DraftTree::ViewSelectionChanged);
    onItemOpened(*this, [this] { Open(); });
}

void DraftTree::ShowOnly(FindClass findShownClass) {
    findOnlyClass = std::move(findShownClass);
    Select({});  // so that nothing out of sight can be removed
}

void DraftTree::Select(const Selection& items) {
    tree.Select(items, items.empty() ? TreeItems::root : *items.begin());
    Refresh();
}

void DraftTree::ShowRoot() {
    if (!findOnlyClass) return;
    const ElementId shown = findOnlyClass();
    setRootIndex(shown == 0 ? QModelIndex() : model.IndexOf({ElementKind::classKind, shown}));
    for (int row = 0; row < model.rowCount({}); row++) setRowHidden(row, {}, shown == 0);
}

void DraftTree::Refresh() {
    isRefreshing = true;
    model.Refresh();
    ShowRoot();
    selectionModel()->select(model.RangesOf(tree.Selected()), QItemSelectionModel::ClearAndSelect);
    selectionModel()->setCurrentIndex(model.IndexOf(tree.Current()), QItemSelectionModel::NoUpdate);
    isRefreshing = false;
    Q_EMIT selectionMoved();
}

void DraftTree::ViewSelectionChanged() {
    if (isRefreshing) return;
    Selection selected;
    for (const QModelIndex& index : selectionModel()->selectedIndexes()) selected.insert(model.ItemAt(index));
    // QTreeView changes the selection before the current index.
    ElementReference current = selected.size() == 1 ? *selected.begin() : model.ItemAt(currentIndex());
    universe.Frame().Attempt([&] { tree.Select(selected, current); });
    sheets.ShowCurrent();
    Q_EMIT selectionMoved();
}

void DraftTree::Open() {
    sheets.Open();
}

void DraftTree::Remove() {
    if (!sheets.MaybeApply()) return;
    if (universe.Frame().Ask().ConfirmDeletion(universe.Document().Universe(), tree.Selected(), "Remove"))
        universe.Frame().Attempt([this] { tree.Delete(); });
}

bool DraftTree::CloseSheet() {
    if (!sheets.MaybeApply()) return false;
    if (sheets.Sheet()) sheets.Sheet()->done(QDialog::Accepted);
    return true;
}

void DraftTree::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Delete)) return Remove();
    ItemTreeView::keyPressEvent(event);
}
