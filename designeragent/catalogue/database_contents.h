#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/universe.h"

// The tables of a database, and how universes name them. A universe may have a strategy for tables: then
// these are the ones that it lists, with the columns that it tells.
struct DatabaseContents {
    std::vector<reporting::CatalogueTable> tables{};  // those that the connection uses come first
    std::string qualifier{}, schema{};                // the current ones, which names leave out

    DatabaseContents() = default;
    DatabaseContents(const reporting::Universe& universe, reporting::Connection& connection);

    bool IsInUse(const reporting::CatalogueTable& table) const;  // its name stands for it without its owner
    // public.orders, or orders when "public" is the current schema.
    std::string NameOf(const reporting::CatalogueTable& table) const;
    std::string LabelOf(const reporting::CatalogueTable& table) const;  // for lists
    std::vector<reporting::TableColumn> ColumnsOf(const reporting::CatalogueTable& table,
                                                  reporting::Connection& connection) const;
    // As Catalogue::ColumnsOfEach does it.
    std::vector<std::vector<reporting::TableColumn>> ColumnsOfEach(
        const std::vector<reporting::CatalogueTable>& wanted, reporting::Connection& connection,
        std::vector<std::string>* faults = nullptr) const;

private:
    std::map<reporting::CatalogueTable, reporting::StrategyTable> told;  // by the strategy
};
