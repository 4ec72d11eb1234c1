#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/universe.h"

// The tables of a database, and how universes name them. A universe may have a strategy for tables: then
// these are the ones that it lists, with the columns that it tells.
struct DatabaseContents {
    std::vector<mavik::CatalogueTable> tables{};  // those of the owner in use come first
    std::string qualifier{}, owner{};             // names leave them out, as the connection uses them anyway

    DatabaseContents() = default;
    DatabaseContents(const mavik::Universe& universe, mavik::Connection& connection);

    // public.orders, or orders when "public" is the owner above.
    std::string NameOf(const mavik::CatalogueTable& table) const;
    std::string LabelOf(const mavik::CatalogueTable& table) const;  // for lists
    std::vector<mavik::TableColumn> ColumnsOf(const mavik::CatalogueTable& table,
                                              mavik::Connection& connection) const;
    // As Catalogue::ColumnsOfEach does it.
    std::vector<std::vector<mavik::TableColumn>> ColumnsOfEach(
        const std::vector<mavik::CatalogueTable>& wanted, mavik::Connection& connection,
        std::vector<std::string>* faults = nullptr) const;

private:
    std::map<mavik::CatalogueTable, mavik::StrategyTable> told;  // by the strategy
};
