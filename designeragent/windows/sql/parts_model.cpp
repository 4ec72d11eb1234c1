/*
 * Presents groups and their parts as a tree of two levels without an object for each node. An
 * index carries enough to find its group, and names and counts are fetched through the functions
 * in `parts` when a view asks.
 */
#include "designeragent/windows/sql/parts_model.h"

// The internal id of an index is 0 for a group, and its group's row + 1 for a part.
QModelIndex PartsModel::index(int row, int column, const QModelIndex& parent) const {
    if (row < 0 || row >= rowCount(parent) || column != 0) return {};
    // Part 3 of group 2 gets row 3 and id 3, from which parent() makes row 2 with id 0.
    return createIndex(row, 0, parent.isValid() ? quintptr(parent.row()) + 1 : 0);
}

QModelIndex PartsModel::parent(const QModelIndex& index) const {
    quintptr id = index.isValid() ? index.internalId() : 0;
    return id == 0 ? QModelIndex() : createIndex(int(id) - 1, 0, quintptr(0));
}

int PartsModel::rowCount(const QModelIndex& parent) const {
    if (!parent.isValid()) return parts.groupCount;
    // A part has an id above 0 and no children, which ends the tree at the second level.
    return parent.internalId() == 0 ? parts.partCount(parent.row()) : 0;
}

QVariant PartsModel::data(const QModelIndex& index, int role) const {
    if (role != Qt::DisplayRole || !index.isValid()) return {};
    if (index.internalId() == 0) return parts.groupName(index.row());
    return parts.partName(int(index.internalId()) - 1, index.row());
}
