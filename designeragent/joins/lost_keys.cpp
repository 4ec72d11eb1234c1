/*
 * Finds joins from tables with measures to an alias whose original table those rows can't reach
 * directly, although a third table leads to both. It first maps tables to a measure, then follows
 * the to-one links of each such table. The cheap tests on the link and its alias come before the
 * search through all tables for a third one.
 */
#include "designeragent/joins/lost_keys.h"

#include <algorithm>
#include <map>

#include "reporting/universe/element_ids.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_links.h"

using namespace reporting;

static std::map<ElementId, std::string> measuresByTable(const Universe& universe) {
    std::map<ElementId, std::string> measures;
    for (const Object* object : universe.Objects()) {
        if ((*object)->qualification != Qualification::measure) continue;
        // A select that uses several tables counts for each of them. As emplace keeps what is
        // there, the first measure found for a table is the one reported.
        for (ElementId table : tablesIn(universe, (*object)->select))
            measures.emplace(table, (*object)->name);
    }
    return measures;
}

std::vector<LostKey> findLostKeys(const Universe& universe) {
    std::vector<LostKey> lost;
    const std::vector<TableLink> links = linksOf(universe);
    auto areJoinedByThird = [&](ElementId one, ElementId other) {
        // A third table qualifies if both tables are above it, as a sale option may lead to its
        // sale and to a product.
        return std::ranges::any_of(universe.Tables(), [&](const Table* table) {
            std::vector<ElementId> above = tablesAbove(links, {table->Id()});
            return has(above, one) && has(above, other);
        });
    };
    for (const auto& [rows, measure] : measuresByTable(universe)) {
        const std::vector<ElementId> above = tablesAbove(links, {rows});
        for (const TableLink& link : links) {
            if (!link.Touches(rows) || !link.LeadsToOne(link.Beside(rows))) continue;
            const Table& role = *universe.Tables().Find(link.Beside(rows));
            const Table* table = role->IsAlias() ? universe.Tables().Find(role->aliasOf) : nullptr;
            if (!table || has(above, table->Id()) || !areJoinedByThird(rows, table->Id())) continue;
            // Tables that refer to each other need the alias: departments have a head, who is of a
            // department.
            if (has(tablesAbove(links, {table->Id()}), rows)) continue;
            // Only the first join of the link is reported. With an alias sold_product of product,
            // "sale.product_id=sold_product.id" becomes "sale.product_id=product.id".
            const Join& join = *link.joins.front();
            lost.push_back({join.Id(), measure, (*table)->name,
                            replaceTables(universe, join->text, {{role.Id(), (*table)->name}})});
        }
    }
    return lost;
}
