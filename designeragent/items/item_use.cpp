/*
 * Puts into sentences what stands in the way of two actions: which items are still used by others,
 * and what pasted items refer to that this universe lacks. Both functions return an empty text if
 * there is nothing to tell, so callers can test for that.
 */
#include "designeragent/items/item_use.h"

#include <set>
#include <vector>

#include "designeragent/classes/tree_items.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

static std::string withKind(const Universe& universe, ElementReference user) {
    // Hierarchies are looked up in their own list; users that are neither hierarchies nor
    // conditions are called objects.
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

std::string textOfMissing(const Universe& universe, const Selection& pasted) {
    // Sets, so that something missing from several texts is named once.
    std::set<std::string> references, columns;
    auto note = [&](const std::string& text) {
        // A reference whose item has the id 0 leads to nothing here. It is quoted just as the SQL
        // text has it.
        for (const ItemReference& reference : findReferences(universe, text))
            if (reference.item.id == 0) references.insert(text.substr(reference.start, reference.length));
        for (std::string& column : missingColumns(universe, text)) columns.insert(std::move(column));
    };
    // Includes what is inside pasted classes, since the SQL is in their objects and conditions.
    for (ElementReference item : universe.WithContents(pasted)) {
        if (item.kind == ElementKind::condition) note((*universe.Conditions().Find(item.id))->where);
        if (item.kind != ElementKind::object) continue;
        const ObjectValues& object = **universe.Objects().Find(item.id);
        for (const std::string* text : {&object.select, &object.where, &object.values.sql}) note(*text);
    }
    if (references.empty() && columns.empty()) return "";
    // Missing columns decide the advice even if references are missing too, because pasting more
    // items wouldn't supply them. This has to be settled before the merge below, which moves the
    // column names out of their set.
    const std::string advice = columns.empty()
                                   ? "Paste what is meant there as well, or change the SQL text."
                                   : "The tables here have other columns, so change the SQL text.";
    references.merge(columns);
    return "What was pasted can't be queried yet, as this universe doesn't have " +
           platform::namesText({references.begin(), references.end()}) + ". " + advice;
}
