#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "outside/mavik/data/result_column.h"

namespace mavik {

// What exports write: the columns of a data provider with the rows that a report shows of them.
struct ExportTable {
    std::string title;
    std::vector<const ResultColumn*> columns;
    std::vector<std::size_t> rows;
};

ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns);

}  // namespace mavik
