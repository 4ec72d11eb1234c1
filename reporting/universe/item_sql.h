#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/totals.h"
#include "reporting/universe/universe.h"

namespace reporting {

// A reference in an SQL text: @Select(Class\Object) stands for the SELECT text of an object,
// @Where(Class\Name) for the WHERE text of an object or a condition.
struct ItemReference {
    std::size_t start = 0;
    std::size_t length = 0;
    bool isWhere = false;
    ElementReference item;  // without an id: nothing in the universe has this name
};

// Class\Name, as references have it; empty: the item doesn't exist.
std::string pathOfItem(const Universe& universe, ElementReference item);
// The object of a path, or with isWhere also a condition. Without an id: there is none.
ElementReference findItem(const Universe& universe, std::string_view path, bool isWhere = false);

std::vector<ItemReference> findReferences(const Universe& universe, std::string_view text);

// A text of one universe with the paths that its references have elsewhere. Where pathOf(item) is empty, the
// reference stays.
std::string withPaths(const Universe& universe, std::string text,
                      const std::function<std::string(ElementReference)>& pathOf);

// Whether a text can stand beside an operator without parentheses: a name, a value or one call.
bool isOperand(std::string_view sql);

// Replaces the references in a text by their SQL. Throws a UniverseError that names an unknown or circular
// reference.
std::string expandReferences(const Universe& universe, std::string_view text);
// The same, but a text with such references stays as it is.
std::string expandIfWhole(const Universe& universe, std::string_view text);

// Chosen tables and the restriction of a part of an expanded text: of the whole text, or of a reference in
// it.
struct TextPart {
    std::size_t start = 0;
    std::size_t length = 0;
    std::vector<ElementId> tables{};  // that the user chose
    std::string where{};              // of a measure that was referred to
};

// The expanded texts of an object or condition, and the tables that a query needs for them.
struct ItemSql {
    std::string select;                    // empty for conditions
    std::string where;                     // empty: no restriction
    std::vector<ElementId> tables;         // those in the texts and those that the user chose
    std::vector<TextPart> parts{};         // of the SELECT text, or of the text of a condition
    std::vector<ElementId> restricting{};  // the tables in an object's WHERE text

    std::vector<ElementId> ChosenFor(const Total& total) const;
    std::string WhereFor(const Total& total) const;  // also of the measures that it refers to
};

ItemSql sqlOf(const Universe& universe, const ObjectValues& object);
ItemSql sqlOf(const Universe& universe, const ConditionValues& condition);

}  // namespace reporting
