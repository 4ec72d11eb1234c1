/*
 * Tells a query what it needs to know about the objects, conditions and tables of a universe. The
 * tablesOf functions start with the tables listed in the definition, and AddTables scans the SQL
 * texts for further ones, leaving out those already there. An id that the universe doesn't have
 * ends in a QueryError.
 */
#include "outside/mavik/data/query/object_use.h"

#include <algorithm>

#include "outside/mavik/data/query/query_error.h"

namespace mavik {

namespace {

// The dot counts as plain, so dbo.Orders stays unquoted, and so do the bytes of UTF-8 letters
// beyond ASCII.
bool IsPlainName(const std::string& name) {
    return std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
               c == '.' || c == '$' || c == '#' || (c & 0x80);
    });
}

std::string SqlName(const std::string& name) {
    // Quoting such a name again would spoil it. Order Details has none of these marks and a space,
    // so it gets double quotes.
    bool isQuoted = name.find_first_of("\"`[") != name.npos;  // as the universe's author typed it
    return isQuoted || IsPlainName(name) ? name : '"' + name + '"';
}

bool IsNameCharacter(char c) {
    return IsPlainName(std::string(1, c)) && c != '.';
}

// Adds the tables whose columns an SQL text names.
void AddTables(const Universe& universe, const std::string& sql, std::vector<ElementId>& tables) {
    // In dbo.Orders.Id, the first dot looks up dbo and the second dbo.Orders. No dot follows Id,
    // so it is taken for a column and dropped.
    std::string name;  // with its owner
    for (std::size_t place = 0; place < sql.size();) {
        char c = sql[place];
        std::size_t end = place + 1;
        // Text in single quotes is skipped, so a name in it adds no table. A doubled quote reads
        // as two adjoining strings, with the same effect.
        if (c == '\'') {
            end = sql.find('\'', place + 1);
            place = end == sql.npos ? sql.size() : end + 1;
            continue;
        }
        if (c == '"') {
            end = sql.find('"', place + 1);
            if (end == sql.npos) return;
            // The quotes are left out, because FindTable is asked for the bare name.
            name += sql.substr(place + 1, end - place - 1);
            ++end;
        } else if (IsNameCharacter(c)) {
            while (end < sql.size() && IsNameCharacter(sql[end])) ++end;
            name += sql.substr(place, end - place);
        }
        place = end;
        if (place < sql.size() && sql[place] == '.' && !name.empty()) {
            const Table* table = universe.FindTable(name);
            if (table && std::ranges::find(tables, table->Id()) == tables.end())
                tables.push_back(table->Id());
            name += '.';
            ++place;
        } else {
            // A space or an operator also ends up here, so that in a b.c only b is looked up.
            name.clear();
        }
    }
}

}  // namespace

const Object& queriedObject(const Universe& universe, ElementId id) {
    if (const Object* object = universe.Objects().Find(id)) return *object;
    throw QueryError("The universe \"" + universe.Definition().name +
                     "\" no longer has an object of this query.");
}

std::vector<ElementId> tablesOf(const Universe& universe, const Object& object) {
    std::vector<ElementId> tables = object->tables;
    AddTables(universe, object->select, tables);
    AddTables(universe, object->where, tables);
    return tables;
}

std::vector<ElementId> tablesOf(const Universe& universe, const Condition& condition) {
    std::vector<ElementId> tables = condition->tables;
    AddTables(universe, condition->where, tables);
    return tables;
}

// The parenthesis stands for a function call: a measure with sum(x) is aggregated, one that
// selects a bare column isn't.
bool isAggregated(const Object& object) {
    return object->qualification == Qualification::measure && object->select.find('(') != std::string::npos;
}

ValueType valueTypeOf(const Object& object) {
    switch (object->type) {
        case ColumnType::number: return ValueType::number;
        case ColumnType::date:
        case ColumnType::time: return ValueType::date;
        default: return ValueType::text;
    }
}

std::string fromText(const Universe& universe, const Table& table) {
    // An alias gives its base table and then its own name, such as Orders O2. If the base isn't
    // found, its own name stands alone.
    const Table* base = table->IsAlias() ? universe.Tables().Find(table->aliasOf) : nullptr;
    return base ? SqlName((*base)->name) + ' ' + SqlName(table->name) : SqlName(table->name);
}

}  // namespace mavik
