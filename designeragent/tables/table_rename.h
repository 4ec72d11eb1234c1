#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

enum class LetterChange : std::uint8_t { asTyped, upper, lower };

// New names for tables: qualifier.owner.name. One table can get another name; of several, the qualifiers that
// they share change, and each keeps its own name.
class TableRename {
public:
    TableRename(const mavik::Universe& ofUniverse, std::vector<mavik::ElementId> renamed);

    bool IsOne() const { return tables.size() == 1; }

    // As the user has them. What isn't changed leaves each table its own part.
    struct Parts {
        std::string qualifier{}, owner{}, name{};
    };
    Parts parts;
    LetterChange letterCase = LetterChange::asTyped;

    std::map<mavik::ElementId, std::string> Names() const;  // for mavik::renameTables, which checks them

private:
    Parts PartsOf(mavik::ElementId table) const;

    const mavik::Universe& universe;
    std::vector<mavik::ElementId> tables;
    Parts shared;  // as they were
};
