#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/universe.h"

// The tables of a database, and their names in universes. If the universe has a strategy for tables, this
// lists the tables and their columns.
struct DatabaseContents {
    std::vector<reporting::CatalogueTable> tables{};  // the current schema's come first
    std::string qualifier{}, schema{};                // the current ones, which are left out of names

    DatabaseContents() = default;
    DatabaseContents(const reporting::Universe& universe, reporting::Connection& connection);

    bool IsInCurrentSchema(const reporting::CatalogueTable& table) const;
    // public.orders, or orders when "public" is the current schema.
    std::string NameOf(const reporting::CatalogueTable& table) const;
    std::string LabelOf(const reporting::CatalogueTable& table) const;  // for lists
    std::vector<reporting::TableColumn> ColumnsOf(const reporting::CatalogueTable& table,
                                                  reporting::Connection& connection) const;
    // See Catalogue::ColumnsOfEach.
    std::vector<std::vector<reporting::TableColumn>> ColumnsOfEach(
        const std::vector<reporting::CatalogueTable>& wanted, reporting::Connection& connection,
        std::vector<std::string>* faults = nullptr) const;

private:
    std::map<reporting::CatalogueTable, reporting::StrategyTable> strategyTables;
};
