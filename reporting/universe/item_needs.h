#pragma once

#include <functional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// What an object selects, or how it or a condition restricts rows.
struct ItemText {
    ElementReference item;
    bool isWhere;
    const std::string& text;
    const std::vector<ElementId>& tables;  // that the user chose for the item
};
void visitQueriedTexts(const Universe& universe, const std::function<void(const ItemText&)>& visit);

// The objects and conditions with such a text, and all that refer to one by @Select and @Where, also through
// others. Each text is read once, however many refer to it.
Selection itemsThatNeed(const Universe& universe, const std::function<bool(const ItemText&)>& isNeeded);

}  // namespace reporting
