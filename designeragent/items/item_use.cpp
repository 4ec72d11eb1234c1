#include "designeragent/items/item_use.h"

#include <vector>

#include "designeragent/classes/tree_items.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/names.h"

using namespace reporting;

static std::string withKind(const Universe& universe, ElementReference user) {
    if (user.kind == ElementKind::hierarchy)
        return "the hierarchy " + (*universe.Hierarchies().Find(user.id))->name;
    return (user.kind == ElementKind::condition ? "the condition " : "the object ") + nameOf(universe, user);
}

std::string textOfUse(const Universe& universe, const Selection& items) {
    const ItemUse use = useOf(universe, items);
    if (use.used.empty()) return "";
    std::vector<std::string> names, users;
    for (ElementReference item : use.used) names.push_back(nameOf(universe, item));
    for (ElementReference user : use.users) users.push_back(withKind(universe, user));
    return platform::namesText(names) + (names.size() > 1 ? " are" : " is") + " used by " +
           platform::namesText(users) + '.';
}
