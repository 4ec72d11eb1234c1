#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/query/known_items.h"
#include "reporting/databases/query/query.h"
#include "reporting/databases/result_set.h"

namespace reporting {

// Whether a document has changes that aren't saved. Data providers share the mark of their document.
class ModifiedMark {
public:
    void Set(bool modified = true) { *mark = modified; }
    bool IsSet() const { return *mark; }

private:
    std::shared_ptr<bool> mark = std::make_shared<bool>(false);
};

// What a data provider asks, and of which universe.
struct DataProviderDefinition {
    std::uint32_t id = 0;  // unique in the document, also among deleted ones
    std::string name;
    std::string universe;  // its name
    std::vector<Query> queries = {Query()};
    std::string sql = {};      // replaces the queries; empty: they run
    std::size_t mostRows = 0;  // 0: no limit
    int mostSeconds = 0;
    std::vector<KnownItem> items = {};  // the objects and conditions of the queries

    bool operator==(const DataProviderDefinition&) const = default;
};

// A query on a universe with the rows of its last refresh.
class DataProvider {
public:
    DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark);
    // With the rows that the file of the document has.
    DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark, ResultSet savedRows,
                 std::optional<DateTime> savedExecution, bool areSavedRowsCut);

    static constexpr const char* typeName = "DPQTC";  // for scripts: a query on a universe

    const DataProviderDefinition& Definition() const { return definition; }
    void SetQueries(std::vector<Query> queries);  // changed queries remove the SQL text that replaced them
    void FindItemsIn(const Universe& universe) {
        findItemsAgain(universe, definition.queries, definition.items);
    }
    void SetSql(std::string sql);
    void SetLimits(std::size_t mostRows, int mostSeconds);

    const ResultSet& Rows() const { return rows; }
    const std::optional<DateTime>& LastExecution() const { return lastExecution; }
    void TakeRows(ResultSet newRows, const DateTime& executed, bool areCut);
    bool AreRowsCut() const { return areRowsCut; }  // the limit of the universe left out further rows
    bool HasRefreshFailed() const { return hasRefreshFailed; }  // the last one
    void NoteFailedRefresh() { hasRefreshFailed = true; }
    const ResultColumn* FindColumn(std::string_view name) const;  // the last of several; null: none

    // Whether the open file of the document has the present rows, so that saving needn't write them again.
    bool AreRowsWritten() const { return areRowsWritten; }
    void MarkRowsWritten() { areRowsWritten = true; }

    // Sorts the rows until the next refresh: by the order in which their values of the column are listed,
    // then all others.
    void SortRows(std::size_t column, const std::vector<std::string>& listed);

private:
    DataProviderDefinition definition;
    ModifiedMark modified;
    ResultSet rows;
    std::optional<DateTime> lastExecution;
    bool areRowsCut = false;
    bool areRowsWritten = false;
    bool hasRefreshFailed = false;
};

}  // namespace reporting
