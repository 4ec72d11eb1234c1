/*
 * Collects the references between the original tables of a universe once, in the constructor, and
 * turns them into joins on request. Foreign keys are read first, because the search by names
 * passes over the columns they cover. If names count, the keys of all tables are gathered before
 * any column is matched, since whether a match is clear depends on which other keys compete with
 * it. JoinsOf then only looks up the stored references and fits them to aliases.
 */
#include "designeragent/joins/key_references.h"

#include <algorithm>
#include <iterator>

#include "designeragent/joins/join_expression.h"
#include "platform/unicode_case.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/primary_keys.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

KeyReferences::KeyReferences(const Universe& usedUniverse, Connection& connection,
                             CardinalityDetector& usedDetector, bool goesByNames)
    : universe(usedUniverse), detector(usedDetector) {
    for (const Table* table : universe.Tables()) {
        if (!(*table)->IsAlias()) tables.push_back(table);
    }
    ReadForeignKeys(connection);
    if (!goesByNames) return;
    FindKeys();
    for (const Table* table : tables) ReferByNames(*table);
}

std::vector<JoinValues> KeyReferences::JoinsOf(const Table& table) const {
    std::vector<JoinValues> joins;
    auto known = references.find(sourceOfAlias(universe, table.Id()));
    if (known == references.end()) return joins;
    // Copies are taken, because the first end is rewritten for the table asked about and the
    // reference is then moved from. The stored ones must stay whole for later calls.
    for (Reference reference : known->second) {
        // If employee refers to itself, its alias manager gets no join back to employee from that
        // reference.
        if (table->IsAlias() && reference[1].table == table->aliasOf) continue;
        reference[0].table = table.Id();
        joins.push_back(joinOfEqualColumns(universe, std::move(reference)));
    }
    return joins;
}

// ---- Foreign keys

void KeyReferences::ReadForeignKeys(Connection& connection) {
    std::map<CatalogueTable, const Table*> known;
    for (const Table* table : tables) {
        if (const DatabaseTables::Entry* entry = detector.Tables().Find(universe, *table))
            known.emplace(entry->first, table);
    }
    // Takes the universe's spelling of a column if it has one, and the database's name otherwise,
    // so that outdated columns can be recognized further down.
    auto add = [&](JoinEnd& end, const Table& table, const std::string& name) {
        const TableColumn* column = universe.FindColumn(table, name);
        end.table = table.Id();
        end.columns.push_back(column ? column->name : name);
    };
    for (const auto& [source, table] : known) {
        std::map<std::size_t, Reference> read;
        for (const ForeignKeyColumn& key : Catalogue(connection).ForeignKeys(source)) {
            // Entries with the same number are columns of one foreign key. A key of two columns
            // thus becomes one reference with two columns at both ends, in matching order.
            Reference& reference = read[key.key];
            add(reference[0], *table, key.column);
            // Noted even if the reference is dropped below, so that ReferByNames doesn't guess
            // another table for a column whose declared one is not in the universe.
            foreignColumns.emplace(table->Id(), reference[0].columns.back());
            const DatabaseTables::Entry* referenced = detector.Tables().Find(key.referencedTable);
            auto other = referenced ? known.find(referenced->first) : known.end();
            if (other != known.end()) add(reference[1], *other->second, key.referencedColumn);
        }
        for (auto& [number, reference] : read) {
            // The universe may lack the other table, or have outdated columns.
            if (hasJoinedColumns(universe, reference[0]) && hasJoinedColumns(universe, reference[1]))
                references[table->Id()].push_back(std::move(reference));
        }
    }
}

// ---- Keys that names lead to

void KeyReferences::FindKeys() {
    for (const Table* table : tables) {
        Columns key = primaryKeyOf(universe, table->Id());
        if (key.empty())
            std::ranges::move(UndeclaredKeysOf(*table), std::back_inserter(keys));
        else
            keys.push_back({table, std::move(key)});
    }
}

