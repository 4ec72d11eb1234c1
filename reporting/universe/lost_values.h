#pragma once

#include <tuple>
#include <type_traits>
#include <vector>

#include "reporting/universe/element_fields.h"
#include "reporting/universe/element_ids.h"
#include "reporting/universe/element_references.h"

namespace reporting {

template <class Values>
std::vector<std::vector<ElementId>> referencesOf(const Values& values) {
    std::vector<std::vector<ElementId>> references;
    visitReferences(values, [&](ElementKind, const auto& ids) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(ids)>>)
            references.push_back({ids});
        else
            references.push_back(ids);
    });
    return references;
}

// Adds what the whole values name and those that were left don't.
template <class Values>
void addLostReferences(Values& present, const Values& whole, const Values& left) {
    std::vector<std::vector<ElementId>> all = referencesOf(whole), kept = referencesOf(left);
    std::size_t place = 0;
    visitReferences(present, [&](ElementKind, auto& ids) {
        for (ElementId id : all[place]) {
            if (has(kept[place], id)) continue;
            if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(ids)>>)
                ids = ids == 0 ? id : ids;
            else if (!has(ids, id))
                ids.push_back(id);
        }
        ++place;
    });
}

// Gives values what they lost when others went: once they were whole, then this was left of them. What has
// been changed since stays.
template <class Values>
void giveBackLost(Values& present, const Values& whole, const Values& left) {
    auto giveBack = [&](const auto& field) {
        if (present.*field.member == left.*field.member) present.*field.member = whole.*field.member;
    };
    std::apply([&](const auto&... fields) { (giveBack(fields), ...); }, fieldsOf<Values>);
    addLostReferences(present, whole, left);
    if constexpr (std::is_same_v<Values, ObjectValues>) {
        if (present.qualification != Qualification::detail) present.detailOf = 0;
    }
}

}  // namespace reporting
