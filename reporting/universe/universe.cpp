/*
 * Keeps the elements of a universe consistent while they are looked up, added, moved and removed.
 * A place in the class tree is stored twice, as the parent in the element and as an id in the
 * parent's list, so the functions that add and move change both through Attach and Detach. Removal
 * first collects dependents, then clears references, then drops the elements. Snapshots take the
 * state of all lists with the definition and the selection; undo and the check for unsaved changes
 * rest on them.
 */
#include "reporting/universe/universe.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "reporting/universe/element_references.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// A place behind the end is cut to the size, which is how `last` appends: place 5 in a list of 3
// inserts at 3. The cut comes before the conversion to a signed offset, which `last` wouldn't fit.
void insertAt(std::vector<ElementId>& ids, ElementId id, std::size_t place) {
    ids.insert(ids.begin() + std::ptrdiff_t(std::min(place, ids.size())), id);
}

}  // namespace

bool UniverseSnapshot::HasSameContent(const UniverseSnapshot& other) const {
    // Parts that snapshots share are equal at once. Only others are compared by content, so a
    // change that was reversed by hand counts as none.
    auto isSame = [](const auto& one, const auto& two) { return one == two || *one == *two; };
    return isSame(definition, other.definition) && isSame(tables, other.tables) &&
           isSame(joins, other.joins) && isSame(contexts, other.contexts) && isSame(classes, other.classes) &&
           isSame(objects, other.objects) && isSame(conditions, other.conditions) &&
           isSame(notes, other.notes) && isSame(hierarchies, other.hierarchies);
}

Universe::Universe() : definition(std::make_shared<const UniverseDefinition>()) {
    // Until this call `saved` has a null definition, which HasSameContent would dereference.
    MarkSaved();
}

bool Universe::IsSameName(std::string_view one, std::string_view other) const {
    if (definition->hasCaseSensitiveNames) return one == other;
    return one == other || platform::toLowerUnicode(one) == platform::toLowerUnicode(other);
}

const Table* Universe::FindTable(std::string_view name) const {
    // The exact spelling goes first: if both Orders and ORDERS exist, each is found by its own
    // name even where case is ignored.
    if (const Table* exact = tables.FindByName(name)) return exact;
    return definition->hasCaseSensitiveNames ? nullptr : tables.FindIgnoringCase(name);
}

const Table* Universe::FindTableOfAnyOwner(std::string_view name) const {
    // The index belongs to one state of the table list and is built anew once Save() gives another
    // one. Changes of tables therefore needn't update it, but this const method writes to members.
    if (indexedTables != tables.Save()) {
        indexedTables = tables.Save();
        tablesWithOwner.clear();
        for (const Table* table : tables) {
            std::vector<std::string> parts = splitTableName((*table)->name);
            // A table without an owner isn't indexed, so this search doesn't find it; FindTable
            // does, by its full name.
            if (parts.size() > 1)
                tablesWithOwner.emplace(platform::toLowerUnicode(parts.back()), table->Id());
        }
    }
    auto [from, to] = tablesWithOwner.equal_range(platform::toLowerUnicode(name));
    // Keys are in lower case whatever the database's rule, so they only give candidates. With
    // case-sensitive names, "orders" reaches public.ORDERS here, and IsSameName then rejects it.
    auto found = std::find_if(from, to, [&](const auto& entry) {
        return IsSameName(splitTableName((*tables.Find(entry.second))->name).back(), name);
    });
    return found == to ? nullptr : tables.Find(found->second);
}

const std::vector<TableColumn>& Universe::ColumnsOf(const Table& table) const {
    // If the table of an alias can't be found, the alias falls back on its own columns.
    const Table* base = table->IsAlias() ? tables.Find(table->aliasOf) : nullptr;
    return base ? (*base)->columns : table->columns;
}

