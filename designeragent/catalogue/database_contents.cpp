/*
 * Lists the tables of a database, from its catalogue or from the universe's strategy, and gives
 * them names and labels. The constructor reads the list once; columns are read on request, except
 * those that a strategy has already delivered. These are kept by table, and a table that isn't
 * among them is looked up in the catalogue.
 */
#include "designeragent/catalogue/database_contents.h"

#include <algorithm>

#include "reporting/universe/sql_text.h"

using namespace reporting;

DatabaseContents::DatabaseContents(const Universe& universe, Connection& connection) {
    const std::string& strategy = universe.Definition().tableStrategy;
    if (strategy.empty()) tables = Catalogue(connection).Tables();
    if (!strategy.empty()) {
        for (StrategyTable& table : StrategyRunner().Tables(strategy, connection)) {
            tables.push_back(table.table);
            strategyTables.emplace(table.table, std::move(table));
        }
    }
    qualifier = connection.Information(SQL_DATABASE_NAME);
    schema = Catalogue(connection).CurrentSchema();
    // The test uses qualifier and schema, so both must be set before. A stable partition keeps the
    // former order within the two groups.
    std::stable_partition(tables.begin(), tables.end(),
                          [this](const CatalogueTable& table) { return IsInCurrentSchema(table); });
}

// A table without a qualifier counts as one of the current database.
bool DatabaseContents::IsInCurrentSchema(const CatalogueTable& table) const {
    return table.owner == schema && (table.qualifier.empty() || table.qualifier == qualifier);
}

std::string DatabaseContents::NameOf(const CatalogueTable& table) const {
    std::vector<std::string> parts{table.name};
    bool hasQualifier = !table.qualifier.empty() && table.qualifier != qualifier;
    // The owner can't be left out after a foreign qualifier, even if it is the current schema.
    // With sales and public as the current ones, orders of public is just orders, that of audit
    // gets the owner in front, and that of public in archive gets archive and public.
    if (!table.owner.empty() && (hasQualifier || table.owner != schema))
        parts.insert(parts.begin(), table.owner);
    if (hasQualifier) parts.insert(parts.begin(), table.qualifier);
    return joinTableName(parts);
}

std::string DatabaseContents::LabelOf(const CatalogueTable& table) const {
    auto known = strategyTables.find(table);
    bool hasLabel = known != strategyTables.end() && !known->second.label.empty();
    // A table cust with the label Customers is listed as "Customers (cust)".
    return hasLabel ? known->second.label + " (" + table.name + ')' : table.name;
}

std::vector<TableColumn> DatabaseContents::ColumnsOf(const CatalogueTable& table,
                                                     Connection& connection) const {
    auto known = strategyTables.find(table);
    return known == strategyTables.end() ? Catalogue(connection).Columns(table) : known->second.columns;
}

std::vector<std::vector<TableColumn>> DatabaseContents::ColumnsOfEach(
    const std::vector<CatalogueTable>& wanted, Connection& connection,
    std::vector<std::string>* faults) const {
    // The catalogue can read the columns of many tables together, but it doesn't know those of a
    // strategy, so these are collected table by table, in the order of wanted.
    if (strategyTables.empty()) return Catalogue(connection).ColumnsOfEach(wanted, faults);
    std::vector<std::vector<TableColumn>> columns;
    for (const CatalogueTable& table : wanted) columns.push_back(ColumnsOf(table, connection));
    return columns;
}
