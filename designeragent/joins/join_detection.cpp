#include "designeragent/joins/join_detection.h"

#include <algorithm>
#include <map>
#include <set>

#include "outside/mavik/data/cardinality_detector.h"
#include "outside/mavik/strategies/strategy_runner.h"
#include "outside/mavik/universe/join_text.h"
#include "outside/mavik/universe/sql_text.h"

using namespace mavik;

const std::array<JoinStrategyText, 5> joinStrategies = {{
    {JoinStrategy::sameNames, "Same names", "Joins columns of the same name when one of them is a key."},
    {JoinStrategy::foreignKeys, "Foreign keys", "Joins each foreign key to the column that it refers to."},
    {JoinStrategy::namesAlone, "Same names without keys", "Joins columns of the same name, keys or not."},
    {JoinStrategy::numbersAlone, "Same names of numbers",
     "Joins columns of the same name, but no texts and dates."},
    {JoinStrategy::none, "None", "Finds no joins."},
}};

JoinStrategy joinStrategyOf(const UniverseDefinition& definition) {
    auto found = std::ranges::find_if(
        joinStrategies, [&](const JoinStrategyText& text) { return text.name == definition.joinStrategy; });
    if (found != joinStrategies.end()) return found->strategy;
    return definition.joinStrategy.empty() ? JoinStrategy::sameNames : JoinStrategy::external;
}

namespace {

// ---- By names

class NameSearch {
public:
    NameSearch(const Universe& searchedUniverse, JoinStrategy searchStrategy)
        : universe(searchedUniverse), strategy(searchStrategy) {
        for (const Table* table : universe.Tables()) {
            for (const TableColumn& column : universe.ColumnsOf(*table))
                columns[{column.name, column.type}].push_back({tables.size(), column.key});
            tables.push_back(table);
        }
    }

    // A table that has two names in common with another one is joined to none behind that.
    std::vector<std::string> JoinsOf(const Table& table) const {
        std::map<std::size_t, std::vector<std::string>> partners;  // by their places, with the common columns
        for (const TableColumn& column : universe.ColumnsOf(table)) {
            if (!MayJoin(column.type)) continue;
            for (const Place& place : columns.at({column.name, column.type})) {
                if (!IsSameSource(table, *tables[place.table]) && MayJoin(column.key, place.key))
                    partners[place.table].push_back(column.name);
            }
        }
        std::vector<std::string> texts;
        for (const auto& [place, common] : partners) {
            if (common.size() > 1) break;
            texts.push_back(quoteColumn(table->name, common[0]) + '=' +
                            quoteColumn((*tables[place])->name, common[0]));
        }
        return texts;
    }

private:
    struct Place {
        std::size_t table;
        ColumnKey key;
    };

    static bool IsSameSource(const Table& one, const Table& other) {
        return one.Id() == other.Id() || one->aliasOf == other.Id() || other->aliasOf == one.Id();
    }

    bool MayJoin(ColumnType type) const {
        return strategy != JoinStrategy::numbersAlone ||
               (type != ColumnType::text && type != ColumnType::date);
    }

    bool MayJoin(ColumnKey one, ColumnKey other) const {
        if (strategy != JoinStrategy::sameNames || one == ColumnKey::notRead || other == ColumnKey::notRead)
            return true;
        if (one == other) return false;
        return (one != ColumnKey::none || other == ColumnKey::primary) &&
               (other != ColumnKey::none || one == ColumnKey::primary);
    }

    const Universe& universe;
    JoinStrategy strategy;
    std::vector<const Table*> tables;
    std::map<std::pair<std::string, ColumnType>, std::vector<Place>> columns;
};

// ---- By foreign keys

class KeySearch {
public:
    KeySearch(const Universe& searchedUniverse, Connection& usedConnection)
        : universe(searchedUniverse), catalogue(usedConnection), database(usedConnection) {
        for (const Table* table : universe.Tables()) {
            const DatabaseTables::Entry* entry =
                (*table)->IsAlias() ? nullptr : database.Find((*table)->name);
            if (entry) known.emplace(entry->first, table);
        }
    }

    std::vector<std::string> JoinsOf(const Table& table) {
        const Table& source = table->IsAlias() ? *universe.Tables().Find(table->aliasOf) : table;
        const DatabaseTables::Entry* entry = database.Find(source->name);
        if (!entry) return {};
        std::vector<std::string> texts;
        for (const ForeignKeyColumn& key : catalogue.ForeignKeys(entry->first)) {
            auto referenced = known.find(key.referencedTable);
            if (referenced != known.end() && referenced->second->Id() != table.Id())
                texts.push_back(quoteColumn(table->name, key.column) + '=' +
                                quoteColumn((*referenced->second)->name, key.referencedColumn));
        }
        return texts;
    }

private:
    const Universe& universe;
    Catalogue catalogue;
    DatabaseTables database;
    std::map<CatalogueTable, const Table*> known;  // to the universe
};

// ---- By a strategy of the user

class ExternalSearch {
public:
    ExternalSearch(const Universe& universe, Connection& connection) {
        for (const std::string& text :
             StrategyRunner().Joins(universe.Definition().joinStrategy, connection)) {
            try {
                for (const JoinEnd& end : readJoinEnds(universe, text)) joinsOf[end.table].push_back(text);
            } catch (const UniverseError&) {
                continue;  // it is about a table that the universe lacks
            }
        }
    }

