#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/query/known_items.h"
#include "reporting/databases/query/query.h"
#include "reporting/databases/result_set.h"
#include "reporting/documents/modified_mark.h"

namespace reporting {

// What a data provider asks, and of which universe.
struct DataProviderDefinition {
    std::uint32_t id = 0;  // its own in the document, and never given again
    std::string name;
    std::string universe;  // by its name
    std::vector<Query> queries = {Query()};
    std::string sql = {};      // runs in place of the queries when it isn't empty
    std::size_t mostRows = 0;  // 0: no limit
    int mostSeconds = 0;
    std::vector<KnownItem> items = {};  // that the queries ask for

    bool operator==(const DataProviderDefinition&) const = default;
};

// One source of a document's rows. A refresh alone changes them.
class DataProvider {
public:
    DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark);
    // One that was refreshed before.
    DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark, ResultSet savedRows,
                 std::optional<DateTime> savedExecution, bool areSavedRowsCut);

    static constexpr const char* typeName = "DPQTC";  // it asks by queries on a universe

    const DataProviderDefinition& Definition() const { return definition; }
    void SetQueries(std::vector<Query> queries);  // other ones end an SQL text that ran in their place
    void FindItemsIn(const Universe& universe) {
        findItemsAgain(universe, definition.queries, definition.items);
    }
    void SetSql(std::string sql);
    void SetLimits(std::size_t mostRows, int mostSeconds);

    const ResultSet& Rows() const { return rows; }
    const std::optional<DateTime>& LastExecution() const { return lastExecution; }
    void TakeRows(ResultSet newRows, const DateTime& executed, bool areCut);
    bool AreRowsCut() const { return areRowsCut; }  // at the universe's limit: the database has more
    bool HasRefreshFailed() const { return hasRefreshFailed; }  // since then, the rows are the earlier ones
    void NoteFailedRefresh() { hasRefreshFailed = true; }
    const ResultColumn* FindColumn(std::string_view name) const;  // the last one of that name

    // Whether a copy of the document's file has them already. Rows may be many, so they are written only when
    // they are others.
    bool AreRowsWritten() const { return areRowsWritten; }
    void MarkRowsWritten() { areRowsWritten = true; }

    // Moves whole rows: first those whose value in the column is the first one listed, and so on, then all
    // others. The next refresh ends this order.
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
