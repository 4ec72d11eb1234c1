#include "designeragent/windows/items/item_sheets.h"

#include <QApplication>
#include <QLineEdit>

#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/items/class_property_sheet.h"
#include "designeragent/windows/items/condition_property_sheet.h"
#include "designeragent/windows/items/object_property_sheet.h"

using namespace reporting;

static ItemPropertySheet* makeSheet(EditedUniverse& universe, ElementKind kind) {
    switch (kind) {
        case ElementKind::classKind: return new ClassPropertySheet(universe);
        case ElementKind::object: return new ObjectPropertySheet(universe);
        default: return new ConditionPropertySheet(universe);
    }
}

bool ItemSheets::MaybeApply() {
    return !Sheet() || sheet->MaybeApply();
}

void ItemSheets::Open(bool isNew) {
    ElementReference item = tree.Current();
    if (item == TreeItems::root) return;
    const bool isOpen = Sheet() && Sheet()->Item() == item && !isNew;
    if (!isOpen && !MaybeApply()) return;
    if (!isOpen) Show(item, isNew);
    sheet->activateWindow();
}

void ItemSheets::ShowFound(const TreeMatch& found) {
    // A search in another window keeps the focus there. In the sheet, Enter would replace the marked match.
    const QWidget* active = QApplication::activeWindow();
    bool isElsewhere = active && active != neighbour.window() && active != Sheet();
    if (found.text != SearchedText::name && isElsewhere)
        Show(tree.Current(), false, false);
    else if (found.text != SearchedText::name)
        Open();
    if (Sheet()) sheet->Mark(found);
}

void ItemSheets::ShowCurrent() {
    ElementReference item = tree.Current();
    if (!Sheet() || item == TreeItems::root || item == sheet->Item() || sheet->HasChanges()) return;
    Show(item, false);
}

void ItemSheets::Show(ElementReference item, bool isNew, bool mayTakeFocus) {
    if (sheet) place = sheet->pos();
    // Each kind of item has a window of its own. A new one takes the focus only from its predecessor.
    bool takesFocus = mayTakeFocus && (!Sheet() || sheet->isActiveWindow());
    if (Sheet() && sheet->Item().kind != item.kind) sheet->done(QDialog::Accepted);  // keeps a new item
    bool isOpen = Sheet() != nullptr;
    if (!isOpen) sheet = makeSheet(universe, item.kind);
    if (!isOpen || item != sheet->Item() || isNew) sheet->ShowItem(item, isNew);
    if (isOpen) return;
    // Beside the tree, or where the user has moved the last sheet.
    sheet->move(place.value_or(neighbour.mapToGlobal(QPoint(neighbour.width() + 12, 0))));
    QWidget* active = QApplication::activeWindow();
    sheet->setAttribute(Qt::WA_ShowWithoutActivating, !takesFocus);
    sheet->show();
    // Qt selects the name when the sheet is shown, and the next character typed would replace it.
    if (!isNew) sheet->findChild<QLineEdit*>("name")->end(false);
    if (!takesFocus && active) active->activateWindow();  // some desktops ignore the attribute
}