const TableColumn* Universe::FindColumn(const Table& table, std::string_view name) const {
    const std::vector<TableColumn>& columns = ColumnsOf(table);
    // As with tables, an exact match wins over one that differs in case, wherever they stand in
    // the list.
    auto found = std::ranges::find(columns, name, &TableColumn::name);
    if (found == columns.end())
        found = std::ranges::find_if(
            columns, [&](const TableColumn& column) { return IsSameName(column.name, name); });
    return found == columns.end() ? nullptr : &*found;
}

const Object* Universe::FindObject(std::string_view className, std::string_view objectName) const {
    const Class* owner = classes.FindByName(className);
    return owner ? FindObjectIn(owner->Id(), objectName) : nullptr;
}

const Object* Universe::FindObjectIn(ElementId classId, std::string_view name) const {
    return objects.FindByName(name, classId);
}

const PredefinedCondition* Universe::FindConditionIn(ElementId classId, std::string_view name) const {
    return conditions.FindByName(name, classId);
}

const std::vector<ElementId>& Universe::SubclassesOf(ElementId classId) const {
    // The result is a reference, so an unknown class needs an empty list that outlives the call.
    static const std::vector<ElementId> none;
    if (classId == 0) return definition->classes;
    const Class* found = classes.Find(classId);
    return found ? (*found)->subclasses : none;
}

std::vector<ElementId> Universe::ClassesInOrder() const {
    // A stack in reverse order, so that the first class is on top. Take Sales with Orders and
    // Returns, followed by Staff: Sales is popped, Returns and Orders are pushed above Staff, and
    // the result is Sales, Orders, Returns, Staff.
    std::vector<ElementId> ordered, open(definition->classes.rbegin(), definition->classes.rend());
    while (!open.empty()) {
        ordered.push_back(open.back());
        open.pop_back();
        const std::vector<ElementId>& subclasses = SubclassesOf(ordered.back());
        open.insert(open.end(), subclasses.rbegin(), subclasses.rend());
    }
    return ordered;
}

const Class& Universe::AddClass(ClassValues values, ElementId parent, std::size_t place) {
    RequireOwnClass(parent);
    values.parent = parent;
    const Class& added = classes.Add(std::move(values));
    // Attaching comes second because the parent's list needs the id that Add gives out.
    Attach(ElementKind::classKind, added.Id(), parent, place);
    return added;
}

const Object& Universe::AddObject(ObjectValues values, ElementId classId, std::size_t place) {
    RequireOwnClass(classId);
    values.classId = classId;
    const Object& added = objects.Add(std::move(values));
    Attach(ElementKind::object, added.Id(), classId, place);
    return added;
}

const PredefinedCondition& Universe::AddCondition(ConditionValues values, ElementId classId,
                                                  std::size_t place) {
    RequireOwnClass(classId);
    values.classId = classId;
    const PredefinedCondition& added = conditions.Add(std::move(values));
    Attach(ElementKind::condition, added.Id(), classId, place);
    return added;
}

void Universe::MoveClass(ElementId id, ElementId parent, std::size_t place) {
    RequireOwnClass(parent);
    RequireOwnClass(id);
    // Goes from the new parent up to the root. Meeting the class on the way means that the target
    // is the class itself or lies inside it, and the move would cut a ring off from the tree. This
    // is checked before anything changes.
    for (ElementId outer = parent; outer != 0; outer = (*classes.Find(outer))->parent) {
        if (outer == id) throw UniverseError("A class can't be moved into itself.");
    }
    // The old parent must be read before Modify overwrites it. The place counts without the moved
    // class: among 7, 8, 9, moving 7 to place 1 gives 8, 7, 9.
    Detach(ElementKind::classKind, id, (*classes.Find(id))->parent);
    classes.Modify(id, [&](ClassValues& values) { values.parent = parent; });
    Attach(ElementKind::classKind, id, parent, place);
}

