#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

inline std::string& selectOf(ObjectValues& object) {
    return object.select;
}
inline std::string& whereOf(ObjectValues& object) {
    return object.where;
}
inline std::string& listSqlOf(ObjectValues& object) {
    return object.values.sql;
}
inline std::string& whereOfCondition(ConditionValues& condition) {
    return condition.where;
}

// Calls visit(item, text, textOf) for each SQL text of objects and conditions. textOf(values) returns the
// field of the text.
template <class Visit>
void visitItemTexts(const Universe& universe, Visit visit) {
    for (const Object* object : universe.Objects()) {
        ElementReference item{ElementKind::object, object->Id()};
        visit(item, (*object)->select, selectOf);
        visit(item, (*object)->where, whereOf);
        visit(item, (*object)->values.sql, listSqlOf);
    }
    for (const PredefinedCondition* condition : universe.Conditions())
        visit(ElementReference{ElementKind::condition, condition->Id()}, (*condition)->where,
              whereOfCondition);
}

inline void setText(Universe& universe, ElementReference item, std::string& (*textOf)(ObjectValues&),
                    std::string text) {
    universe.Objects().Modify(item.id, [&](ObjectValues& values) { textOf(values) = std::move(text); });
}
inline void setText(Universe& universe, ElementReference item, std::string& (*textOf)(ConditionValues&),
                    std::string text) {
    universe.Conditions().Modify(item.id, [&](ConditionValues& values) { textOf(values) = std::move(text); });
}

// Replaces the texts of the universe's own joins, objects and conditions by rewritten(element, text).
template <class Rewritten>
void rewriteTexts(Universe& universe, Rewritten rewritten) {
    std::vector<std::function<void()>> changes;  // made at the end, so that `rewritten` sees none of them
    for (const Join* join : universe.Joins()) {
        if (!join->IsOwn()) continue;
        std::string text = rewritten(ElementReference{ElementKind::join, join->Id()}, (*join)->text);
        if (text == (*join)->text) continue;
        changes.push_back([&universe, id = join->Id(), text] {
            universe.Joins().Modify(id, [&](JoinValues& values) { values.text = text; });
        });
    }
    visitItemTexts(universe, [&](ElementReference item, const std::string& sql, auto textOf) {
        if (!isOwnElement(item.id)) return;
        std::string text = rewritten(item, sql);
        if (text != sql)
            changes.push_back([&universe, item, textOf, text] { setText(universe, item, textOf, text); });
    });
    for (const auto& change : changes) change();
}

}  // namespace reporting
