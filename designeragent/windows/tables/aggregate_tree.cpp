/*
 * Adds check boxes for one chosen table to the tree of items, or filters the tree down to the
 * items this table can't compute. Show sets table, mode and filter; the model methods read them
 * along with navigation, and setData writes ticks back there. Boxes exist only while a table is
 * chosen and the tree is unfiltered.
 */
#include "designeragent/windows/tables/aggregate_tree.h"

using namespace reporting;

AggregateTree::AggregateTree(AggregateNavigation& shownNavigation, const Universe& universe)
    : navigation(shownNavigation), items(navigation.items, universe) {
    // The filter itself refuses classes. Recursive filtering keeps those that contain an accepted
    // item, which would otherwise vanish with its class.
    setRecursiveFilteringEnabled(true);
    setSourceModel(&items);
}

void AggregateTree::Show(ElementId chosenTable, TreeMode mode, bool showsOnlyIncompatible) {
    // Has to be worked out before isFiltered is overwritten. If only the table changes, the rows
    // stay the same and new check states suffice, so the view keeps its open classes; anything
    // else needs a reset.
    bool isTableAlone = mode == navigation.items.Mode() && !showsOnlyIncompatible && !isFiltered;
    table = chosenTable;
    isFiltered = showsOnlyIncompatible;
    if (isTableAlone) {
        Q_EMIT dataChanged({}, {}, {Qt::CheckStateRole});
    } else {
        navigation.items.Show(mode);
        items.Reset();
    }
}

bool AggregateTree::filterAcceptsRow(int row, const QModelIndex& parent) const {
    if (!isFiltered) return true;
    ElementReference item = items.ItemAt(items.index(row, 0, parent));
    return item.kind != ElementKind::classKind && table != 0 && navigation.IsIncompatible(table, item);
}

QVariant AggregateTree::data(const QModelIndex& index, int role) const {
    if (role != Qt::CheckStateRole) return QSortFilterProxyModel::data(index, role);
    if (isFiltered || table == 0) return {};
    const ElementReference item = items.ItemAt(mapToSource(index));
    if (navigation.IsIncompatible(table, item)) return Qt::Checked;
    return navigation.HasIncompatible(table, item) ? Qt::PartiallyChecked : Qt::Unchecked;
}

// Updates all boxes: those of the classes above an item and of the items in a class depend on each other.
bool AggregateTree::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::CheckStateRole || isFiltered || table == 0) return false;
    navigation.Change(table, items.ItemAt(mapToSource(index)), value.toInt() == Qt::Checked);
    Q_EMIT dataChanged({}, {}, {Qt::CheckStateRole});
    Q_EMIT ticked();
    return true;
}

Qt::ItemFlags AggregateTree::flags(const QModelIndex& index) const {
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    return isFiltered || table == 0 || !index.isValid() ? flags : flags | Qt::ItemIsUserCheckable;
}
