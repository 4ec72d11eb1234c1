/*
 * Brings a universe's copies of linked elements in line with the linked universe. It first maps
 * the link numbers there to those here, on which all translation of ids rests. Then it settles the
 * names in `named`, a renamed copy of the linked universe, and takes the elements from that copy
 * with their ids and texts translated. Last come the copies that have no counterpart any more:
 * references move to elements of the same name, and the rest is removed unless it is a table still
 * in use. The steps build on each other's maps and sets, so their order matters.
 */
#include "reporting/universe/link_update.h"

#include <algorithm>
#include <iterator>
#include <type_traits>
#include <utility>
#include <vector>

#include "reporting/universe/element_references.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/linked_elements.h"
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/structure_elements.h"

namespace reporting {

std::uint32_t LinkUpdate::Run(std::optional<GridPoint> distance) {
    // Fills `links`, without which IdOf throws, and may change `number`, which IsMine compares
    // with.
    FindLinks();
    // NameTables asks FindOther, which reads `staying`, so this has to be known before any table
    // is named.
    FindStaying();
    named.Restore(linked.TakeSnapshot());
    NameTables();
    NameElements(named.Classes(), universe.Classes());
    NameElements(named.Contexts(), universe.Contexts());
    NameElements(named.Hierarchies(), universe.Hierarchies());
    // Has to precede Take, which puts the tables under their new names: the texts here can only be
    // matched with the tables while these have their former names.
    FollowTableNames();
    keepReferences(universe, [&] { Take(distance); });
    // Needs the copies that Take has just put into the universe, as it changes them in place.
    MakeAliases();
    // Every copy of this link that Take didn't record in `taken` counts as gone, so this can't run
    // earlier.
    ReplaceGone();
    TakeUppermostClasses();
    return number;
}

// ---- Links

void LinkUpdate::FindLinks() {
    const UniverseDefinition& there = linked.Definition();
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        const LinkedUniverse now{
            .name = there.name, .description = there.description, .origin = originOf(linked)};
        // Elements that the linked universe has itself carry link number 0 there, so key 0 leads
        // to this link. `number` changes along with it, and the lines below use the new one.
        links[0] = number = NumberOf(definition, now, number);
        for (const LinkedUniverse& inner : there.links) {
            // Inner links are matched by file, since each universe numbers its links by itself: 12
            // there may be 40 here.
            auto known = std::ranges::find(definition.links, inner.file, &LinkedUniverse::file);
            if (known == definition.links.end()) {
                const std::uint32_t free = freeLinkNumber(definition, inner);
                // Inserting may move the links in memory, so `known` is set again from the result.
                known = definition.links.insert(known, {.number = free, .file = inner.file, .broughtBy = {}});
            }
            if (!has(known->broughtBy, number)) known->broughtBy.push_back(number);
            // The first in `broughtBy` is in charge of the inner link. Any other only adopts its
            // number, and has to agree with its origin, since one set of copies can't follow two
            // versions.
            const bool isMine = known->broughtBy.front() == number;
            links[inner.number] = isMine ? NumberOf(definition, inner, known->number) : known->number;
            if (!isMine && known->origin != inner.origin) RefuseOtherVersion(inner.name);
        }
        for (LinkedUniverse& link : definition.links) {
            // The linked universe may have dropped an inner link since the last run. This link
            // then no longer counts as its bringer, and without another one the inner link goes
            // below.
            if (!IsBrought(link.number)) std::erase(link.broughtBy, number);
        }
        removeUnusedLinks(definition);
    });
}

