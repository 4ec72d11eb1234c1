#include "designeragent/joins/join_detection.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>

#include "designeragent/joins/own_references.h"
#include "designeragent/joins/shared_keys.h"
#include "designeragent/joins/whole_keys.h"
#include "platform/unicode_case.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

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

bool isSameSource(const Table& one, const Table& other) {
    return one.Id() == other.Id() || one->aliasOf == other.Id() || other->aliasOf == one.Id();
}

class NameSearch {
public:
    NameSearch(const Universe& searchedUniverse, JoinStrategy searchStrategy)
        : universe(searchedUniverse), strategy(searchStrategy) {
        for (const Table* table : universe.Tables()) {
            for (const TableColumn& column : universe.ColumnsOf(*table))
                columns[{column.name, column.type}][column.key].push_back(tables.size());
            tables.push_back(table);
        }
    }

    // A table that has two names in common with another one is joined to none behind that.
    std::vector<std::string> JoinsOf(const Table& table) const {
        std::vector<Namesakes> namesakes = NamesakesOf(table);
        std::vector<std::string> texts;
        for (;;) {
            std::size_t next = tables.size();
            for (const Namesakes& same : namesakes) next = std::min(next, same.Next(tables.size()));
            if (next == tables.size()) return texts;
            std::vector<const std::string*> common;
            for (Namesakes& same : namesakes) {
                if (same.Next(tables.size()) != next) continue;
                common.push_back(same.column);
                same.passed++;
            }
            const Table& partner = *tables[next];
            if (isSameSource(table, partner)) continue;
            if (common.size() > 1) return texts;
            texts.push_back(nameInSql(universe, *table, *common[0]) + '=' +
                            nameInSql(universe, *partner, *common[0]));
        }
    }

private:
    // The tables, in order, that may be joined by a column.
    struct Namesakes {
        const std::string* column;
        const std::vector<std::size_t>* places;
        std::size_t passed = 0;

        std::size_t Next(std::size_t none) const {
            return passed < places->size() ? (*places)[passed] : none;
        }
    };

    std::vector<Namesakes> NamesakesOf(const Table& table) const {
        std::vector<Namesakes> found;
        for (const TableColumn& column : universe.ColumnsOf(table)) {
            if (!MayJoin(column.type)) continue;
            for (const auto& [key, places] : columns.at({column.name, column.type})) {
                if (MayJoin(column.key, key)) found.push_back({&column.name, &places});
            }
        }
        return found;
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
    std::map<std::pair<std::string, ColumnType>, std::map<ColumnKey, std::vector<std::size_t>>> columns;
};

// Null: there is none, or it has several columns.
const TableColumn* declaredKey(const std::vector<TableColumn>& columns) {
    auto isKey = [](const TableColumn& column) { return column.key == ColumnKey::primary; };
    return std::ranges::count_if(columns, isKey) == 1 ? &*std::ranges::find_if(columns, isKey) : nullptr;
}

// Imported tables declare no key, but mostly have one: "Member No" of members, or id. Null: none that is
// known.
const TableColumn* undeclaredKey(const TableValues& table, const std::vector<TableColumn>& columns) {
    auto isKeyOrUnread = [](const TableColumn& column) {
        return column.key == ColumnKey::primary || column.key == ColumnKey::notRead;
    };
    auto isCalledKey = [&](const TableColumn& column) {
        return isNamedAfter(column.name, table.name) || platform::toLowerUnicode(column.name) == "id";
    };
    if (std::ranges::any_of(columns, isKeyOrUnread) || std::ranges::count_if(columns, isCalledKey) != 1)
        return nullptr;
    return &*std::ranges::find_if(columns, isCalledKey);
}

// Without anybody's wish, a name joins tables only where it tells which one it is about: film_id is the key
// of films, whatever other tables have it, and also where the films call theirs id. But id and code by
// themselves are names of any key.
class KeyNameSearch {
public:
    explicit KeyNameSearch(const Universe& searchedUniverse)
        : universe(searchedUniverse), wholeKeys(searchedUniverse) {
        for (const Table* table : universe.Tables()) {
            const std::vector<TableColumn>& columns = universe.ColumnsOf(*table);
            const TableColumn* key = declaredKey(columns);
            const TableColumn* likelyKey = undeclaredKey(**table, columns);
            for (const TableColumn& column : columns) {
                if (isNameOfAnyKey(column.name)) {
                    if ((*table)->IsAlias()) continue;
                    if (&column == key) plainKeys.push_back({table, &column});
                    if (&column == likelyKey) likelyPlainKeys.push_back({table, &column});
                    continue;
                }
                Tables& tables = tablesWith[{column.name, column.type}];
                tables.all.push_back(table);
                if (&column == key) tables.withKey.push_back(table);
                if (&column == likelyKey) tables.withLikelyKey.push_back(table);
            }
        }
        for (auto& [column, tables] : tablesWith) {
            tables.owner = OwnerOf(column.first, tables.withKey);
            if (!tables.owner) tables.plainKey = PlainKeyFor(column.first, column.second, plainKeys);
            if (tables.owner || tables.plainKey.table) continue;
            tables.owner = OwnerOf(column.first, tables.withLikelyKey);
            if (!tables.owner) tables.plainKey = PlainKeyFor(column.first, column.second, likelyPlainKeys);
        }
    }

