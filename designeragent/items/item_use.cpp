#include "designeragent/items/item_use.h"

#include <vector>

#include "designeragent/classes/tree_items.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/names.h"

using namespace reporting;

std::string textOfUse(const Universe& universe, const Selection& items) {
    std::vector<std::string> names;
    for (ElementReference item : itemsInUse(universe, items)) names.push_back(nameOf(universe, item));
    if (names.empty()) return "";
    return platform::namesText(names) + (names.size() > 1 ? " are" : " is") +
           " used by other objects, by a hierarchy or in SQL texts.";
}
