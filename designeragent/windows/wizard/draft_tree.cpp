/*
 * Shows the classes of the draft, either all of them or the content of one class that is looked up
 * anew at each ShowRoot(), and settles the open sheet before anything is removed.
 */
#include "designeragent/windows/wizard/draft_tree.h"

#include <QKeyEvent>
#include <utility>

#include "designeragent/windows/designer_questions.h"

using namespace reporting;

DraftTree::DraftTree(EditedUniverse& ofUniverse) : ClassTreeView(ofUniverse) {
    Tree().ownsFormulaBar = false;
}

void DraftTree::ShowOnly(FindClass findShownClass) {
    findOnlyClass = std::move(findShownClass);
    Select({});  // so that nothing out of sight can be removed
    ShowRoot();
}

void DraftTree::Select(const Selection& items) {
    Tree().Select(items, items.empty() ? TreeItems::root : *items.begin());
}

void DraftTree::ShowRoot() {
    if (!findOnlyClass) return;
    // Asked each time, as the class may be made or removed in the meantime.
    const ElementId shown = findOnlyClass();
    setRootIndex(shown == 0 ? QModelIndex() : Model().IndexOf({ElementKind::classKind, shown}));
    expand(rootIndex());
    // Without the class the root is that of all classes, so each of them is hidden until there is
    // one to show.
    for (int row = 0; row < Model().rowCount({}); row++) setRowHidden(row, {}, shown == 0);
}

void DraftTree::Remove() {
    // The selected item may be the one that the sheet is editing.
    if (!Sheets().MaybeApply()) return;
    const Selection selected = Tree().Selected();
    if (universe.Frame().Ask().ConfirmDeletion(universe.Document().Universe(), selected, "Remove"))
        universe.Frame().Attempt([this] { Tree().Delete(); });
}

bool DraftTree::CloseSheet() {
    if (!Sheets().MaybeApply()) return false;
    if (Sheets().Sheet()) Sheets().Sheet()->done(QDialog::Accepted);
    return true;
}

void DraftTree::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Delete)) return Remove();
    ClassTreeView::keyPressEvent(event);
}