    std::vector<std::string> JoinsOf(const Table& table) const {
        std::vector<std::string> texts = wholeKeys.JoinsOf(table);
        for (const TableColumn& column : universe.ColumnsOf(table)) {
            auto known = tablesWith.find({column.name, column.type});
            if (known == tablesWith.end()) continue;
            const auto& [keyTable, key] = known->second.plainKey;
            if (keyTable && !isSameSource(table, *keyTable))
                texts.push_back(nameInSql(universe, *table, column.name) + '=' +
                                nameInSql(universe, **keyTable, key->name));
            const Table* owner = known->second.owner;
            if (!owner) continue;
            for (const Table* other : known->second.all) {
                if ((&table == owner) == (other == owner) || isSameSource(table, *other)) continue;
                texts.push_back(nameInSql(universe, *table, column.name) + '=' +
                                nameInSql(universe, **other, column.name));
            }
        }
        return texts;
    }

private:
    struct PlainKey {
        const Table* table = nullptr;
        const TableColumn* column = nullptr;
    };
    struct Tables {
        std::vector<const Table*> all{}, withKey{}, withLikelyKey{};
        const Table* owner = nullptr;
        PlainKey plainKey{};
    };

    // None where several tables could be meant.
    static PlainKey PlainKeyFor(const std::string& column, ColumnType type,
                                const std::vector<PlainKey>& keys) {
        PlainKey found;
        if (meaningOfKey(column).empty()) return found;
        for (const PlainKey& key : keys) {
            if (key.column->type != type || !isNamedAfter(column, (*key.table)->name)) continue;
            if (found.table) return {};
            found = key;
        }
        return found;
    }

    // Of several tables with such a key, the one that it is named after: film, and not film_text. A single
    // one is it as well, unless another table has that name: person_id tells persons, not their passports.
    const Table* OwnerOf(const std::string& column, const std::vector<const Table*>& withKey) const {
        auto isOwner = [&](const Table* table) { return isNamedAfter(column, (*table)->name); };
        auto owner = std::ranges::find_if(withKey, isOwner);
        if (owner != withKey.end()) return *owner;
        return withKey.size() == 1 && std::ranges::none_of(universe.Tables(), isOwner) ? withKey[0] : nullptr;
    }

    const Universe& universe;
    WholeKeySearch wholeKeys;
    std::map<std::pair<std::string, ColumnType>, Tables> tablesWith;
    std::vector<PlainKey> plainKeys;        // called id, code and the like
    std::vector<PlainKey> likelyPlainKeys;  // of tables that declare none
};

// ---- By foreign keys

class KeySearch {
public:
    KeySearch(const Universe& searchedUniverse, Connection& usedConnection)
        : universe(searchedUniverse), catalogue(usedConnection), database(usedConnection) {
        for (const Table* table : universe.Tables()) {
            const DatabaseTables::Entry* entry =
                (*table)->IsAlias() ? nullptr : database.Find(universe, *table);
            if (entry) known.emplace(entry->first, table);
        }
    }

