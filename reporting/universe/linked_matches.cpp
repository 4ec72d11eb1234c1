#include "reporting/universe/linked_matches.h"

#include <type_traits>

#include "platform/unicode_case.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"

namespace reporting {

namespace {

// What users know an element by.
template <class Values>
std::string knownName(const Universe& universe, ElementKind kind, const Element<Values>& element) {
    if constexpr (std::is_same_v<Values, JoinValues>)
        return joinKey(universe, element->text);
    else if constexpr (requires { element->classId; })
        return platform::toLowerUnicode(pathOfItem(universe, {kind, element.Id()}));
    else if constexpr (requires { element->name; })
        return platform::toLowerUnicode(element->name);
    else
        return "";
}

// What an element says, whatever its name. Empty: nothing that others wouldn't say too.
std::string contentOf(const Universe&, const TableValues& table) {
    std::string columns;
    for (const TableColumn& column : table.columns) columns += column.name + '\n';
    return columns;
}
std::string contentOf(const Universe& universe, const ObjectValues& object) {
    if (object.select.empty()) return "";
    return expandIfWhole(universe, object.select) + '\n' + expandIfWhole(universe, object.where);
}
std::string contentOf(const Universe& universe, const ConditionValues& condition) {
    return expandIfWhole(universe, condition.where);
}
std::string contentOf(const Universe&, const auto&) {
    return "";
}

}  // namespace

LinkedMatches::LinkedMatches(const Universe& universe, const Selection& elements, const Universe& linked) {
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            if (!elements.contains({kind, element->Id()})) continue;
            Known known{knownName(universe, kind, *element), contentOf(universe, **element)};
            namesBefore.emplace(kind, known.name);
            before[{kind, element->Id()}] = std::move(known);
        }
    });
    linked.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            Known known{knownName(linked, kind, *element), contentOf(linked, **element)};
            idsThere.emplace(Name(kind, known.name), element->Id());
            auto [sql, isNew] = idsBySql.emplace(Name(kind, known.content), element->Id());
            if (!isNew) sql->second = 0;
            there[{kind, element->Id()}] = std::move(known);
        }
    });
}

bool LinkedMatches::IsSame(ElementReference element, ElementId idThere, Numbering numbering) const {
    const Known& known = before.at(element);
    const Known& now = there.at({element.kind, idThere});
    if (known.name == now.name) return true;
    if (numbering == Numbering::other) return false;
    ElementId twin = FindByName(element);
    bool isKnownByName = element.kind == ElementKind::table && twin != 0;  // tables may have the same columns
    if (!isKnownByName && !known.content.empty() && known.content == now.content) return true;
    if (numbering == Numbering::same)  // unless it was made anew within the second that its origin tells
        return twin == 0 || known.content.empty() || there.at({element.kind, twin}).content != known.content;
    bool mayBeRenamed = numbering == Numbering::likely || element.kind == ElementKind::classKind ||
                        element.kind == ElementKind::context || element.kind == ElementKind::hierarchy;
    return mayBeRenamed && twin == 0 && !namesBefore.contains({element.kind, now.name});
}

ElementId LinkedMatches::FindByName(ElementReference element) const {
    auto found = idsThere.find({element.kind, before.at(element).name});
    return found == idsThere.end() ? 0 : found->second;
}

ElementId LinkedMatches::FindBySql(ElementReference element) const {
    const std::string& content = before.at(element).content;
    if (element.kind == ElementKind::table || content.empty()) return 0;
    auto found = idsBySql.find({element.kind, content});
    return found == idsBySql.end() ? 0 : found->second;
}

}  // namespace reporting
