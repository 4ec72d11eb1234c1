/*
 * Words the question that is asked before tables and joins of a universe are deleted. The selected
 * tables are first widened by their aliases. From these follow the joins that end at them, the
 * items whose SQL needs them and the contexts that contain the joins. Nothing is deleted here, and
 * an empty question means that neither users nor further aliases were found.
 */
#include "designeragent/structure/deletion.h"

#include <algorithm>
#include <set>

#include "platform/lists_in_words.h"
#include "reporting/universe/item_needs.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

static Selection itemsOf(const std::set<ElementId>& tables, const Universe& universe) {
    auto isGone = [&](ElementId table) { return tables.contains(table); };
    // A text counts if it lists one of the tables or if its SQL names one, as either may be the
    // sole trace of the use.
    return itemsThatNeed(universe, [&](const ItemText& text) {
        return std::ranges::any_of(text.tables, isGone) ||
               std::ranges::any_of(tablesIn(universe, text.text), isGone);
    });
}

// Selected tables and the aliases of selected tables, so that the callers treat both alike.
static std::set<ElementId> tablesWithAliases(const Universe& universe, const Selection& elements) {
    std::set<ElementId> tables;
    for (const Table* table : universe.Tables()) {
        if (elements.contains({ElementKind::table, table->Id()}) ||
            ((*table)->IsAlias() && elements.contains({ElementKind::table, (*table)->aliasOf})))
            tables.insert(table->Id());
    }
    return tables;
}

// "the object Region and 3 more"; empty: nothing uses them.
static std::string usersOf(const Universe& universe, const Selection& elements) {
    const std::set<ElementId> tables = tablesWithAliases(universe, elements);
    // A join goes with either of its tables, even if it isn't selected itself.
    std::set<ElementId> joins;
    for (const Join* join : universe.Joins()) {
        if (elements.contains({ElementKind::join, join->Id()}) || tables.contains((*join)->ends[0].table) ||
            tables.contains((*join)->ends[1].table))
            joins.insert(join->Id());
    }
    std::string user;
    std::size_t count = 0;
    // Keeps the first name and merely counts the rest, so the order of the loops decides who is
    // named: objects, then conditions, then contexts.
    auto take = [&](const std::string& name) {
        if (count++ == 0) user = name;
    };
    // With joins alone selected no item can lose a table, which saves the search through all the
    // SQL.
    if (!tables.empty()) {
        const Selection items = itemsOf(tables, universe);
        for (const Object* object : universe.Objects()) {
            if (items.contains({ElementKind::object, object->Id()})) take("the object " + (*object)->name);
        }
        for (const PredefinedCondition* condition : universe.Conditions()) {
            if (items.contains({ElementKind::condition, condition->Id()}))
                take("the condition " + (*condition)->name);
        }
    }
    for (const Context* context : universe.Contexts()) {
        // A context counts once, however many of its joins go.
        if (std::ranges::any_of((*context)->joins, [&](ElementId join) { return joins.contains(join); }))
            take("the context " + (*context)->name);
    }
    // With three users the first is named, followed by "and 2 more".
    return count > 1 ? user + " and " + std::to_string(count - 1) + " more" : user;
}

// The drawing may be larger than its window, so that not all of them are in sight.
static std::string textOfNames(const Universe& universe, const Selection& elements) {
    std::vector<std::string> names;
    for (const Table* table : universe.Tables())
        if (elements.contains({ElementKind::table, table->Id()})) names.push_back((*table)->name);
    for (const Join* join : universe.Joins())
        if (elements.contains({ElementKind::join, join->Id()})) names.push_back((*join)->text);
    return platform::namesText(names);
}

std::vector<std::string> aliasesGoingWith(const Universe& universe, const Selection& elements) {
    std::vector<std::string> aliases;
    for (ElementId table : tablesWithAliases(universe, elements))
        if (!elements.contains({ElementKind::table, table}))
            aliases.push_back((*universe.Tables().Find(table))->name);
    return aliases;
}

std::string questionBeforeDeleting(const Universe& universe, const Selection& elements) {
    const std::string users = usersOf(universe, elements);
    const std::vector<std::string> aliases = aliasesGoingWith(universe, elements);
    if (users.empty() && aliases.empty()) return "";
    // Counts what was selected, not the aliases that go with it.
    const bool isOne = elements.size() == 1;
    std::string text = "Delete " + textOfNames(universe, elements) + "?";
    if (!aliases.empty())
        text += (isOne ? " Its aliases go too: " : " Their aliases go too: ") + platform::namesText(aliases) +
                '.';
    if (!users.empty())
        text += (aliases.empty() && isOne ? " It is used by " : " They are used by ") + users + '.';
    return text;
}