    std::vector<std::string> JoinsOf(const Table& table) const {
        auto known = joinsOf.find(table.Id());
        return known == joinsOf.end() ? std::vector<std::string>() : known->second;
    }

private:
    std::map<ElementId, std::vector<std::string>> joinsOf;
};

// ---- What is left out

// Three tables that are joined by one column in a circle need two of the joins. These are found where one of
// the tables has no other joined column.
class Circles {
public:
    Circles(const Universe& universe, const std::vector<JoinValues>& added)
        : firstAdded(universe.Joins().Count()) {
        for (const Join* join : universe.Joins()) joins.push_back(&**join);
        for (const JoinValues& join : added) joins.push_back(&join);
        for (std::size_t join = 0; join < joins.size(); join++) {
            for (const JoinEnd& end : joins[join]->ends) {
                for (const std::string& column : end.columns) joinsAt[end.table][column].push_back(join);
            }
        }
    }

    std::set<std::size_t> NeedlessAmongAdded() const {
        std::set<std::size_t> needless;
        for (const auto& [table, columns] : joinsAt) {
            if (columns.size() < 2) continue;
            for (const auto& [column, here] : columns) {
                for (std::size_t join : here) {
                    const JoinEnd& far = FarEnd(join, table);
                    bool isNeeded =
                        join < firstAdded || far.columns.empty() || joinsAt.at(far.table).size() < 2;
                    if (!isNeeded && LeadsToNeighbour(far, table, here)) needless.insert(join - firstAdded);
                }
            }
        }
        return needless;
    }

private:
    const JoinEnd& FarEnd(std::size_t join, ElementId table) const {
        return joins[join]->ends[joins[join]->ends[0].table == table];
    }

    // Whether joins of the far column lead to a table with this one joined column, where the near ones lead
    // too.
    bool LeadsToNeighbour(const JoinEnd& far, ElementId table, const std::vector<std::size_t>& near) const {
        auto farJoins = joinsAt.at(far.table).find(far.columns[0]);
        return std::ranges::any_of(near, [&](std::size_t join) {
            ElementId neighbour = FarEnd(join, table).table;
            return neighbour != 0 && neighbour != far.table && joinsAt.at(neighbour).size() == 1 &&
                   std::ranges::any_of(farJoins->second, [&](std::size_t other) {
                       return FarEnd(other, far.table).table == neighbour;
                   });
        });
    }

    std::size_t firstAdded;
    std::vector<const JoinValues*> joins;
    std::map<ElementId, std::map<std::string, std::vector<std::size_t>>> joinsAt;
};

void leaveOutNeedless(const Universe& universe, std::vector<JoinValues>& joins) {
    std::set<std::size_t> needless = Circles(universe, joins).NeedlessAmongAdded();
    for (auto place = needless.rbegin(); place != needless.rend(); ++place)
        joins.erase(joins.begin() + std::ptrdiff_t(*place));
}

template <class Search>
std::vector<JoinValues> findJoins(const Universe& universe, const std::vector<ElementId>& tables,
                                  const Connection& connection, Search search) {
    std::set<std::string> known;
    for (const Join* join : universe.Joins()) known.insert(joinKey(universe, (*join)->text));
    std::vector<JoinValues> found;
    for (ElementId table : tables) {
        if (connection.IsCancelled()) break;
        for (const std::string& text : search.JoinsOf(*universe.Tables().Find(table))) {
            if (known.insert(joinKey(universe, text)).second) found.push_back(makeJoin(universe, text));
        }
    }
    return found;
}

}  // namespace

std::vector<JoinValues> detectJoins(const Universe& universe, Connection& connection,
                                    const JoinSearch& search) {
    if (search.strategy == JoinStrategy::none) return {};
    bool isExternal = search.strategy == JoinStrategy::external;
    bool isByNames = !isExternal && search.strategy != JoinStrategy::foreignKeys;
    std::vector<JoinValues> joins =
        isExternal  ? findJoins(universe, search.tables, connection, ExternalSearch(universe, connection))
        : isByNames ? findJoins(universe, search.tables, connection, NameSearch(universe, search.strategy))
                    : findJoins(universe, search.tables, connection, KeySearch(universe, connection));
    if (search.asksForCardinalities && !joins.empty()) {
        CardinalityDetector detector(universe, connection);
        for (JoinValues& join : joins) join.cardinality = detector.Detect(join);
        if (isByNames)
            std::erase_if(joins,
                          [](const auto& join) { return join.cardinality == Cardinality::manyToMany; });
    }
    if (search.strategy == JoinStrategy::sameNames) leaveOutNeedless(universe, joins);
    return joins;
}
