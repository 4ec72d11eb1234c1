#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/totals.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Texts of objects and conditions may name others: @Select(Class\Object) stands for the SELECT text of an
// object, @Where(Class\Name) for the WHERE text of an object or a condition.
struct ItemReference {
    std::size_t start = 0;
    std::size_t length = 0;
    bool isWhere = false;
    ElementReference item;  // without an id: nothing in the universe has this name
};

// Class\Name, as references have it; empty: the item doesn't exist.
std::string pathOfItem(const Universe& universe, ElementReference item);
// An object; conditions only where @Where looks for them. Without an id: there is none.
ElementReference findItem(const Universe& universe, std::string_view path, bool isWhere = false);

std::vector<ItemReference> findReferences(const Universe& universe, std::string_view text);

// The text with the SQL behind its references. One that leads nowhere or back to itself is a UniverseError
// that names it.
std::string expandReferences(const Universe& universe, std::string_view text);
// The same, but such a text stays as it is.
std::string expandIfWhole(const Universe& universe, std::string_view text);

// What belongs to a part of a text: to the whole, or to what a reference brought.
struct TextPart {
    std::size_t start = 0;
    std::size_t length = 0;
    std::vector<ElementId> tables{};  // that the user chose
    std::string where{};              // of a measure that was referred to
};

// What a query takes of an object or a condition, without references.
struct ItemSql {
    std::string select;                    // empty for conditions
    std::string where;                     // empty: no restriction
    std::vector<ElementId> tables;         // that the texts name, and those that the user chose beside them
    std::vector<TextPart> parts{};         // of the SELECT text, or of that of a condition
    std::vector<ElementId> restricting{};  // those of an object's WHERE text

    std::vector<ElementId> ChosenFor(const Total& total) const;
    std::string WhereFor(const Total& total) const;  // with that of each measure that brought it
};

ItemSql sqlOf(const Universe& universe, const ObjectValues& object);
ItemSql sqlOf(const Universe& universe, const ConditionValues& condition);

}  // namespace reporting
