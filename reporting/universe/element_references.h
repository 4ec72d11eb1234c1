#pragma once

#include <algorithm>
#include <type_traits>
#include <vector>

#include "reporting/universe/business_elements.h"
#include "reporting/universe/structure_elements.h"
#include "reporting/universe/universe_definition.h"

// The fields in which elements refer to others by id. Removing, pasting and linking all use this list.
namespace reporting {

// Calls visit(kind, id) or visit(kind, ids) for each field. Ids of values that aren't const can be changed.
template <class Values, class Visit>
void visitReferences(Values& values, Visit visit) {
    using Plain = std::remove_const_t<Values>;
    if constexpr (std::is_same_v<Plain, TableValues>) {
        visit(ElementKind::table, values.aliasOf);
        visit(ElementKind::object, values.incompatibleObjects);
        visit(ElementKind::condition, values.incompatibleConditions);
    } else if constexpr (std::is_same_v<Plain, JoinValues>) {
        for (auto& end : values.ends) visit(ElementKind::table, end.table);
    } else if constexpr (std::is_same_v<Plain, ContextValues>) {
        visit(ElementKind::join, values.joins);
    } else if constexpr (std::is_same_v<Plain, ClassValues>) {
        visit(ElementKind::classKind, values.parent);
        visit(ElementKind::object, values.objects);
        visit(ElementKind::condition, values.conditions);
        visit(ElementKind::classKind, values.subclasses);
    } else if constexpr (std::is_same_v<Plain, ObjectValues>) {
        visit(ElementKind::classKind, values.classId);
        visit(ElementKind::object, values.detailOf);
        visit(ElementKind::object, values.derivedFrom);
        visit(ElementKind::table, values.tables);
    } else if constexpr (std::is_same_v<Plain, ConditionValues>) {
        visit(ElementKind::classKind, values.classId);
        visit(ElementKind::table, values.tables);
    } else if constexpr (std::is_same_v<Plain, HierarchyValues>) {
        visit(ElementKind::object, values.objects);
    } else if constexpr (std::is_same_v<Plain, UniverseDefinition>) {
        visit(ElementKind::classKind, values.classes);
    }
}

// Whether test(reference) holds for one of the elements that the values name.
template <class Values, class Test>
bool refersTo(const Values& values, Test test) {
    bool found = false;
    auto check = [&](ElementKind kind, ElementId id) { found = found || test({kind, id}); };
    visitReferences(values, [&](ElementKind kind, const auto& ids) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(ids)>>) {
            if (ids != 0) check(kind, ids);
        } else {
            for (ElementId id : ids) check(kind, id);
        }
    });
    return found;
}

// Replaces each id by map(reference); 0 removes it from a list.
template <class Values, class Map>
void mapReferences(Values& values, Map map) {
    visitReferences(values, [&](ElementKind kind, auto& ids) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(ids)>>) {
            if (ids != 0) ids = map({kind, ids});
        } else {
            for (ElementId& id : ids) id = map({kind, id});
            std::erase(ids, ElementId(0));
        }
    });
    if constexpr (std::is_same_v<Values, ObjectValues>) {
        if (values.qualification == Qualification::detail && values.detailOf == 0)
            values.qualification = Qualification::dimension;
    }
}

}  // namespace reporting
