/*
 * Finds the items that need something, directly or through references to other items.
 * visitQueriedTexts passes on each SELECT and WHERE text; itemsThatNeed records who refers to whom
 * and which texts the given test accepts, and withUsers spreads the need along these references.
 */
#include "reporting/universe/item_needs.h"

#include <map>
#include <set>
#include <utility>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

using TextKey = std::pair<ElementReference, bool>;  // the item, and whether it is its WHERE text
using Users = std::map<TextKey, std::vector<TextKey>>;

// Adds the users of each text, their users and so on. A text is queued only when it is new in the
// set, so references in a circle come to an end.
std::set<TextKey> withUsers(const Users& users, std::set<TextKey> texts) {
    std::vector<TextKey> open(texts.begin(), texts.end());
    while (!open.empty()) {
        auto found = users.find(open.back());
        open.pop_back();
        if (found == users.end()) continue;
        for (const TextKey& user : found->second)
            if (texts.insert(user).second) open.push_back(user);
    }
    return texts;
}

// Measures keep their WHERE texts where others refer to them.
void addRestrictions(Users& users, const std::set<TextKey>& totals) {
    for (const TextKey& total : totals) {
        auto found = users.find(total);
        if (total.second || found == users.end()) continue;
        // Whoever uses the SELECT text of a total now also counts as a user of its WHERE text.
        // Adding an entry to the map leaves `found` valid, and the two keys differ, so the vector
        // isn't inserted into itself.
        std::vector<TextKey>& restricted = users[{total.first, true}];
        restricted.insert(restricted.end(), found->second.begin(), found->second.end());
    }
}

}  // namespace

void visitQueriedTexts(const Universe& universe, const std::function<void(const ItemText&)>& visit) {
    for (const Object* object : universe.Objects()) {
        const ElementReference item{ElementKind::object, object->Id()};
        visit({item, false, (*object)->select, (*object)->tables});
        visit({item, true, (*object)->where, (*object)->tables});
    }
    for (const PredefinedCondition* condition : universe.Conditions())
        visit({{ElementKind::condition, condition->Id()}, true, (*condition)->where, (*condition)->tables});
}

Selection itemsThatNeed(const Universe& universe, const std::function<bool(const ItemText&)>& isNeeded) {
    Users users;
    std::set<TextKey> needed, totals;
    visitQueriedTexts(universe, [&](const ItemText& text) {
        const TextKey key{text.item, text.isWhere};
        // The map runs backwards, from the text referred to towards the one that refers to it.
        for (const ItemReference& reference : findReferences(universe, text.text))
            users[{reference.item, reference.isWhere}].push_back(key);
        if (!findTotals(text.text).empty()) totals.insert(key);
        if (isNeeded(text)) needed.insert(key);
    });
    // Needs the references of all texts, so it comes after the visit. Users of totals are
    // included, as they compute totals themselves. If a measure's WHERE text is needed, an object
    // that refers only to its SELECT text is thereby found below.
    addRestrictions(users, withUsers(users, std::move(totals)));
    Selection items;
    // An item whose two texts are both needed appears once.
    for (const TextKey& text : withUsers(users, std::move(needed))) items.insert(text.first);
    return items;
}

}  // namespace reporting
