#include "reporting/universe/linked_elements.h"

#include <algorithm>
#include <type_traits>
#include <utility>

#include "reporting/universe/drawing_moves.h"
#include "reporting/universe/element_references.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_links.h"

namespace reporting {

namespace {

// Tables that joins connect. Those of the linked universe are apart from those that are here.
class ConnectedTables {
public:
    using Node = std::pair<bool, ElementId>;  // whether it comes, and its id there or here

    void Connect(Node one, Node other) { groups[GroupOf(one)] = GroupOf(other); }
    bool AreConnected(Node one, Node other) { return GroupOf(one) == GroupOf(other); }

private:
    Node GroupOf(Node node) {
        for (auto next = groups.find(node); next != groups.end() && next->second != node;
             next = groups.find(node))
            node = next->second;
        return node;
    }

    std::map<Node, Node> groups;
};

template <class Values>
void place(Values& values, const Element<Values>* present, std::optional<GridPoint> distance) {
    if constexpr (requires { values.TakeDrawing(values); }) {
        if (distance) {
            moveInDrawing(values, *distance);
        } else if (present) {
            values.TakeDrawing(**present);
        } else {
            values.TakeDrawing({});
        }
    }
}

}  // namespace

LinkedElements::LinkedElements(Universe& ownUniverse, const Universe& linkedUniverse, Links linksHere,
                               const std::map<ElementReference, ElementId>& known)
    : universe(ownUniverse), linked(linkedUniverse), links(std::move(linksHere)) {
    for (const auto& [element, there] : known) {
        before.insert(element);
        if (there != 0) formerIds.emplace(ElementReference{element.kind, there}, element.id);
    }
    FindSameTables();
    NameTables();
    GiveNames(ElementKind::classKind, linked.Classes(), universe.Classes());
    GiveNames(ElementKind::context, linked.Contexts(), universe.Contexts());
    GiveNames(ElementKind::hierarchy, linked.Hierarchies(), universe.Hierarchies());
}

ElementId LinkedElements::Here(ElementReference there) const {
    auto known = same.find(there);
    return known != same.end() ? known->second
                               : links.here.at(linkNumber(there.id)) << 16 | elementNumber(there.id);
}

std::string LinkedElements::NameOfTable(ElementId there) const {
    auto changed = tableNames.find(there);
    return changed != tableNames.end() ? changed->second : (*linked.Tables().Find(there))->name;
}

std::string LinkedElements::NameOfClass(ElementId there) const {
    auto given = givenNames.find({ElementKind::classKind, there});
    return given != givenNames.end() ? given->second : (*linked.Classes().Find(there))->name;
}

// Whether it comes from elsewhere, so that it stays whatever the linked universe says.
bool LinkedElements::IsForeign(ElementReference here) const {
    if (before.contains(here)) return false;
    return std::ranges::none_of(links.here,
                                [&](const auto& link) { return link.second == linkNumber(here.id); });
}

const Table* LinkedElements::FindForeignTable(const std::string& name) const {
    const Table* found = universe.FindTable(name);
    if (!found || IsForeign({ElementKind::table, found->Id()})) return found;
    return nullptr;
}

// Tables stay the same where joins of the linked universe have led to them until now. Joins that were drawn
// since must not lead them elsewhere.
void LinkedElements::KeepJoinedTables(std::map<ElementId, ElementId>& equal) {
    if (before.empty() || equal.empty()) return;
    auto formerId = [&](ElementReference there) {
        auto former = formerIds.find(there);
        return former == formerIds.end() ? 0 : former->second;
    };
    std::vector<std::pair<const Join*, const Join*>> joins;  // there and here
    for (const Join* join : linked.Joins()) {
        const ElementId former = formerId({ElementKind::join, join->Id()});
        const Join* present = former ? universe.Joins().Find(former) : findJoin(universe, (*join)->text);
        if (present) joins.emplace_back(join, present);
    }
    auto leadsTo = [](const Join* join, ElementId table) {
        return (*join)->ends[0].table == table || (*join)->ends[1].table == table;
    };
    auto isKept = [&](const Join* join, const Join* present, int end) {
        const ElementReference table{ElementKind::table, (*join)->ends[end].table},
            beside{ElementKind::table, (*join)->ends[1 - end].table};
        auto other = equal.find(table.id);
        if (other == equal.end() || formerId(table) || !leadsTo(present, other->second)) return false;
        if (formerId({ElementKind::join, join->Id()})) return true;
        // One that was here already is the same only between the same tables, whatever its text names.
        return leadsTo(present, formerId(beside) ? formerId(beside) : Here(beside));
    };
    for (bool isMore = true; isMore;) {  // one table may tell of the next
        isMore = false;
        for (const auto& [join, present] : joins) {
            for (int end : {0, 1}) {
                if (!isKept(join, present, end)) continue;
                auto kept = equal.extract((*join)->ends[end].table);
                same[{ElementKind::table, kept.key()}] = kept.mapped();
                isMore = true;
            }
        }
    }
}

void LinkedElements::FindSameTables() {
    std::map<ElementId, ElementId> equal;  // there and here
    for (const Table* table : linked.Tables()) {
        if ((*table)->IsAlias() || IsShared(table->Id())) continue;
        const Table* other = FindForeignTable((*table)->name);
        if (other && !(*other)->IsAlias()) equal[table->Id()] = other->Id();
    }
    KeepJoinedTables(equal);
    if (equal.empty()) return;
    ConnectedTables tables;
    auto there = [&](ElementId id) {
        return IsShared(id) ? ConnectedTables::Node(false, Here({ElementKind::table, id}))
                            : ConnectedTables::Node(true, id);
    };
    std::map<ElementId, ElementId> idsThere;
    for (const auto& [id, former] : formerIds) {
        if (id.kind == ElementKind::table) idsThere[former] = id.id;
    }
    auto here = [&](ElementId id) {
        auto coming = idsThere.find(id);
        return coming == idsThere.end() ? ConnectedTables::Node(false, id) : there(coming->second);
    };
    for (const Join* join : universe.Joins()) {
        if (connectsTables(**join) && !before.contains({ElementKind::join, join->Id()}))
            tables.Connect(here((*join)->ends[0].table), here((*join)->ends[1].table));
    }
    for (const Join* join : linked.Joins()) {
        if (connectsTables(**join))
            tables.Connect(there((*join)->ends[0].table), there((*join)->ends[1].table));
    }
    for (const auto& [table, other] : equal) {
        if (tables.AreConnected(there(table), {false, other}))
            roles[table] = other;
        else
            same[{ElementKind::table, table}] = other;
    }
}

// The universe's own texts may still name the alias that had it, so the name isn't free for another one.
bool LinkedElements::HadOtherName(const Table* known, const std::string& nameThere) const {
    return known && std::ranges::count(universe.Definition().namesThere,
                                       NameThere{ElementKind::table, known->Id(), nameThere}) > 0;
}

void LinkedElements::NameTables() {
    for (const Table* table : linked.Tables()) {
        ElementReference there{ElementKind::table, table->Id()};
        const std::string& name = (*table)->name;
        const Table* present = universe.Tables().Find(Here(there));
        if (same.contains(there) || (IsShared(table->Id()) && present)) {
            if ((*present)->name != name) tableNames[table->Id()] = (*present)->name;
            continue;
        }
        auto former = formerIds.find(there);
        const Table* known = former == formerIds.end() ? nullptr : universe.Tables().Find(former->second);
        bool isFree = !(*table)->IsAlias() || (!FindForeignTable(name) && !HadOtherName(known, name));
        if (isFree && !roles.contains(table->Id())) continue;
        bool isKept = known && !universe.IsSameName((*known)->name, name) &&
                      !FindForeignTable((*known)->name) && !linked.FindTable((*known)->name);
        tableNames[table->Id()] = isKept ? (*known)->name : FreeTableName(name);
    }
}

bool LinkedElements::IsGiven(const std::string& tableName) const {
    return std::ranges::any_of(
        tableNames, [&](const auto& given) { return universe.IsSameName(given.second, tableName); });
}

// "region3" when "region2" is taken.
std::string LinkedElements::FreeTableName(const std::string& name) const {
    std::string stem = name.substr(name.rfind('.') + 1);
    stem.erase(stem.find_last_not_of("0123456789") + 1);
    for (int number = 2;; ++number) {
        std::string digits = std::to_string(number);
        std::string free = std::string(firstCharacters(stem, longestName - digits.size())) + digits;
        if (!IsGiven(free) && !universe.FindTable(free) && !linked.FindTable(free)) return free;
    }
}

template <class Values>
void LinkedElements::GiveNames(ElementKind kind, const ElementList<Values>& coming,
                               const ElementList<Values>& present) {
    std::set<std::string> given;
    for (const Element<Values>* one : coming) {
        ElementReference there{kind, one->Id()};
        const std::string& name = (*one)->name;
        if (const Element<Values>* shared = present.Find(Here(there)); shared && IsShared(one->Id())) {
            if ((*shared)->name != name) givenNames[there] = (*shared)->name;
            continue;
        }
        auto isForeign = [&](const std::string& tried) {
            const Element<Values>* found = present.FindByName(tried);
            return found && IsForeign({kind, found->Id()});
        };
        if (!isForeign(name)) continue;
        std::string free = freeNameLike(name, [&](const std::string& tried) {
            return isForeign(tried) || coming.FindByName(tried) || given.contains(tried);
        });
        given.insert(free);
        givenNames[there] = free;
    }
}

// An alias that is gone there, but still named, must not become another one that has its name here.
std::string LinkedElements::WithoutNamesakes(const std::string& sql) const {
    const std::vector<SqlPiece> pieces = cutSql(sql);
    std::string changed;
    std::size_t copied = 0;
    for (const SqlPiece& piece : pieces) {
        if (piece.kind != SqlPiece::Kind::name || piece.parts.size() != 2 || findTableIn(linked, piece))
            continue;
        const std::string& name = piece.parts[0];
        const Table* other = FindForeignTable(name);
        bool isAlias = (other && (*other)->IsAlias()) || IsGiven(name);
        auto givesName = [&](const SqlPiece& one) {  // as "orders o" does in a query within the text
            return one.parts.size() == 1 && universe.IsSameName(one.parts[0], name);
        };
        if (!isAlias || std::ranges::any_of(pieces, givesName)) continue;
        changed += sql.substr(copied, piece.start - copied);
        changed += nameInSql(linked, {.name = "missing_" + name, .aliasOf = 1}, piece.parts[1]);
        copied = piece.start + piece.length;
    }
    return changed + sql.substr(copied);
}

std::string LinkedElements::TextHere(const std::string& sql) const {
    std::string text = replaceTables(linked, WithoutNamesakes(sql), tableNames);
    if (givenNames.empty()) return text;
    std::string changed;
    std::size_t copied = 0;
    for (const ItemReference& reference : findReferences(linked, text)) {
        std::string path = pathOfItem(linked, reference.item);
        if (path.empty()) continue;
        ElementId owner = reference.item.kind == ElementKind::condition
                              ? (*linked.Conditions().Find(reference.item.id))->classId
                              : (*linked.Objects().Find(reference.item.id))->classId;
        auto name = givenNames.find({ElementKind::classKind, owner});
        if (name == givenNames.end()) continue;
        std::size_t behindClass = (*linked.Classes().Find(owner))->name.size();
        changed += text.substr(copied, reference.start - copied);
        changed +=
            (reference.isWhere ? "@Where(" : "@Select(") + name->second + path.substr(behindClass) + ')';
        copied = reference.start + reference.length;
    }
    return changed + text.substr(copied);
}

ElementId LinkedElements::FindSameJoin(const JoinValues& join) const {
    std::string key = joinKey(universe, join.text);
    for (const Join* other : universe.Joins()) {
        const auto& ends = (*other)->ends;
        bool hasSameTables = std::ranges::all_of(join.ends, [&](const JoinEnd& end) {
            return end.table == ends[0].table || end.table == ends[1].table;
        });
        if (hasSameTables && IsForeign({ElementKind::join, other->Id()}) &&
            joinKey(universe, (*other)->text) == key)
            return other->Id();
    }
    return 0;
}

std::vector<NameThere> LinkedElements::NamesThere(const Selection& taken) const {
    std::vector<NameThere> names;
    linked.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>& list) {
        if constexpr (requires(Values values) { values.name; }) {
            for (const Element<Values>* element : list) {
                ElementReference there{kind, element->Id()}, here{kind, Here(there)};
                bool hasOther =
                    kind == ElementKind::table ? tableNames.contains(there.id) : givenNames.contains(there);
                if (hasOther && taken.contains(here)) names.push_back({kind, here.id, (*element)->name});
            }
        }
    });
    return names;
}