void Universe::MoveObject(ElementId id, ElementId classId, std::size_t place) {
    RequireOwnClass(classId);
    ElementId before = 0;
    // Stores the new class and keeps the old one, whose list Detach still has to clear.
    objects.Modify(id, [&](ObjectValues& values) { before = std::exchange(values.classId, classId); });
    Detach(ElementKind::object, id, before);
    Attach(ElementKind::object, id, classId, place);
}

void Universe::MoveCondition(ElementId id, ElementId classId, std::size_t place) {
    RequireOwnClass(classId);
    ElementId before = 0;
    conditions.Modify(id, [&](ConditionValues& values) { before = std::exchange(values.classId, classId); });
    Detach(ElementKind::condition, id, before);
    Attach(ElementKind::condition, id, classId, place);
}

void Universe::RequireOwnClass(ElementId id) const {
    // Tested first, so that a class that is gone gets this message rather than the one about
    // linked universes.
    if (id != 0 && !classes.Find(id)) throw UniverseError("This class no longer exists.");
    if (!isOwnElement(id))
        throw UniverseError("This class comes from a linked universe and can be changed only there.");
}

bool Universe::Exists(ElementReference element) const {
    // The universe itself has no list and always exists. For other kinds, the list of that kind
    // decides.
    bool exists = element.kind == ElementKind::universe;
    VisitLists([&](ElementKind kind, const auto& list) {
        if (kind == element.kind) exists = list.Find(element.id) != nullptr;
    });
    return exists;
}

void Universe::Remove(const Selection& elements) {
    // All elements are checked before the first is removed, so a refused selection leaves the
    // universe unchanged.
    for (ElementReference element : elements) {
        if (!Exists(element)) throw UniverseError("This element no longer exists.");
        if (!isOwnElement(element.id))
            throw UniverseError("This comes from a linked universe and can be removed only there.");
    }
    RemoveAlone(WithDependents(elements));
}

void Universe::RemoveAlone(const Selection& gone) {
    // References go first, while the elements that hold them can still be read and rewritten. The
    // other order would leave ids in the lists that lead nowhere for a time.
    ForgetReferencesTo(gone);
    VisitLists([&](ElementKind kind, auto& list) {
        // Ids are gathered for one call of Remove per list, and those that the list no longer has
        // are left out.
        std::unordered_set<ElementId> ids;
        for (ElementReference element : gone) {
            if (element.kind == kind && list.Find(element.id)) ids.insert(element.id);
        }
        if (!ids.empty()) list.Remove(ids);
    });
    std::erase_if(selection, [&](ElementReference element) { return gone.contains(element); });
}

Selection Universe::WithContents(const Selection& elements) const {
    Selection all = elements;
    std::vector<ElementId> open;
    for (ElementReference element : elements) {
        if (element.kind == ElementKind::classKind) open.push_back(element.id);
    }
    while (!open.empty()) {
        const Class* found = classes.Find(open.back());
        open.pop_back();
        if (!found) continue;
        const ClassValues& values = **found;
        for (ElementId object : values.objects) all.insert({ElementKind::object, object});
        for (ElementId condition : values.conditions) all.insert({ElementKind::condition, condition});
        for (ElementId subclass : values.subclasses) {
            // Only a subclass that is new to the result is opened. One that was passed in is
            // already waiting in `open`, so no class is opened twice.
            if (all.insert({ElementKind::classKind, subclass}).second) open.push_back(subclass);
        }
    }
    return all;
}

// The elements and all that depends on them.
Selection Universe::WithDependents(const Selection& elements) const {
    Selection all = WithContents(elements);
    auto isGone = [&](ElementId table) { return all.contains({ElementKind::table, table}); };
    // Aliases are collected before joins, because the joins of an alias that goes must go too.
    for (const Table* table : tables) {
        if (isGone((*table)->aliasOf)) all.insert({ElementKind::table, table->Id()});
    }
    for (const Join* join : joins) {
        if (isGone((*join)->ends[0].table) || isGone((*join)->ends[1].table))
            all.insert({ElementKind::join, join->Id()});
    }
    // This runs after the contents of classes are in, so removing a class also takes objects
    // elsewhere that derive from its objects.
    for (const Object* object : objects) {
        if (all.contains({ElementKind::object, (*object)->derivedFrom}))
            all.insert({ElementKind::object, object->Id()});
    }
    return all;
}

