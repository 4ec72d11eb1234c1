#include "reporting/universe/sql_tables.h"

#include <algorithm>

namespace reporting {

namespace {

// Where the table's name ends in the piece: before the dot of the column.
std::size_t lengthOfTable(std::string_view name) {
    bool isQuoted = false;
    std::size_t lastDot = 0;
    for (std::size_t i = 0; i < name.size(); i++) {
        if (name[i] == '"' || name[i] == '`' || name[i] == '[' || name[i] == ']') isQuoted = !isQuoted;
        if (name[i] == '.' && !isQuoted) lastDot = i;
    }
    return lastDot;
}

}  // namespace

const Table* findTableIn(const Universe& universe, const SqlPiece& name) {
    if (name.kind != SqlPiece::Kind::name || name.parts.size() < 2) return nullptr;
    std::vector<std::string> parts(name.parts.begin(), name.parts.end() - 1);
    const Table* table = universe.FindTable(joinTableName(parts));
    if (table) return table;
    return parts.size() == 1 ? universe.FindTableOfAnyOwner(parts[0])
                             : universe.FindTable(joinTableName({parts.back()}));
}

const Table* findSameTable(const Universe& universe, std::string_view name) {
    bool areLettersKept = universe.Definition().sqlNames.unquoted == LetterCase::kept;
    return areLettersKept ? universe.FindTable(name) : universe.Tables().FindByName(name);
}

const TableColumn* findColumnIn(const Universe& universe, const Table& table, const std::string& column) {
    const TableColumn* found = universe.FindColumn(table, column);
    if (!found && !universe.ColumnsOf(table).empty())
        throw UniverseError("The table " + table->name + " has no column " + column + ".");
    return found;
}

void checkNewColumns(const Universe& universe, std::string_view former, std::string_view sql) {
    const std::vector<SqlPiece> known = cutSql(former);
    for (const SqlPiece& piece : cutSql(sql)) {
        const Table* table = findTableIn(universe, piece);
        auto isSame = [&](const SqlPiece& other) { return other.parts == piece.parts; };
        if (table && std::ranges::none_of(known, isSame)) findColumnIn(universe, *table, piece.parts.back());
    }
}

std::vector<ElementId> tablesIn(const Universe& universe, std::string_view sql) {
    std::vector<ElementId> tables;
    for (const SqlPiece& piece : cutSql(sql)) {
        const Table* table = findTableIn(universe, piece);
        if (table && std::ranges::find(tables, table->Id()) == tables.end()) tables.push_back(table->Id());
    }
    return tables;
}

std::string replaceTables(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames) {
    std::string changed;
    std::size_t copied = 0;
    for (const SqlPiece& piece : cutSql(sql)) {
        const Table* table = findTableIn(universe, piece);
        auto newName = table ? newNames.find(table->Id()) : newNames.end();
        if (newName == newNames.end()) continue;
        changed += sql.substr(copied, piece.start - copied);
        changed += nameInSql(universe, {.name = newName->second, .aliasOf = (*table)->aliasOf});
        copied = piece.start + lengthOfTable(piece.In(sql));
    }
    return changed += sql.substr(copied);
}

std::string nameInSql(const Universe& universe, const TableValues& table) {
    SqlNames names = universe.Definition().sqlNames;
    if (table.IsAlias()) names.unquoted = LetterCase::kept;
    return quoteTableName(table.name, names);
}

std::string nameInSql(const Universe& universe, const TableValues& table, std::string_view column) {
    return nameInSql(universe, table) + '.' + quoteIdentifier(column, universe.Definition().sqlNames);
}

void useNamesOf(Universe& universe, const SqlNames& database) {
    const SqlNames& present = universe.Definition().sqlNames;
    if (present == database) return;
    auto changes = [&](const std::string& name) {
        return quoteIdentifier(name, {"\"", present.unquoted}) !=
               quoteIdentifier(name, {"\"", database.unquoted});
    };
    bool hasChanges = std::ranges::any_of(universe.Tables(), [&](const Table* table) {
        return !(*table)->IsAlias() && (std::ranges::any_of(splitTableName((*table)->name), changes) ||
                                        std::ranges::any_of((*table)->columns, changes, &TableColumn::name));
    });
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        definition.sqlNames.mark = database.mark;
        if (!hasChanges) definition.sqlNames.unquoted = database.unquoted;
    });
}

}  // namespace reporting
