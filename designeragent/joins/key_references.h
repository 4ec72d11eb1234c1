#pragma once

#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "reporting/databases/cardinality_detector.h"

// The tables that columns refer to. Foreign keys declare them. Any other column refers to the table that it
// is named after, as film_id to the film_id or the id of films, or else to the only table whose key has its
// name. A key of several columns, such as year and team_id, needs all of them. If a table declares no key,
// its keys are id and the first other column with the name of a key, provided that the rows have different
// values.
class KeyReferences {
public:
    // Without names, only foreign keys count.
    KeyReferences(const reporting::Universe& usedUniverse, reporting::Connection& connection,
                  reporting::CardinalityDetector& usedDetector, bool goesByNames);

    // The joins of a table with the tables that it refers to. An alias refers to the same tables as its
    // original, and nothing refers to an alias.
    std::vector<reporting::JoinValues> JoinsOf(const reporting::Table& table) const;

private:
    using Columns = std::vector<std::string>;
    using Reference = std::array<reporting::JoinEnd, 2>;
    struct Key {
        const reporting::Table* table;
        Columns columns;
    };

    void ReadForeignKeys(reporting::Connection& connection);
    void FindKeys();
    std::vector<Key> UndeclaredKeysOf(const reporting::Table& table);
    void ReferByNames(const reporting::Table& table);
    const Key* FindKeyMeantBy(const reporting::TableColumn& column) const;
    bool HasWholeKey(const reporting::Table& table, const Key& key) const;

    const reporting::Universe& universe;
    reporting::CardinalityDetector& detector;
    std::vector<const reporting::Table*> tables;  // without aliases
    std::map<reporting::ElementId, std::vector<Reference>> references;
    std::set<std::pair<reporting::ElementId, std::string>> foreignColumns;
    std::vector<Key> keys;
};
