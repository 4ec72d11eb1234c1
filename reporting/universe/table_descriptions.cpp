#include "reporting/universe/table_descriptions.h"

#include <algorithm>
#include <string>

#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

bool isComparedWithConstant(const std::string& restriction) {
    std::vector<SqlPiece> pieces = cutSql(restriction);
    return pieces.size() == 3 && pieces[1].In(restriction) == "=" &&
           pieces[2].kind == SqlPiece::Kind::literal;
}

// Whether the link and the table's restrictions together settle its whole key.
bool hasOneRowLeft(const Universe& universe, const TableLink& link, ElementId id) {
    std::vector<std::string> open;
    for (const TableColumn& column : universe.ColumnsOf(*universe.Tables().Find(id))) {
        if (column.key == ColumnKey::primary) open.push_back(column.name);
    }
    if (open.empty()) return false;
    auto settle = [&](const JoinEnd& end) {
        for (const std::string& settled : end.columns)
            std::erase_if(open,
                          [&](const std::string& column) { return universe.IsSameName(column, settled); });
    };
    for (const Join* join : link.joins) settle((*join)->ends[(*join)->ends[0].table != id]);
    for (const Join* join : universe.Joins()) {
        bool isRestriction = (*join)->ends[0].table == id && (*join)->ends[1].table == 0;
        if (isRestriction && isComparedWithConstant((*join)->text)) settle((*join)->ends[0]);
    }
    return open.empty();
}

}  // namespace

std::vector<LoopAlias::Companion> descriptionsOf(const Universe& universe,
                                                 const std::vector<TableLink>& links, ElementId table) {
    std::vector<LoopAlias::Companion> descriptions;
    for (const TableLink& link : links) {
        if (!link.LeadsToOne(table)) continue;
        ElementId other = link.Beside(table);
        bool isAlone =
            std::ranges::count_if(links, [&](const TableLink& one) { return one.Touches(other); }) == 1;
        bool isOwn = !(*universe.Tables().Find(other))->IsAlias();
        if (isAlone && isOwn && (link.LeadsToOne(other) || hasOneRowLeft(universe, link, other)))
            descriptions.push_back({other, link.joins.front()->Id()});
    }
    return descriptions;
}

}  // namespace reporting
