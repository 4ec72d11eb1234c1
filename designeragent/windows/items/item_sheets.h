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
    void ShowCurrent();             // the current item, if a sheet is open
    // Opens the sheet with the match marked, unless that is in a name, which the tree shows.
    void ShowFound(const TreeMatch& found);
    bool HaveChanges() const { return Sheet() && sheet->HasChanges(); }  // that aren't applied
    bool MaybeApply();  // asks about changes that aren't applied

    // Null: none is open.
    ItemPropertySheet* Sheet() const { return sheet && sheet->isVisible() ? sheet.data() : nullptr; }

private:
    void Show(reporting::ElementReference item, bool isNew, bool mayTakeFocus = true);

    EditedUniverse& universe;
    ClassTree& tree;
    QWidget& neighbour;
    QPointer<ItemPropertySheet> sheet;
    std::optional<QPoint> place;  // of the last sheet
};
