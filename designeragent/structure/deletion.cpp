#include "designeragent/structure/deletion.h"

#include <algorithm>
#include <set>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/universe_error.h"

using namespace reporting;

static std::set<ElementId> tablesWithAliases(const Universe& universe, const Selection& elements) {
    std::set<ElementId> tables;
    for (const Table* table : universe.Tables()) {
        if (elements.contains({ElementKind::table, table->Id()}) ||
            ((*table)->IsAlias() && elements.contains({ElementKind::table, (*table)->aliasOf})))
            tables.insert(table->Id());
    }
    return tables;
}

template <class Values>
static bool needsOneOf(const std::set<ElementId>& tables, const Universe& universe, const Values& item) {
    try {
        return std::ranges::any_of(sqlOf(universe, item).tables,
                                   [&](ElementId table) { return tables.contains(table); });
    } catch (const UniverseError&) {
        return false;  // its text leads nowhere already
    }
}

std::string questionBeforeDeleting(const Universe& universe, const Selection& elements) {
    std::set<ElementId> tables = tablesWithAliases(universe, elements);
    std::set<ElementId> joins;
    for (const Join* join : universe.Joins()) {
        if (elements.contains({ElementKind::join, join->Id()}) || tables.contains((*join)->ends[0].table) ||
            tables.contains((*join)->ends[1].table))
            joins.insert(join->Id());
    }
    std::string user;
    std::size_t count = 0;
    auto take = [&](const std::string& name) {
        if (count++ == 0) user = name;
    };
    if (!tables.empty()) {
        for (const Object* object : universe.Objects()) {
            if (needsOneOf(tables, universe, **object)) take("the object " + (*object)->name);
        }
        for (const PredefinedCondition* condition : universe.Conditions()) {
            if (needsOneOf(tables, universe, **condition)) take("the condition " + (*condition)->name);
        }
    }
    for (const Context* context : universe.Contexts()) {
        if (std::ranges::any_of((*context)->joins, [&](ElementId join) { return joins.contains(join); }))
            take("the context " + (*context)->name);
    }
    if (count == 0) return "";
    std::string others = count > 1 ? " and " + std::to_string(count - 1) + " more" : "";
    return "What is selected is used by " + user + others + ". Delete it all the same?";
}
