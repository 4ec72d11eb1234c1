#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "outside/mavik/data/column.h"

namespace mavik {

// What exports write: the columns of a data provider with the rows that a report shows of them.
struct ExportTable {
    std::string title;
    std::vector<const Column*> columns;
    std::vector<std::size_t> rows;
};

ExportTable wholeTable(std::string title, const std::vector<Column>& columns);

}  // namespace mavik
