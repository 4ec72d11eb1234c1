#include "designeragent/joins/whole_keys.h"

#include <algorithm>
#include <optional>

#include "designeragent/joins/join_expression.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/primary_keys.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

namespace {

using Key = std::vector<std::string>;  // in alphabetical order

Key sortedKeyOf(const Universe& universe, const Table& table) {
    Key key = primaryKeyOf(universe, table.Id());
    std::ranges::sort(key);
    return key;
}

bool hasColumnsOf(const Universe& universe, const Table& table, const Table& owner, const Key& key) {
    return std::ranges::all_of(key, [&](const std::string& name) {
        const TableColumn* column = universe.FindColumn(table, name);
        return column && column->type == universe.FindColumn(owner, name)->type;
    });
}

std::string joinByKey(const Universe& universe, const Table& table, const Table& owner) {
    const std::vector<std::string> key = primaryKeyOf(universe, owner.Id());
    return buildJoinExpression(universe, {table->name, key}, {owner->name, key}, "=");
}

// How a table is called after what a column of its key refers to, as order_line is after order_id.
std::optional<NameAfter> findNameAfterColumn(const Table& table, const std::string& column) {
    const std::string meaning = meaningOfKey(column);
    return meaning.empty() ? std::nullopt : findNameAfter(table->name, meaning);
}

// Of several tables with the same key, the only one that doesn't refer to others by all of it, or else the
// one that is called most closely after it: order_line, and not order_line_note. Null: it could be any of
// them.
const Table* ownerOf(const Universe& universe, const Key& key, std::vector<const Table*> withKey) {
    if (withKey.size() == 1) return withKey[0];
    std::erase_if(withKey, [&](const Table* table) {
        return std::ranges::all_of(key, [&](const std::string& column) {
            return universe.FindColumn(*table, column)->key == ColumnKey::foreign;
        });
    });
    if (withKey.size() == 1) return withKey[0];
    std::vector<std::pair<NameAfter, const Table*>> named;
    for (const Table* table : withKey) {
        for (const std::string& column : key)
            if (auto name = findNameAfterColumn(*table, column)) named.emplace_back(*name, table);
    }
    std::ranges::sort(named, {}, &std::pair<NameAfter, const Table*>::first);
    const bool isOnlyOne = named.size() == 1 || (named.size() > 1 && named[0].first != named[1].first);
    return isOnlyOne ? named[0].second : nullptr;
}

// Whether its rows are numbered within those that it is called after, as lines are within an order.
bool numbersRows(const Universe& universe, const Table& table, const Key& key) {
    auto isNumber = [&](const std::string& name) {
        const TableColumn& column = *universe.FindColumn(table, name);
        return column.key == ColumnKey::primary && column.type == ColumnType::number &&
               (meaningOfKey(name).empty() || findNameAfterColumn(table, name));  // line or line_no
    };
    return std::ranges::any_of(key, [&](const std::string& above) {
        return findNameAfterColumn(table, above) && std::ranges::any_of(key, [&](const std::string& name) {
                   return name != above && isNumber(name);
               });
    });
}

// A foreign key of the database tells by itself where it leads. Lines of invoices have an order and a number
// as well, but that is their own.
bool belongsTo(const Universe& universe, const Table& table, const Table& owner, const Key& key) {
    if (&table == &owner || table->IsAlias() || !hasColumnsOf(universe, table, owner, key)) return false;
    auto isUndeclared = [&](const std::string& name) {
        const ColumnKey kind = universe.FindColumn(table, name)->key;
        return kind == ColumnKey::none || kind == ColumnKey::primary;
    };
    if (!std::ranges::all_of(key, isUndeclared)) return false;
    const Key own = sortedKeyOf(universe, table);
    if (own.empty()) return true;
    const bool isApart = std::ranges::find_first_of(own, key) == own.end();
    return (isApart || std::ranges::includes(own, key)) && numbersRows(universe, owner, key);
}

}  // namespace

std::string joinByWholeKey(const Universe& universe, const Table& table, const Table& other) {
    if (sourceOfAlias(universe, table.Id()) == sourceOfAlias(universe, other.Id())) return "";
    for (const auto& [one, owner] : {std::pair(&table, &other), std::pair(&other, &table)}) {
        const Key key = sortedKeyOf(universe, *owner), own = sortedKeyOf(universe, *one);
        const bool isAbove = !own.empty() && own != key && std::ranges::includes(key, own);
        if (key.size() > 1 && !isAbove && hasColumnsOf(universe, *one, *owner, key))
            return joinByKey(universe, *one, *owner);
    }
    return "";
}

// An id or a number by itself is that of anything: texts of products have an id and a language, but so have
// customers.
WholeKeySearch::WholeKeySearch(const Universe& universe) {
    std::map<Key, std::vector<const Table*>> tablesByKey;
    std::map<std::string, std::vector<const Table*>> tablesByColumn;
    for (const Table* table : universe.Tables()) {
        if ((*table)->IsAlias()) continue;
        const Key key = sortedKeyOf(universe, *table);
        if (key.size() > 1 && std::ranges::none_of(key, isNameOfAnyKey)) tablesByKey[key].push_back(table);
        for (const TableColumn& column : universe.ColumnsOf(*table))
            tablesByColumn[column.name].push_back(table);
    }
    for (const auto& [key, withKey] : tablesByKey) {
        const Table* owner = ownerOf(universe, key, withKey);
        if (!owner) continue;
        for (const Table* table : tablesByColumn[key[0]]) {
            if (!belongsTo(universe, *table, *owner, key)) continue;
            const std::string text = joinByKey(universe, *table, *owner);
            joinsOf[table->Id()].push_back(text);
            joinsOf[owner->Id()].push_back(text);
        }
    }
}

std::vector<std::string> WholeKeySearch::JoinsOf(const Table& table) const {
    auto known = joinsOf.find(table.Id());
    return known == joinsOf.end() ? std::vector<std::string>() : known->second;
}
