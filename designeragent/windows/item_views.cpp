/*
 * Helpers for item views: one callback for a double-click or Return, and conversion between a
 * view's selection and row numbers. selectRows has rangesOf join adjacent rows, then replaces the
 * selection in one step.
 */
#include "designeragent/windows/item_views.h"

#include <QAbstractItemView>
#include <QShortcut>
#include <algorithm>

void onItemOpened(QAbstractItemView& list, const std::function<void()>& open) {
    QObject::connect(&list, &QAbstractItemView::doubleClicked, &list, open);
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter}) {
        auto* pressed = new QShortcut(key, &list);
        pressed->setContext(Qt::WidgetShortcut);
        QObject::connect(pressed, &QShortcut::activated, &list, open);
    }
}

std::vector<std::size_t> selectedRows(const QAbstractItemView& list) {
    std::vector<std::size_t> rows;
    for (const QModelIndex& index : list.selectionModel()->selectedIndexes())
        rows.push_back(std::size_t(index.row()));
    // The selection model promises no order, while rangesOf joins only neighbours that ascend.
    std::ranges::sort(rows);
    return rows;
}

QItemSelection rangesOf(const QAbstractItemModel& model, const QModelIndex& parent,
                        const std::vector<std::size_t>& rows) {
    // Rows 2, 3, 4 and 7 become the ranges 2 to 4 and 7 to 7. No rows give an empty selection.
    QItemSelection ranges;
    for (std::size_t i = 0; i < rows.size();) {
        std::size_t end = i + 1;
        while (end < rows.size() && rows[end] == rows[end - 1] + 1) end++;
        ranges.append({model.index(int(rows[i]), 0, parent), model.index(int(rows[end - 1]), 0, parent)});
        i = end;
    }
    return ranges;
}

void selectRows(QAbstractItemView& list, const std::vector<std::size_t>& rows) {
    list.selectionModel()->select(rangesOf(*list.model(), {}, rows), QItemSelectionModel::ClearAndSelect);
}
