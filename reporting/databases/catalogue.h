#pragma once

#include <compare>
#include <cstddef>
#include <map>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/structure_elements.h"

namespace reporting {

struct CatalogueTable {
    std::string qualifier, owner, name;  // the first two are empty where the database has none

    auto operator<=>(const CatalogueTable&) const = default;
};

ColumnType columnTypeNamed(std::string name);  // VARCHAR(20), decimal

struct ForeignKeyColumn {
    std::string column;
    CatalogueTable referencedTable;
    std::string referencedColumn;
    std::size_t key = 0;  // which of its table's foreign keys it belongs to

    bool operator==(const ForeignKeyColumn&) const = default;
};

// What a database tells of its tables and views. Whatever fails throws a DatabaseError.
class Catalogue {
public:
    explicit Catalogue(Connection& usedConnection) : connection(usedConnection) {}

    std::vector<CatalogueTable> Tables();
    std::string
    CurrentSchema();  // whose tables SQL names without their owner; empty: unknown, or there is none
    std::vector<TableColumn> Columns(const CatalogueTable& table);  // with their keys
    // The same of many tables, which some drivers take long to find one by one. What can't be read, such as a
    // view of a table that is gone, has no columns and a line among the faults; without these it throws.
    std::vector<std::vector<TableColumn>> ColumnsOfEach(const std::vector<CatalogueTable>& tables,
                                                        std::vector<std::string>* faults = nullptr);
    // All tables with their columns, in few questions. The keys aren't read, and what can't be read has no
    // columns.
    std::map<CatalogueTable, std::vector<TableColumn>> TablesWithColumns();
    std::vector<ForeignKeyColumn> ForeignKeys(const CatalogueTable& table);  // one key behind the other
    // The columns of each primary key and each index that is unique for all rows.
    std::vector<std::vector<std::string>> UniqueKeys(const CatalogueTable& table);

private:
    using TableMap = std::map<CatalogueTable, std::vector<TableColumn>>;

    void ReadColumns(const CatalogueTable& group, TableMap& tables);
    std::vector<TableColumn> ColumnsWithoutKeys(const CatalogueTable& table);
    void MarkKeys(const CatalogueTable& table, std::vector<TableColumn>& columns);
    template <class Read>
    std::string FaultOf(Read read);
    ResultSet ReadPrimaryKey(const CatalogueTable& table);
    std::string PrimaryKeyColumn(const CatalogueTable& table, const std::string& placeInKey);  // empty: none
    ResultSet ReadForeignKeys(const CatalogueTable& table);
    std::vector<std::string> IndexesOfSomeRows(const CatalogueTable& table);

    Connection& connection;
};

}  // namespace reporting