    // A key of several columns gives a join for each, unless these would hold for other keys as well.
    std::vector<std::string> JoinsOf(const Table& table) {
        const DatabaseTables::Entry* entry = database.Find(universe, table);
        if (!entry) return {};
        std::vector<std::string> texts;
        const ForeignKeyColumn* last = nullptr;
        for (const ForeignKeyColumn& key : KeysOf(entry->first)) {
            auto referenced = known.find(key.referencedTable);
            if (referenced == known.end()) continue;
            const Table& other = *referenced->second;
            bool isOriginal = table->IsAlias() && table->aliasOf == other.Id();
            // The universe may know the tables as they were before.
            const TableColumn* column = universe.FindColumn(table, key.column);
            const TableColumn* otherColumn = universe.FindColumn(other, key.referencedColumn);
            if (!column || !otherColumn || isOriginal) continue;
            const std::string text = nameInSql(universe, *table, column->name) + '=' +
                                     nameInSql(universe, *other, otherColumn->name);
            if (last && last->key == key.key && HoldsTogetherAlone(entry->first, key))
                texts.back() += " and " + text;
            else
                texts.push_back(text);
            last = &key;
        }
        return texts;
    }

private:
    using Keys = std::vector<ForeignKeyColumn>;

    const Keys& KeysOf(const CatalogueTable& table) {
        auto keys = keysOf.find(table);
        if (keys != keysOf.end()) return keys->second;
        Keys read = catalogue.ForeignKeys(table);
        for (ForeignKeyColumn& key : read) {
            if (const DatabaseTables::Entry* listed = database.Find(key.referencedTable))
                key.referencedTable = listed->first;
        }
        return keysOf.emplace(table, std::move(read)).first->second;
    }

    // Whether it leads to its own table, or has all columns of a key that refers back: an article has a
    // current version by its id and a number, and versions have an article by that id.
    bool HoldsTogetherAlone(const CatalogueTable& table, const ForeignKeyColumn& key) {
        if (key.referencedTable == table) return true;
        const Keys &own = KeysOf(table), &others = KeysOf(key.referencedTable);
        auto isOpposite = [&](const ForeignKeyColumn& other) {
            return other.referencedTable == table && std::ranges::any_of(own, [&](const auto& column) {
                       return column.key == key.key &&
                              universe.IsSameName(column.column, other.referencedColumn) &&
                              universe.IsSameName(column.referencedColumn, other.column);
                   });
        };
        auto isOfKey = [](std::size_t number) {
            return [number](const ForeignKeyColumn& column) { return column.key == number; };
        };
        return std::ranges::any_of(others, [&](const ForeignKeyColumn& first) {
            auto columns = others | std::views::filter(isOfKey(first.key));
            return std::ranges::all_of(columns, isOpposite) &&
                   std::ranges::distance(columns) < std::ranges::count_if(own, isOfKey(key.key));
        });
    }

