/*
 * Holds the definition of a query together with the rows of its last refresh. Changes to either
 * set the mark that the provider shares with its document. Changes of the rows also clear
 * areRowsWritten, by which the document knows that it has to store them again when it is saved.
 */
#include "reporting/documents/data_provider.h"

#include <algorithm>
#include <numeric>

namespace reporting {

DataProvider::DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark)
    : definition(std::move(providerDefinition)), modified(std::move(documentMark)) {}

// These rows come from the file, so they count as written and the next save can leave their blocks
// alone.
DataProvider::DataProvider(DataProviderDefinition providerDefinition, ModifiedMark documentMark,
                           ResultSet savedRows, std::optional<DateTime> savedExecution, bool areSavedRowsCut)
    : definition(std::move(providerDefinition)),
      modified(std::move(documentMark)),
      rows(std::move(savedRows)),
      lastExecution(savedExecution),
      areRowsCut(areSavedRowsCut),
      areRowsWritten(true) {}

void DataProvider::SetQueries(std::vector<Query> queries) {
    // Setting the same queries again keeps the SQL text that replaces them, and the document stays
    // unmodified.
    if (queries == definition.queries) return;
    definition.queries = std::move(queries);
    definition.sql.clear();
    modified.Set();
}

void DataProvider::SetSql(std::string sql) {
    definition.sql = std::move(sql);
    modified.Set();
}

void DataProvider::SetLimits(std::size_t mostRows, int mostSeconds) {
    definition.mostRows = mostRows;
    definition.mostSeconds = mostSeconds;
    modified.Set();
}

void DataProvider::TakeRows(ResultSet newRows, const DateTime& executed, bool areCut) {
    rows = std::move(newRows);
    lastExecution = executed;
    areRowsCut = areCut;
    areRowsWritten = hasRefreshFailed = false;
    modified.Set();
}

const ResultColumn* DataProvider::FindColumn(std::string_view name) const {
    // Searches from the end, so that the last of several equal names wins. The pointer leads into
    // rows: don't keep it beyond the next TakeRows.
    auto found = std::find_if(rows.columns.rbegin(), rows.columns.rend(),
                              [&](const ResultColumn& column) { return column.Name() == name; });
    return found == rows.columns.rend() ? nullptr : &*found;
}

void DataProvider::SortRows(std::size_t column, const std::vector<std::string>& listed) {
    // The index isn't checked: the caller must pass one of an existing column.
    const ResultColumn& key = rows.columns[column];
    std::vector<std::size_t> order(rows.RowCount()), ranks(rows.RowCount());
    std::iota(order.begin(), order.end(), std::size_t{0});
    for (std::size_t row : order) {
        // A value that isn't listed gets the rank listed.size(), behind all listed ones.
        auto place = std::find(listed.begin(), listed.end(), toText(key.At(row)));
        ranks[row] = static_cast<std::size_t>(place - listed.begin());
    }
    // Stable, so that rows of equal rank keep their order. With B, A listed, the values A, C, B, A
    // have the ranks 1, 2, 0, 1, and the order becomes 2, 0, 3, 1.
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return ranks[a] < ranks[b]; });
    // The key column is moved too. This is possible because the ranks were taken from it before.
    for (ResultColumn& moved : rows.columns) moved.Reorder(order);
    areRowsWritten = false;
    modified.Set();
}

}  // namespace reporting
