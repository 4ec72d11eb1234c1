#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Numbers of rows by table. Universes store them for the drawing.
using RowCounts = std::map<reporting::ElementId, std::int64_t>;

constexpr std::int64_t largestRowCount = INT32_MAX - 1;

std::optional<std::int64_t> rowCountOf(const reporting::TableValues& table);  // nothing: not counted

// Counts the rows of tables; an alias has those of its table. After Connection::Cancel, the result has the
// counts so far. Tables that can't be counted add a line to the faults; without these, the error is thrown.
RowCounts countRows(const reporting::Universe& universe, reporting::Connection& connection,
                    const std::vector<reporting::ElementId>& tables,
                    std::vector<std::string>* faults = nullptr);

void storeRowCounts(reporting::Universe& universe, const RowCounts& counts);  // of tables that it has