// Updates a link. If the universe was created anew, its ids mean other elements, so the link gets a new
// number.
std::uint32_t LinkUpdate::NumberOf(UniverseDefinition& definition, const LinkedUniverse& now,
                                   std::uint32_t known) {
    // The link has to exist, as the result of the search is used unchecked.
    LinkedUniverse& link = *std::ranges::find(definition.links, known, &LinkedUniverse::number);
    // An empty origin on either side proves nothing, so the link keeps its number then.
    const bool isOther = link.origin != now.origin && !link.origin.empty() && !now.origin.empty();
    if (isOther) numberAnew(definition, link, now.origin);
    link.name = now.name;
    link.description = now.description;
    // Fills in an origin that was unknown. One that is known isn't overwritten by an empty one.
    if (link.origin.empty()) link.origin = now.origin;
    return link.number;
}

// For a universe that comes by another link as well.
void LinkUpdate::RefuseOtherVersion(const std::string& name) const {
    throw UniverseError("The universe " + linked.Definition().name + " uses another version of " + name +
                        " than this one.");
}

bool LinkUpdate::IsBrought(std::uint32_t link) const {
    // Compares with the numbers here, the values of the map, not with its keys.
    return std::ranges::any_of(links, [&](const auto& brought) { return brought.second == link; });
}

// Whether this link updates an element. If several links bring the same universe, the first one does.
bool LinkUpdate::IsMine(ElementId here) const {
    if (isOwnElement(here)) return false;
    const LinkedUniverse* link = findLink(universe, linkNumber(here));
    // Copies whose link is no longer in the definition count as well. After a link got a new
    // number, its former copies are in that state, and ReplaceGone has to find them to move
    // references to the new ones.
    return !link || link->number == number || link->broughtBy.front() == number;
}

ElementId LinkUpdate::IdOf(ElementId there) const {
    // The link's number goes above the lower 16 bits, the element's number stays: with links[0] ==
    // 5, element 7 of the linked universe is 5 * 65536 + 7 = 327687 here. A link number that
    // FindLinks didn't map throws.
    return links.at(linkNumber(there)) << 16 | elementNumber(there);
}

// ---- Names

// Tables that were removed there, but are used here.
void LinkUpdate::FindStaying() {
    std::set<ElementId> coming;
    for (const Table* table : linked.Tables()) coming.insert(IdOf(table->Id()));
    Selection gone;
    for (const Table* table : universe.Tables()) {
        // A table that was made anew there under the same name has another id, but isn't gone:
        // ReplaceGone leads its users to the new one.
        if (IsMine(table->Id()) && !coming.contains(table->Id()) && !linked.FindTable((*table)->name))
            gone.insert({ElementKind::table, table->Id()});
    }
    // Of the tables that are gone, only those that something remaining refers to keep their place,
    // and with it their name.
    staying = usedTables(universe, gone);
}

const Table* LinkUpdate::FindOther(const std::string& tableName) const {
    const Table* found = universe.FindTable(tableName);
    // A name is free for the linked universe if its present holder is a copy that this run updates
    // or removes. It is taken if the table is the universe's own, comes by another link or stays
    // because it is in use.
    const bool isOther =
        found && (!IsMine(found->Id()) || staying.contains({ElementKind::table, found->Id()}));
    return isOther ? found : nullptr;
}

std::string LinkUpdate::NameOfTable(const Table& table) {
    const ElementId here = IdOf(table.Id());
    if (!IsMine(here)) {
        // Another link updates this copy, so its name here is settled. If there is no copy, Take
        // refuses the universe later.
        const Table* known = universe.Tables().Find(here);
        return known ? (*known)->name : table->name;
    }
    const Table* other = FindOther(table->name);
    if (!other) return table->name;
    if (!table->IsAlias()) {
        // The coming table is to become an alias of the one here, which has to be a real table for
        // that.
        if ((*other)->IsAlias())
            throw UniverseError("The universe " + linked.Definition().name + " has the table " + table->name +
                                ", which is an alias here. Rename the alias first.");
        // Remembered for MakeAliases, by the id there, because aliases of this table there have to
        // find it too.
        bases[table.Id()] = other->Id();
    }
    return freeAliasName(named, table.Id(), [&](const std::string& name) { return FindOther(name); });
}

