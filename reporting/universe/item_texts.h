#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Calls visit(text) for each SQL text of a join, an object or a condition.
template <class Values, class Visit>
void visitTexts(Values& values, Visit visit) {
    if constexpr (requires { values.ends; }) visit(values.text);
    if constexpr (requires { values.select; }) {
        visit(values.select);
        visit(values.values.sql);
    }
    if constexpr (requires { values.where; }) visit(values.where);
}

// Calls visit(item, text) for each SQL text of objects and conditions.
template <class Visit>
void visitItemTexts(const Universe& universe, Visit visit) {
    auto visitAll = [&](ElementKind kind, const auto& items) {
        for (const auto* item : items)
            visitTexts(**item, [&](const std::string& text) {
                visit(ElementReference{kind, item->Id()}, text);
            });
    };
    visitAll(ElementKind::object, universe.Objects());
    visitAll(ElementKind::condition, universe.Conditions());
}

// Replaces the texts of the universe's own joins, objects and conditions by rewritten(element, text).
template <class Rewritten>
void rewriteTexts(Universe& universe, Rewritten rewritten) {
    std::vector<std::function<void()>> changes;  // made at the end, so that `rewritten` sees none of them
    auto rewriteAll = [&]<class Values>(ElementKind kind, ElementList<Values>& elements) {
        for (const Element<Values>* element : elements) {
            if (!element->IsOwn()) continue;
            const ElementId id = element->Id();
            Values values = **element;
            visitTexts(values, [&](std::string& text) {
                text = rewritten(ElementReference{kind, id}, text);
            });
            if (values != **element) changes.push_back([&elements, id, values] { elements.Put(values, id); });
        }
    };
    rewriteAll(ElementKind::join, universe.Joins());
    rewriteAll(ElementKind::object, universe.Objects());
    rewriteAll(ElementKind::condition, universe.Conditions());
    for (const auto& change : changes) change();
}

}  // namespace reporting
