/*
 * Ranks the names of keys, so that among several keys from the same rows to one table the least
 * rank marks the main one. The constructor counts how the names occur among the links; RankOf
 * looks these counts up and adds what depends on the single link. Both go through NameOf, which
 * reads the universe again, so the universe must outlive the object and keep the columns of its
 * tables.
 */
#include "reporting/universe/main_keys.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// What all columns of the table begin with, as ss_ in store_sales: other sales have the same names behind
// theirs.
std::size_t lengthOfPrefix(const std::vector<TableColumn>& columns) {
    // A lone column would otherwise be compared only with itself.
    if (columns.size() < 2) return 0;
    std::string_view common = columns[0].name;
    for (const TableColumn& column : columns)
        common =
            common.substr(0, std::size_t(std::ranges::mismatch(common, column.name).in1 - common.begin()));
    return common.rfind('_') + 1;  // 0 where there is none
}

}  // namespace

MainKeys::MainKeys(const Universe& usedUniverse, const std::vector<TableLink>& links)
    : universe(usedUniverse) {
    std::map<std::pair<ElementId, ElementId>, std::vector<const TableLink*>>
        keys;  // by rows, and their table
    for (const TableLink& link : links) {
        ElementId table = referredTable(universe, link);
        keys[{link.Beside(table), table}].push_back(&link);
    }
    for (auto& [tables, some] : keys) {
        std::ranges::stable_sort(some, {}, [&, table = tables.second](const TableLink* link) {
            return placeOfColumn(universe, endBeside(*link, table));
        });
        for (const TableLink* link : some) {
            // The counts run down from the number of groups, so that a frequent name gets a small
            // rank. The order is 0 for the first new name, then 1, 2 ...
            Rank& rank = ranks.try_emplace(NameOf(*link), Rank{false, keys.size(), keys.size(), ranks.size()})
                             .first->second;
            --rank.otherTables;
            // A key without rivals in its group tells nothing about which comes first.
            if (some.size() > 1 && link == some.front()) --rank.otherFirsts;
        }
    }
}

MainKeys::Rank MainKeys::RankOf(const TableLink& link) const {
    // Throws std::out_of_range for a name that none of the constructor's links had.
    Rank rank = ranks.at(NameOf(link));
    rank.isSpecial = !tellsItsTable(universe, link);
    return rank;
}

MainKeys::Name MainKeys::NameOf(const TableLink& link) const {
    const ElementId table = referredTable(universe, link);
    const JoinEnd& key = endBeside(link, table);
    if (key.columns.empty()) return {table, ""};
    const std::string& column = key.columns[0];
    // With the prefixes ss_ and ws_, ss_sold_date_sk and ws_sold_date_sk both become sold_date_sk
    // and count as one name.
    const std::size_t prefix = lengthOfPrefix(universe.ColumnsOf(*universe.Tables().Find(key.table)));
    return {table,
            platform::toLowerUnicode(std::string_view(column).substr(std::min(prefix, column.size())))};
}

}  // namespace reporting
