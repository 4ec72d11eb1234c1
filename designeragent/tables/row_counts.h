#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// How many rows the tables of a universe have. It keeps the numbers, so that the drawing can show them.
using RowCounts = std::map<reporting::ElementId, std::int64_t>;

constexpr std::int64_t largestRowCount = INT32_MAX - 1;

std::optional<std::int64_t> rowCountOf(const reporting::TableValues& table);  // nothing: not counted

// An alias has the rows of its table. Once the connection is cancelled, these are the counts so far. What
// can't be counted, such as a table that is gone, has a line among the faults; without these it throws.
RowCounts countRows(const reporting::Universe& universe, reporting::Connection& connection,
                    const std::vector<reporting::ElementId>& tables,
                    std::vector<std::string>* faults = nullptr);

void storeRowCounts(reporting::Universe& universe, const RowCounts& counts);  // of those that it has
