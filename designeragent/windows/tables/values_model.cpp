/*
 * Feeds a table view from rows held in memory. ShowIn ties the model to a view once. After that,
 * Show swaps in new values within a model reset, the view fetches counts, titles and texts from
 * them, and sort reorders the held rows.
 */
#include "designeragent/windows/tables/values_model.h"

#include <QHeaderView>
#include <QTableView>

void ValuesModel::ShowIn(QTableView& view) {
    constexpr int rowMargins = 6;
    view.setModel(this);
    view.verticalHeader()->setDefaultSectionSize(view.fontMetrics().height() + rowMargins);
    view.horizontalHeader()->setStretchLastSection(true);
}

void ValuesModel::Show(DatabaseValues shown) {
    beginResetModel();
    values = std::move(shown);
    endResetModel();
}

int ValuesModel::rowCount(const QModelIndex& parent) const {
    // Cells have no children: a count above 0 for a valid parent would make a tree of the table.
    return parent.isValid() ? 0 : int(values.RowCount());
}

int ValuesModel::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : int(values.ColumnCount());
}

QVariant ValuesModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};
    if (role == Qt::TextAlignmentRole && values.HasNumbers(std::size_t(index.column())))
        return int(Qt::AlignRight | Qt::AlignVCenter);
    if (role != Qt::DisplayRole) return {};
    return QString::fromStdString(values.TextAt(std::size_t(index.row()), std::size_t(index.column())));
}

QVariant ValuesModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role != Qt::DisplayRole) return {};
    if (orientation == Qt::Vertical) return section + 1;
    return QString::fromStdString(values.NameOf(std::size_t(section)));
}

void ValuesModel::sort(int column, Qt::SortOrder order) {
    // Column -1 arrives when the sort indicator is cleared, and leaves the rows in the order they
    // have.
    if (column < 0 || column >= columnCount()) return;
    Q_EMIT layoutAboutToBeChanged();
    values.Sort(std::size_t(column), order == Qt::DescendingOrder);
    Q_EMIT layoutChanged();
}
