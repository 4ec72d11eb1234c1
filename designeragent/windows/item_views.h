#pragma once

#include <QItemSelection>
#include <cstddef>
#include <functional>
#include <vector>

class QAbstractItemView;

// Calls `open` on a double-click in a list of a dialog, and on Return, which else presses the default button.
void onItemOpened(QAbstractItemView& list, const std::function<void()>& open);

// The selected rows in order.
std::vector<std::size_t> selectedRows(const QAbstractItemView& list);

// Adjacent rows as one range each, since views take seconds to select thousands of single ones.
QItemSelection rangesOf(const QAbstractItemModel& model, const QModelIndex& parent,
                        const std::vector<std::size_t>& rows);

// Selects these rows alone.
void selectRows(QAbstractItemView& list, const std::vector<std::size_t>& rows);
