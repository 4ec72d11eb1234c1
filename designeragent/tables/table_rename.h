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
    TableRename(const reporting::Universe& ofUniverse, std::vector<reporting::ElementId> renamed);

    bool IsOne() const { return tables.size() == 1; }

    // As the user has them. What isn't changed leaves each table its own part.
    struct Parts {
        std::string qualifier{}, owner{}, name{};
    };
    Parts parts;
    LetterChange letterCase = LetterChange::asTyped;

    std::map<reporting::ElementId, std::string> Names()
        const;  // for reporting::renameTables, which checks them

private:
    Parts PartsOf(reporting::ElementId table) const;

    const reporting::Universe& universe;
    std::vector<reporting::ElementId> tables;
    Parts shared;  // as they were
};

// About the joins, objects and conditions that renameTables gives. Empty: there are none.
std::string textOfFormerNames(const reporting::Universe& universe, const reporting::Selection& elements);
