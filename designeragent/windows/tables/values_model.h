/*
 * Offers database values to a Qt view as a flat, sortable table. The model owns the values, so
 * Show replaces them and sort changes their order in place.
 */
#pragma once

#include <QAbstractTableModel>

#include "designeragent/tables/database_values.h"

class QTableView;

// Rows read from a database, which can be sorted by value.
class ValuesModel : public QAbstractTableModel {
    Q_OBJECT

public:
    void ShowIn(QTableView& view);
    void Show(DatabaseValues shown);
    // The reference stays with the model's own values: after Show or sort it gives the new
    // contents or order.
    const DatabaseValues& Values() const { return values; }

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    void sort(int column, Qt::SortOrder order) override;

private:
    DatabaseValues values;
};
