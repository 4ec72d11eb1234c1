#pragma once

#include <QPoint>
#include <QPointer>
#include <optional>

#include "designeragent/classes/class_tree.h"
#include "designeragent/windows/items/item_property_sheet.h"

// The property sheet beside a class tree: at most one is open, and it shows the tree's current item.
class ItemSheets {
public:
    ItemSheets(EditedUniverse& ofUniverse, ClassTree& shownTree, QWidget& shownBeside)
        : universe(ofUniverse), tree(shownTree), neighbour(shownBeside) {}

    void Open(bool isNew = false);  // with the focus
    void Follow();                  // an open one to the current item
    // The tree shows names itself; another text opens the sheet.
    void ShowFound(const TreeMatch& found);
    bool HaveChanges() const { return Sheet() && sheet->HasChanges(); }  // that aren't applied
    bool IsSettled();  // asks what becomes of changes that aren't applied

    ItemPropertySheet* Sheet() const {
        return sheet && sheet->isVisible() ? sheet.data() : nullptr;
    }  // null: none is open

private:
    void Show(reporting::ElementReference item, bool isNew, bool mayTakeKeys = true);

    EditedUniverse& universe;
    ClassTree& tree;
    QWidget& neighbour;
    QPointer<ItemPropertySheet> sheet;
    std::optional<QPoint> place;  // where the last one was
};
