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
    std::string qualifier, owner, name;  // the first two are empty if the database doesn't have them

    auto operator<=>(const CatalogueTable&) const = default;
};

ColumnType columnTypeNamed(std::string name);  // by its name in the database, such as VARCHAR(20)

struct ForeignKeyColumn {
    std::string column;
    CatalogueTable referencedTable;
    std::string referencedColumn;
    std::size_t key = 0;  // number of the foreign key within the table

    bool operator==(const ForeignKeyColumn&) const = default;
};

// Reads the tables and views of a database with their columns and keys. Errors are thrown as DatabaseError.
class Catalogue {
public:
    explicit Catalogue(Connection& usedConnection) : connection(usedConnection) {}

    std::vector<CatalogueTable> Tables();
    std::string CurrentSchema();  // whose tables need no owner in SQL; empty: unknown, or there is none
    std::vector<TableColumn> Columns(const CatalogueTable& table);  // with their keys
    // The same for many tables, faster than one by one. A table that can't be read, such as a view of a
    // missing table, has no columns and adds a line to `faults`; without `faults`, it throws.
    std::vector<std::vector<TableColumn>> ColumnsOfEach(const std::vector<CatalogueTable>& tables,
                                                        std::vector<std::string>* faults = nullptr);
    // All tables with their columns but without keys, in few requests. A table that can't be read has no
    // columns.
    std::map<CatalogueTable, std::vector<TableColumn>> TablesWithColumns();
    std::vector<ForeignKeyColumn> ForeignKeys(const CatalogueTable& table);  // ordered by key
    // The columns of each primary key and each index that is unique for all rows.
    std::vector<std::vector<std::string>> UniqueKeys(const CatalogueTable& table);

private:
    using TableMap = std::map<CatalogueTable, std::vector<TableColumn>>;

    void ReadColumns(const CatalogueTable& group, TableMap& tables);
    std::vector<TableColumn> ColumnsWithoutKeys(const CatalogueTable& table);
    void MarkKeys(const CatalogueTable& table, std::vector<TableColumn>& columns);
    ResultSet ReadPrimaryKey(const CatalogueTable& table);
    std::string PrimaryKeyColumn(const CatalogueTable& table, const std::string& placeInKey);  // empty: none
    ResultSet ReadForeignKeys(const CatalogueTable& table);
    std::vector<std::string> PartialIndexes(const CatalogueTable& table);

    Connection& connection;
};

}  // namespace reporting
