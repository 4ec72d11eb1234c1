#pragma once

#include <QSortFilterProxyModel>

#include "designeragent/tables/aggregate_navigation.h"
#include "designeragent/windows/classes/item_tree_model.h"

// The classes beside the tables of aggregate navigation. Items that can't be computed from the chosen table
// are checked, or shown alone.
class AggregateTree : public QSortFilterProxyModel {
    Q_OBJECT

public:
    AggregateTree(AggregateNavigation& shownNavigation, const reporting::Universe& universe);

    void Show(reporting::ElementId chosenTable, TreeMode mode, bool showsOnlyIncompatible);

    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

Q_SIGNALS:
    void ticked();  // by the user

protected:
    bool filterAcceptsRow(int row, const QModelIndex& parent) const override;

private:
    AggregateNavigation& navigation;
    ItemTreeModel items;
    reporting::ElementId table = 0;
    bool isFiltered = false;
};