    const Universe& universe;
    Catalogue catalogue;
    DatabaseTables database;
    std::map<CatalogueTable, const Table*> known;  // to the universe
    std::map<CatalogueTable, Keys> keysOf;
};

// ---- By a strategy of the user

// A strategy takes names from the catalogue as they are there: order.user_id=customer.id needs marks around
// order. Other texts stay as they are.
std::string withMarks(const Universe& universe, const std::string& text) {
    auto columnInSql = [&](std::string name) -> std::string {
        name.erase(0, name.find_first_not_of(' '));
        name.erase(name.find_last_not_of(' ') + 1);
        std::size_t dot = name.rfind('.');
        const Table* table = dot == name.npos ? nullptr : universe.FindTable(name.substr(0, dot));
        const TableColumn* column = table ? universe.FindColumn(*table, name.substr(dot + 1)) : nullptr;
        return column ? nameInSql(universe, **table, column->name) : "";
    };
    std::size_t equals = text.find('=');
    if (equals == text.npos) return text;
    std::string one = columnInSql(text.substr(0, equals)), other = columnInSql(text.substr(equals + 1));
    return one.empty() || other.empty() ? text : one + '=' + other;
}

class ExternalSearch {
public:
    ExternalSearch(const Universe& universe, Connection& connection) {
        for (const std::string& found :
             StrategyRunner().Joins(universe.Definition().joinStrategy, connection)) {
            std::string text = withMarks(universe, found);
            if (!missingColumns(universe, text).empty()) continue;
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
        for (const JoinValues* join : joins) {
            for (const JoinEnd& end : join->ends)
                joinedColumns[end.table].insert(end.columns.begin(), end.columns.end());
        }
        for (const JoinValues* join : joins) {
            for (std::size_t end : {0, 1}) {
                ElementId neighbour = join->ends[1 - end].table;
                if (neighbour == 0 || joinedColumns.at(neighbour).size() != 1) continue;
                for (const std::string& column : join->ends[end].columns)
                    simpleNeighbours[{join->ends[end].table, column}].insert(neighbour);
            }
        }
    }

    std::set<std::size_t> NeedlessAmongAdded() const {
        std::set<std::size_t> needless;
        for (std::size_t join = firstAdded; join < joins.size(); join++) {
            if (ClosesCircle(*joins[join])) needless.insert(join - firstAdded);
        }
        return needless;
    }

private:
    // Whether a table with a single joined column is a neighbour of both ends.
    bool ClosesCircle(const JoinValues& join) const {
        const std::set<ElementId>* neighbours[2];
        for (std::size_t end : {0, 1}) {
            const JoinEnd& joined = join.ends[end];
            if (joined.columns.size() != 1 || joinedColumns.at(joined.table).size() < 2) return false;
            auto known = simpleNeighbours.find({joined.table, joined.columns[0]});
            if (known == simpleNeighbours.end()) return false;
            neighbours[end] = &known->second;
        }
        if (neighbours[0]->size() > neighbours[1]->size()) std::swap(neighbours[0], neighbours[1]);
        return std::ranges::any_of(*neighbours[0],
                                   [&](ElementId table) { return neighbours[1]->contains(table); });
    }

    std::size_t firstAdded;
    std::vector<const JoinValues*> joins;
    std::map<ElementId, std::set<std::string>> joinedColumns;
    std::map<std::pair<ElementId, std::string>, std::set<ElementId>> simpleNeighbours;
};

void leaveOutNeedless(const Universe& universe, std::vector<JoinValues>& joins) {
    std::set<std::size_t> needless = Circles(universe, joins).NeedlessAmongAdded();
    std::size_t place = 0;
    std::erase_if(joins, [&](const JoinValues&) { return needless.contains(place++); });
}

bool isPartOf(const JoinValues& join, const JoinValues& whole) {
    return std::ranges::all_of(join.ends, [&](const JoinEnd& end) {
        return std::ranges::any_of(whole.ends, [&](const JoinEnd& other) {
            return end.table == other.table && end.columns.size() < other.columns.size() &&
                   std::ranges::all_of(end.columns, [&](const std::string& column) {
                       return std::ranges::find(other.columns, column) != other.columns.end();
                   });
        });
    });
}

// By a part of a key, each row would have more rows than belong to it.
void leaveOutPartsOfKeys(const Universe& universe, std::vector<JoinValues>& joins) {
    std::vector<JoinValues> ofSeveral;
    auto take = [&](const JoinValues& join) {
        if (join.ends[0].columns.size() > 1) ofSeveral.push_back(join);
    };
    for (const JoinValues& join : joins) take(join);
    for (const Join* join : universe.Joins()) take(**join);
    std::erase_if(joins, [&](const JoinValues& join) {
        return std::ranges::any_of(ofSeveral, [&](const JoinValues& whole) { return isPartOf(join, whole); });
    });
}

// A name tells nothing when it finds many rows by itself, whatever else joins the tables.
void leaveOutManyToMany(const Universe& universe, Connection& connection, std::vector<JoinValues>& joins) {
    CardinalityDetector detector(universe, connection);
    for (JoinValues& join : joins) join.cardinality = detector.Detect(join);
    std::erase_if(joins, [](const auto& join) { return join.cardinality == Cardinality::manyToMany; });
}

template <class Search>
std::vector<JoinValues> findJoins(const Universe& universe, const std::vector<ElementId>& tables,
                                  const Connection& connection, Search&& search) {
    std::set<std::string> known;
    for (const Join* join : universe.Joins()) known.insert(joinKey(universe, (*join)->text));
    std::vector<JoinValues> found;
    for (ElementId table : tables) {
        if (connection.IsCancelled()) break;
        for (const std::string& text : search.JoinsOf(*universe.Tables().Find(table))) {
            if (known.insert(joinKey(universe, text)).second) found.push_back(makeJoin(universe, text));
        }
    }
    std::erase_if(found, [&](const JoinValues& join) { return isJoinedByAlias(universe, join); });
    return found;
}

// Columns of the same name may both be keys, as film_id of films and of their texts. They are joined where
// the name tells whose key it is, or the database does.
void addNamesakesOfKeys(const Universe& universe, Connection& connection,
                        const std::vector<ElementId>& tables, DeclaredKeys& declared,
                        std::vector<JoinValues>& joins) {
    std::set<std::string> known;
    for (const JoinValues& join : joins) known.insert(joinKey(universe, join.text));
    auto add = [&](const std::vector<JoinValues>& found) {
        std::ranges::copy_if(found, std::back_inserter(joins), [&](const JoinValues& join) {
            return join.ends[0].columns == join.ends[1].columns &&
                   known.insert(joinKey(universe, join.text)).second;
        });
    };
    add(detectJoins(universe, connection, {tables, JoinStrategy::namesOfKeys}));
    declared.Add(universe, connection, tables);
    add(declared.joins);
}

}  // namespace

std::vector<JoinValues> detectJoins(const Universe& universe, Connection& connection,
                                    const JoinSearch& search) {
    if (search.strategy == JoinStrategy::none || search.tables.empty()) return {};
    auto findBy = [&](auto&& way) { return findJoins(universe, search.tables, connection, way); };
    bool isExternal = search.strategy == JoinStrategy::external;
    bool isByNames = !isExternal && search.strategy != JoinStrategy::foreignKeys;
    std::vector<JoinValues> joins = isExternal ? findBy(ExternalSearch(universe, connection))
                                    : search.strategy == JoinStrategy::namesOfKeys
                                        ? findBy(KeyNameSearch(universe))
                                    : isByNames ? findBy(NameSearch(universe, search.strategy))
                                                : findBy(KeySearch(universe, connection));
    DeclaredKeys declared;
    if (search.strategy == JoinStrategy::sameNames)
        addNamesakesOfKeys(universe, connection, search.tables, declared, joins);
    if (isByNames) leaveOutPartsOfKeys(universe, joins);
    if (isByNames && search.strategy != JoinStrategy::namesOfKeys)
        leaveOutSharedKeys(universe, connection, declared, joins);
    if (search.asksForCardinalities && !joins.empty()) {
        if (isByNames)
            leaveOutManyToMany(universe, connection, joins);
        else
            detectCardinalities(universe, connection, joins);
    }
    if (search.strategy == JoinStrategy::sameNames) leaveOutNeedless(universe, joins);
    return joins;
}

std::string joinByNamesOfKeys(const Universe& universe, ElementId table, ElementId other) {
    const std::string byWholeKey =
        joinByWholeKey(universe, *universe.Tables().Find(table), *universe.Tables().Find(other));
    if (!byWholeKey.empty()) return byWholeKey;
    const KeyNameSearch search(universe);
    for (const auto& [one, two] : {std::pair(table, other), std::pair(other, table)}) {
        for (const std::string& text : search.JoinsOf(*universe.Tables().Find(one))) {
            const std::array<JoinEnd, 2> ends = readJoinEnds(universe, text);
            if (ends[0].table == two || ends[1].table == two) return text;
        }
    }
    return "";
}

void detectCardinalities(const Universe& universe, Connection& connection, std::vector<JoinValues>& joins) {
    Universe joined;
    joined.Restore(universe.TakeSnapshot());
    for (const JoinValues& join : joins) joined.Joins().Add(join);
    CardinalityDetector detector(joined, connection);
    for (JoinValues& join : joins) join.cardinality = detector.DetectWithJoinsBeside(join);
}

Selection addJoins(Universe& universe, const std::vector<JoinValues>& detected) {
    Selection added;
    for (const JoinValues& join : detected) {
        JoinValues present = makeJoin(universe, join.text, join.cardinality);
        if (refersToOwnTable(present)) present = joinByAlias(universe, present);
        added.insert({ElementKind::join, universe.Joins().Add(std::move(present)).Id()});
    }
    return added;
}
