#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

enum class LetterChange : std::uint8_t { asTyped, upper, lower };

// Changes the names of tables, which are qualifier.owner.name. Several tables keep their own names, and only
// a shared qualifier or owner changes.
class TableRename {
public:
    TableRename(const reporting::Universe& ofUniverse, std::vector<reporting::ElementId> renamed);

    bool IsOne() const { return tables.size() == 1; }

    // The parts as edited. A part that isn't changed stays as it is in each table.
    struct Parts {
        std::string qualifier{}, owner{}, name{};
    };
    Parts parts;
    LetterChange letterCase = LetterChange::asTyped;

    // For reporting::renameTables, which checks them.
    std::map<reporting::ElementId, std::string> Names() const;

private:
    Parts PartsOf(reporting::ElementId table) const;

    const reporting::Universe& universe;
    std::vector<reporting::ElementId> tables;
    Parts shared;  // as they were
};

// A warning about the joins, objects and conditions that reporting::renameTables returns. Empty: there are
// none.
std::string textOfFormerNames(const reporting::Universe& universe, const reporting::Selection& elements);