void LinkUpdate::NameTables() {
    // The loop runs over `linked` while `named` changes, so the names compared are those there.
    for (const Table* table : linked.Tables()) {
        TableValues values = **table;
        values.name = NameOfTable(*table);
        // Only names that differ get into `tableNames`. If it stays empty, TextHere can skip the
        // replacement.
        if (values.name == (*table)->name) continue;
        tableNames[table->Id()] = values.name;
        named.Tables().Put(std::move(values), table->Id());
    }
}

template <class Values>
void LinkUpdate::NameElements(ElementList<Values>& coming, const ElementList<Values>& present) {
    for (const Element<Values>* element : coming) {
        auto isTaken = [&](const std::string& name) {
            const Element<Values>*other = present.FindByName(name), *beside = coming.FindByName(name);
            // Names of copies that this run updates don't block, since they are about to be
            // replaced. Within the coming list, any element but this one does.
            return (other && !IsMine(other->Id())) || (beside && beside != element);
        };
        const ElementId here = IdOf(element->Id());
        const Element<Values>* known = IsMine(here) ? nullptr : present.Find(here);
        Values values = **element;
        // An element that another link updates keeps the name it has here, even if the linked
        // universe calls it something else.
        values.name = known ? (*known)->name : freeNameLike(values.name, isTaken);
        coming.Put(std::move(values), element->Id());
    }
}

// Updates the universe's own texts before the tables are renamed.
void LinkUpdate::FollowTableNames() {
    std::map<ElementId, std::string> names;
    for (const Table* table : named.Tables()) {
        const Table* known = universe.Tables().Find(IdOf(table->Id()));
        // Tables that come for the first time have no texts here that name them, and copies of
        // other links keep their names.
        if (known && IsMine(known->Id()) && (*known)->name != (*table)->name)
            names[known->Id()] = (*table)->name;
    }
    followTableNames(universe, names);
}

// A text of the linked universe with the names that elements have here.
std::string LinkUpdate::TextHere(const std::string& sql) const {
    const std::string missing = missingTable(linked, sql);
    // A text may name a table that the linked universe doesn't list. If that name belongs to an
    // alias here, the copied text would silently mean the alias's table, so the update stops.
    if (const Table* other = missing.empty() ? nullptr : FindOther(missing); other && (*other)->IsAlias())
        throw UniverseError("The universe " + linked.Definition().name + " names the table " + missing +
                            ", which it lacks. Here it would be another one.");
    // Both calls read the text against `linked`, where its names still hold. The new names come
    // from `tableNames` for tables and from `named` for items.
    return withPaths(linked, tableNames.empty() ? sql : replaceTables(linked, sql, tableNames),
                     [&](ElementReference item) { return pathOfItem(named, item); });
}

// ---- Elements

// Copies all elements of the linked universe except notes. Its connection, limits and other parameters aren't
// elements, and stay there.
void LinkUpdate::Take(std::optional<GridPoint> distance) {
    named.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>& coming) {
        if (kind == ElementKind::note) return;
        // The inner visit finds the list here that holds the same type as the coming one. The
        // other pairs are dropped when compiling.
        universe.VisitLists([&]<class Other>(ElementKind, ElementList<Other>& list) {
            if constexpr (std::is_same_v<Values, Other>) {
                for (const Element<Values>* element : coming) {
                    const ElementId here = IdOf(element->Id());
                    if (IsMine(here))
                        TakeElement({kind, here}, **element, list, distance);
                    else if (!list.Find(here))
                        RefuseOtherVersion(findLink(universe, linkNumber(here))->name);
                }
            }
        });
    });
}