std::vector<KeyReferences::Key> KeyReferences::UndeclaredKeysOf(const Table& table) {
    std::vector<Key> found;
    for (const TableColumn& column : universe.ColumnsOf(table)) {
        const bool isId = platform::toLowerUnicode(column.name) == "id";
        if (!isId && meaningOfKey(column.name).empty()) continue;
        // A column called id counts without a question to the detector. Another one needs a
        // definite yes, as an unknown answer is taken for no.
        if (isId || detector.IsOne({table.Id(), {column.name}}).value_or(false))
            found.push_back({&table, {column.name}});
        // The search ends here whether or not the column was accepted, so the detector is asked at
        // most once for a table.
        if (!isId) break;
    }
    return found;
}

void KeyReferences::ReferByNames(const Table& table) {
    for (const TableColumn& column : universe.ColumnsOf(table)) {
        const Key* key =
            foreignColumns.contains({table.Id(), column.name}) ? nullptr : FindKeyMeantBy(column);
        // A table's own key, such as film_id of films, is usually the best match for its own
        // column and must not become a reference to itself.
        if (key && key->table != &table)
            references[table.Id()].push_back(
                {JoinEnd{table.Id(), {column.name}}, JoinEnd{key->table->Id(), key->columns}});
    }
    for (const Key& key : keys) {
        if (HasWholeKey(table, key))
            references[table.Id()].push_back(
                {JoinEnd{table.Id(), key.columns}, JoinEnd{key.table->Id(), key.columns}});
    }
}

// Null: none, or more than one.
const KeyReferences::Key* KeyReferences::FindKeyMeantBy(const TableColumn& column) const {
    const bool isCalledKey = !meaningOfKey(column.name).empty();
    std::vector<const Key*> named, same;
    for (const Key& key : keys) {
        if (key.columns.size() != 1) continue;
        const TableColumn& own = *universe.FindColumn(*key.table, key.columns[0]);
        const bool isSame = own.name == column.name;
        if (own.type != column.type || !(isSame || isCalledKey)) continue;
        const bool isAnyKey = isNameOfAnyKey(own.name);
        if ((isSame || isAnyKey) && isNamedAfter(column.name, (*key.table)->name)) named.push_back(&key);
        // A key that is a foreign key as well, such as film_id of film_text, belongs to another table.
        if (isSame && !isAnyKey && !foreignColumns.contains({key.table->Id(), own.name}))
            same.push_back(&key);
    }
    // A table that the column is named after comes first, but only if a single key qualifies. If
    // films has both id and film_id as undeclared keys, film_id elsewhere matches the two of them,
    // and the key with the same name decides.
    if (named.size() == 1) return named[0];
    return same.size() == 1 ? same[0] : nullptr;
}

// Either all columns of the key are in the table's own key, or none. The lines of an invoice have an order
// and a line number as well, but only the number is in their key, since it counts the lines of the invoice.
bool KeyReferences::HasWholeKey(const Table& table, const Key& key) const {
    // Keys of one column are left to FindKeyMeantBy.
    if (key.columns.size() < 2 || key.table == &table) return false;
    const Columns own = primaryKeyOf(universe, table.Id());
    auto isOwn = [&](const std::string& name) { return std::ranges::count(own, name) > 0; };
    auto isHere = [&](const std::string& name) {
        const TableColumn* column = universe.FindColumn(table, name);
        return column && column->type == universe.FindColumn(*key.table, name)->type &&
               !isNameOfAnyKey(name) && !foreignColumns.contains({table.Id(), name});
    };
    auto hasSameColumns = [&](const Key& other) {
        return std::ranges::is_permutation(other.columns, key.columns);
    };
    // The two sides of the comparison are equal if all or none of the columns are in the own key.
    // For the key year and team_id, an own key of year, team_id and player_id passes with true and
    // true, and one of year alone fails with false and true. A table without a primary key passes
    // with false and false. The count includes the key itself, so 1 means that no other table has
    // the same columns for its key.
    return std::ranges::all_of(key.columns, isHere) &&
           std::ranges::all_of(key.columns, isOwn) == std::ranges::any_of(key.columns, isOwn) &&
           std::ranges::count_if(keys, hasSameColumns) == 1;
}