void LinkedElements::FollowNames(auto& values) const {
    if constexpr (requires { values.text; }) values.text = TextHere(values.text);
    if constexpr (requires { values.select; }) values.select = TextHere(values.select);
    if constexpr (requires { values.where; }) values.where = TextHere(values.where);
    if constexpr (requires { values.values.sql; }) values.values.sql = TextHere(values.values.sql);
}

Selection LinkedElements::Take(std::optional<GridPoint> distance) {
    Selection taken;
    auto take = [&]<class Values>(ElementKind kind, ElementList<Values>& list,
                                  const Element<Values>& element) {
        ElementReference there{kind, element.Id()};
        ElementId id = Here(there);
        if (same.contains(there) || (IsShared(element.Id()) && list.Find(id))) return;
        Values values = *element;
        mapReferences(values, [&](ElementReference other) { return Here(other); });
        FollowNames(values);
        if constexpr (std::is_same_v<Values, TableValues>) {
            auto role = roles.find(element->IsAlias() ? element->aliasOf : element.Id());
            if (role != roles.end()) values.aliasOf = role->second;
            if (!element->IsAlias() && values.IsAlias()) values.columns.clear();
            values.name = NameOfTable(element.Id());
        } else if constexpr (std::is_same_v<Values, JoinValues>) {
            if (ElementId other = FindSameJoin(values); other != 0) {
                same[there] = other;
                return;
            }
        } else if constexpr (requires { values.name; }) {
            if (auto name = givenNames.find(there); name != givenNames.end()) values.name = name->second;
        }
        auto former = formerIds.find(there);
        place(values, former == formerIds.end() ? nullptr : list.Find(former->second), distance);
        list.Put(std::move(values), id);
        taken.insert({kind, id});
    };
    linked.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>& source) {
        if (kind == ElementKind::note) return;
        universe.VisitLists([&](ElementKind, auto& list) {
            if constexpr (std::is_same_v<decltype(list), ElementList<Values>&>) {
                for (const Element<Values>* element : source) take(kind, list, *element);
            }
        });
    });
    return taken;
}

}  // namespace reporting
