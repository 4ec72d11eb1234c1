#pragma once

#include <cstddef>
#include <functional>
#include <vector>

class QAbstractItemView;

// Calls `open` on a double-click in a list of a dialog, and on Return, which else presses the default button.
void onItemOpened(QAbstractItemView& list, const std::function<void()>& open);

// The selected rows in order.
std::vector<std::size_t> selectedRows(const QAbstractItemView& list);

// Selects these rows alone. It selects ranges, as single items take seconds in a long list.
void selectRows(QAbstractItemView& list, const std::vector<std::size_t>& rows);