// A table that this universe has itself becomes an alias of it. Otherwise queries would use joins of the
// linked universe.
void LinkUpdate::MakeAliases() {
    for (const Table* table : linked.Tables()) {
        // An alias there is looked up by its table. If film there becomes an alias of film here,
        // an alias f2 of film there leads straight to film here, not to another alias.
        auto base = bases.find((*table)->IsAlias() ? (*table)->aliasOf : table->Id());
        const ElementId here = IdOf(table->Id());
        if (base == bases.end() || !IsMine(here)) continue;
        TableValues values = **universe.Tables().Find(here);
        values.aliasOf = base->second;
        // As an alias it refers to the table here and keeps no columns of its own.
        values.columns.clear();
        universe.Tables().Put(std::move(values), here);
    }
}

template <class Values>
void LinkUpdate::TakeElement(ElementReference here, Values values, ElementList<Values>& list,
                             std::optional<GridPoint> distance) {
    // The ids still have the linked universe's numbers. After this, they refer to the copies here,
    // whether these have been taken yet or not.
    mapReferences(values, [&](ElementReference other) { return IdOf(other.id); });
    visitTexts(values, [&](std::string& text) { text = TextHere(text); });
    // Only elements that have a place in the drawing offer TakeDrawing.
    if constexpr (requires { values.TakeDrawing(values); }) {
        const Element<Values>* known = list.Find(here.id);
        if (distance)
            moveInDrawing(values, *distance);
        else
            values.TakeDrawing(known ? **known : Values());
    }
    list.Put(std::move(values), here.id);
    // ReplaceGone tells by this which copies are up to date.
    taken.insert(here);
}

template <class Values>
static std::string nameOf(const Universe& universe, const Element<Values>& element) {
    // Items are unique only together with their class, as in Film\Title. Elements without a name
    // are known by their join text.
    if constexpr (requires { element->classId; })
        return (*universe.Classes().Find(element->classId))->name + '\\' + element->name;
    else if constexpr (requires { element->name; })
        return element->name;
    else
        return joinKey(universe, element->text);
}

// Elements that were created anew have another id, but the same name.
void LinkUpdate::ReplaceGone() {
    Selection gone;
    std::map<ElementReference, ElementId> newIds;
    universe.VisitLists([&]<class Values>(ElementKind kind, ElementList<Values>& list) {
        std::vector<const Element<Values>*> missing;
        std::ranges::copy_if(list, std::back_inserter(missing), [&](const Element<Values>* element) {
            // Either the element was removed there, or it has another id now, for instance because
            // its link was renumbered.
            return IsMine(element->Id()) && !taken.contains({kind, element->Id()});
        });
        if (missing.empty()) return;
        std::map<std::string, ElementId> present;
        for (const Element<Values>* element : list) {
            // Only elements taken in this run can be successors. If two share a name, emplace
            // keeps the first.
            if (taken.contains({kind, element->Id()}))
                present.emplace(nameOf(universe, *element), element->Id());
        }
        for (const Element<Values>* element : missing) {
            // Elements with a successor are gone too. Just their references and drawing move on.
            gone.insert({kind, element->Id()});
            auto found = present.find(nameOf(universe, *element));
            if (found == present.end()) continue;
            // When link 5 became 9, element 7 goes from 327687 to 589831, if it is found by its
            // name.
            newIds[{kind, element->Id()}] = found->second;
            if constexpr (requires(Values values) { values.TakeDrawing(values); })
                list.Modify(found->second, [&](Values& values) { values.TakeDrawing(**element); });
        }
    });
    // References have to move before the removal. Otherwise removeGone would find the old tables
    // still in use and keep them beside their successors.
    followNewIds(universe, newIds);
    removeGone(universe, std::move(gone));
}

void LinkUpdate::TakeUppermostClasses() {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        // A class may have got a parent since the last run, and then no longer belongs in this
        // list.
        std::erase_if(definition.classes,
                      [&](ElementId id) { return (*universe.Classes().Find(id))->parent != 0; });
        for (ElementId id : linked.Definition().classes) {
            // Goes by the order there. Classes that are listed already aren't put in twice.
            if (IsMine(IdOf(id))) addMissing(definition.classes, {IdOf(id)});
        }
    });
}

}  // namespace reporting