void Universe::ForgetReferencesTo(const Selection& gone) {
    auto isGone = [&](ElementReference element) { return gone.contains(element); };
    auto forget = [&](auto& values) {
        // A reference to something removed becomes 0, and the others keep their ids.
        mapReferences(values, [&](ElementReference element) { return isGone(element) ? 0 : element.id; });
    };
    VisitLists([&](ElementKind kind, auto& list) {
        // The ids are collected first, as Put changes the list that the loop reads. Elements that
        // are going themselves are skipped, since RemoveAlone drops them next.
        std::vector<ElementId> changed;
        for (const auto* element : list) {
            if (!isGone({kind, element->Id()}) && refersTo(**element, isGone))
                changed.push_back(element->Id());
        }
        for (ElementId id : changed) {
            // Works on a copy and puts it back under the same id, so references to this element
            // stay valid.
            auto values = **list.Find(id);
            forget(values);
            list.Put(std::move(values), id);
        }
    });
    if (refersTo(*definition, isGone)) ModifyDefinition(forget);
}

std::vector<ElementId>& Universe::Siblings(ClassValues& values, ElementKind kind) {
    switch (kind) {
        case ElementKind::object: return values.objects;
        case ElementKind::condition: return values.conditions;
        // Stands for classes; the callers pass no kind other than class, object and condition.
        default: return values.subclasses;
    }
}

void Universe::Attach(ElementKind kind, ElementId id, ElementId classId, std::size_t place) {
    // The root holds only classes, so `kind` isn't looked at here.
    if (classId == 0) {
        ModifyDefinition([&](UniverseDefinition& values) { insertAt(values.classes, id, place); });
    } else {
        classes.Modify(classId, [&](ClassValues& values) { insertAt(Siblings(values, kind), id, place); });
    }
}

void Universe::Detach(ElementKind kind, ElementId id, ElementId classId) {
    if (classId == 0) {
        // Erasing an id that isn't in the list does nothing.
        ModifyDefinition([&](UniverseDefinition& values) { std::erase(values.classes, id); });
    } else {
        classes.Modify(classId, [&](ClassValues& values) { std::erase(Siblings(values, kind), id); });
    }
}

UniverseSnapshot Universe::TakeSnapshot() const {
    // The braces fill UniverseSnapshot by position, so this must follow the order of its members.
    // A new kind of element also needs its place in HasSameContent, Restore and VisitListsOf.
    return {definition,     tables.Save(),     joins.Save(), contexts.Save(),    classes.Save(),
            objects.Save(), conditions.Save(), notes.Save(), hierarchies.Save(), selection};
}

void Universe::Restore(const UniverseSnapshot& snapshot) {
    // `saved`, `view` and `revision` stay as they are. Going back to the state that was last saved
    // therefore makes IsModified false again.
    definition = snapshot.definition;
    tables.Restore(snapshot.tables);
    joins.Restore(snapshot.joins);
    contexts.Restore(snapshot.contexts);
    classes.Restore(snapshot.classes);
    objects.Restore(snapshot.objects);
    conditions.Restore(snapshot.conditions);
    notes.Restore(snapshot.notes);
    hierarchies.Restore(snapshot.hierarchies);
    selection = snapshot.selection;
}

bool Universe::IsModified() const {
    // Nothing has to set a flag on changes; the current state is compared with the saved one at
    // each call.
    return !TakeSnapshot().HasSameContent(saved);
}

void Universe::MarkSaved() {
    saved = TakeSnapshot();
}

}  // namespace reporting
