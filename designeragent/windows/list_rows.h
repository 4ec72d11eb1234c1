#pragma once

#include <cstddef>
#include <vector>

class QAbstractItemView;

// The selected rows of a long list, in order. One item after the other would take seconds there.
std::vector<std::size_t> selectedRows(const QAbstractItemView& list);
void selectRows(QAbstractItemView& list, const std::vector<std::size_t>& rows);  // and no others
