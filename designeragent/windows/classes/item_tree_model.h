#pragma once

#include <QAbstractItemModel>

#include "designeragent/classes/tree_items.h"

// Classes with their objects or conditions, as a model for QTreeView. Its indexes hold the ids of the items,
// so that they survive changes.
class ItemTreeModel : public QAbstractItemModel {
    Q_OBJECT

public:
    ItemTreeModel(const TreeItems& shownItems, const reporting::Universe& shownUniverse)
        : items(shownItems), universe(shownUniverse) {}

    QModelIndex IndexOf(reporting::ElementReference item) const;
    reporting::ElementReference ItemAt(const QModelIndex& index) const;  // invalid: the root

    void Refresh();  // after a change of the universe or of the mode
    void Reset();    // the same, and views collapse all classes

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

protected:
    const TreeItems& items;
    const reporting::Universe& universe;
};
