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

bool ItemSheets::IsSettled() {
    return !Sheet() || sheet->IsSettled();
}

void ItemSheets::Open(bool isNew) {
    ElementReference item = tree.Current();
    if (item == TreeItems::root) return;
    const bool isOpen = Sheet() && Sheet()->Item() == item && !isNew;
    if (!isOpen && !IsSettled()) return;
    if (!isOpen) Show(item, isNew);
    sheet->activateWindow();
}

void ItemSheets::ShowFound(const TreeMatch& found) {
    // Whoever searches in a window of its own goes on there: Enter would replace what is marked in the sheet.
    const QWidget* active = QApplication::activeWindow();
    bool isElsewhere = active && active != neighbour.window() && active != Sheet();
    if (found.text != SearchedText::name && isElsewhere)
        Show(tree.Current(), false, false);
    else if (found.text != SearchedText::name)
        Open();
    if (Sheet()) sheet->Mark(found);
}

void ItemSheets::Follow() {
    ElementReference item = tree.Current();
    if (!Sheet() || item == TreeItems::root || item == sheet->Item() || sheet->HasChanges()) return;
    Show(item, false);
}

void ItemSheets::Show(ElementReference item, bool isNew, bool mayTakeKeys) {
    if (sheet) place = sheet->pos();
    // The sheet of another kind of item is another window, which takes the keys only from its predecessor.
    bool takesKeys = mayTakeKeys && (!Sheet() || sheet->isActiveWindow());
    if (Sheet() && sheet->Item().kind != item.kind) sheet->done(QDialog::Accepted);  // a new item stays
    bool isOpen = Sheet() != nullptr;
    if (!isOpen) sheet = makeSheet(universe, item.kind);
    if (!isOpen || item != sheet->Item() || isNew) sheet->ShowItem(item, isNew);
    if (isOpen) return;
    // Beside the tree, as long as the user hasn't moved it.
    sheet->move(place.value_or(neighbour.mapToGlobal(QPoint(neighbour.width() + 12, 0))));
    QWidget* active = QApplication::activeWindow();
    sheet->setAttribute(Qt::WA_ShowWithoutActivating, !takesKeys);
    sheet->show();
    // Qt has selected the name, and a letter that was typed ahead would replace it.
    if (!isNew) sheet->findChild<QLineEdit*>("name")->end(false);
    if (!takesKeys && active) active->activateWindow();  // not every desktop heeds the attribute
}
