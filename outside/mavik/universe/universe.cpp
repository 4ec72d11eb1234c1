/*
 * Finds, adds, moves and removes a universe's elements and keeps the ids by which they refer to
 * each other in step. The class tree is held on two sides: a child names its class or parent, and
 * that one lists its children in order. Add and Move methods set the child's side themselves and
 * leave the list to Attach and Detach; Remove methods first clear references held by other
 * elements. Values are replaced rather than changed, so snapshots can share them, which Restore
 * and IsModified build on.
 */
#include "outside/mavik/universe/universe.h"

#include <algorithm>
#include <utility>

namespace mavik {

namespace {

void Drop(std::vector<ElementId>& ids, ElementId id) {
    std::erase(ids, id);
}

bool Holds(const std::vector<ElementId>& ids, ElementId id) {
    return std::ranges::find(ids, id) != ids.end();
}

// Changes only the elements that a test finds, since each change costs a copy.
template <class List, class Test, class Change>
void ModifyWhere(List& list, Test test, Change change) {
    // Ids are gathered first, so the walk over the list is finished before the first element is
    // modified.
    std::vector<ElementId> found;
    for (const auto* element : list) {
        if (test(**element)) found.push_back(element->Id());
    }
    for (ElementId id : found) list.Modify(id, change);
}

void InsertAt(std::vector<ElementId>& ids, ElementId id, std::size_t place) {
    // A place beyond the end appends: in {4, 7}, place 1 gives {4, id, 7} and place 9 gives {4, 7,
    // id}.
    ids.insert(ids.begin() + std::ptrdiff_t(std::min(place, ids.size())), id);
}

}  // namespace

bool UniverseSnapshot::HasSameContent(const UniverseSnapshot& other) const {
    // Shared pointers are compared first, so unchanged parts cost no walk through their values.
    // The selection is left out: it is restored with a snapshot but doesn't count as content.
    return (definition == other.definition || *definition == *other.definition) &&
           ElementList<TableValues>::AreEqual(tables, other.tables) &&
           ElementList<JoinValues>::AreEqual(joins, other.joins) &&
           ElementList<ContextValues>::AreEqual(contexts, other.contexts) &&
           ElementList<ClassValues>::AreEqual(classes, other.classes) &&
           ElementList<ObjectValues>::AreEqual(objects, other.objects) &&
           ElementList<ConditionValues>::AreEqual(conditions, other.conditions) &&
           ElementList<NoteValues>::AreEqual(notes, other.notes) &&
           ElementList<HierarchyValues>::AreEqual(hierarchies, other.hierarchies);
}

Universe::Universe() : definition(std::make_shared<const UniverseDefinition>()) {
    // Gives IsModified a state to compare with, so a new universe counts as unmodified.
    MarkSaved();
}

bool Universe::IsSameName(std::string_view one, std::string_view other) const {
    if (definition->hasCaseSensitiveNames) return one == other;
    return one == other || platform::toLowerUnicode(one) == platform::toLowerUnicode(other);
}

const Table* Universe::FindTable(std::string_view name) const {
    // An exact match wins even where case doesn't matter, so "City" and "CITY" can both be reached
    // when both exist.
    if (const Table* exact = tables.FindByName(name)) return exact;
    return definition->hasCaseSensitiveNames ? nullptr : tables.FindIgnoringCase(name);
}

const std::vector<Column>& Universe::ColumnsOf(const Table& table) const {
    // An alias shows the columns of its base table. If that can't be found, the table's own list
    // serves.
    const Table* base = table->IsAlias() ? tables.Find(table->aliasOf) : nullptr;
    return base ? (*base)->columns : table->columns;
}

const Column* Universe::FindColumn(const Table& table, std::string_view name) const {
    const std::vector<Column>& columns = ColumnsOf(table);
    auto found = std::ranges::find(columns, name, &Column::name);
    // The second search follows the universe's rule for letter case. The result points into the
    // table's present values, or its base table's for an alias, so don't keep it across a change
    // of that table.
    if (found == columns.end())
        found = std::ranges::find_if(columns,
                                     [&](const Column& column) { return IsSameName(column.name, name); });
    return found == columns.end() ? nullptr : &*found;
}

const Object* Universe::FindObject(std::string_view className, std::string_view objectName) const {
    const Class* owner = classes.FindByName(className);
    return owner ? FindObjectIn(owner->Id(), objectName) : nullptr;
}

const Object* Universe::FindObjectIn(ElementId classId, std::string_view name) const {
    // The same name may occur in several classes, so the class is tested too. Case must match
    // here, whatever the universe's setting for names is.
    return objects.FindNamed(
        name, [&](const Object& object) { return object->name == name && object->classId == classId; });
}

const Condition* Universe::FindConditionIn(ElementId classId, std::string_view name) const {
    return conditions.FindNamed(name, [&](const Condition& condition) {
        return condition->name == name && condition->classId == classId;
    });
}

const std::vector<ElementId>& Universe::SubclassesOf(ElementId classId) const {
    // The result is a reference, so an unknown class needs an empty list that outlives the call.
    static const std::vector<ElementId> none;
    // Id 0 stands for the top level, whose classes the definition lists.
    if (classId == 0) return definition->classes;
    const Class* found = classes.Find(classId);
    return found ? (*found)->subclasses : none;
}

const Class& Universe::AddClass(ClassValues values, ElementId parent, std::size_t place) {
    // Overrides what the caller's values say, so that the child's side agrees with the list it is
    // put into.
    values.parent = parent;
    const Class& added = classes.Add(std::move(values));
    Attach(ElementKind::classKind, added.Id(), parent, place);
    return added;
}

const Object& Universe::AddObject(ObjectValues values, ElementId classId, std::size_t place) {
    values.classId = classId;
    const Object& added = objects.Add(std::move(values));
    Attach(ElementKind::object, added.Id(), classId, place);
    return added;
}

const Condition& Universe::AddCondition(ConditionValues values, ElementId classId, std::size_t place) {
    values.classId = classId;
    const Condition& added = conditions.Add(std::move(values));
    Attach(ElementKind::condition, added.Id(), classId, place);
    return added;
}

void Universe::MoveClass(ElementId id, ElementId parent, std::size_t place) {
    // Climbs from the new parent to the top, since a class below itself would close a circle. With
    // 5 in 3 and 3 in 1, moving 1 into 5 meets 5, 3, then 1 and throws. The step upwards relies on
    // the body having found `outer`.
    for (ElementId outer = parent; outer != 0; outer = (*classes.Find(outer))->parent) {
        if (outer == id) throw UniverseError("A class can't be moved into itself.");
        if (!classes.Find(outer)) throw UniverseError("This class no longer exists.");
    }
    if (!classes.Find(id)) throw UniverseError("This class no longer exists.");
    // The old parent must be read before Modify overwrites it. Detaching first also means that
    // `place` counts without the class: in {4, 7, 9}, moving 4 to place 1 gives {7, 4, 9}.
    Detach(ElementKind::classKind, id, (*classes.Find(id))->parent);
    classes.Modify(id, [&](ClassValues& values) { values.parent = parent; });
    Attach(ElementKind::classKind, id, parent, place);
}

void Universe::MoveObject(ElementId id, ElementId classId, std::size_t place) {
    if (!objects.Find(id)) throw UniverseError("This object no longer exists.");
    // As with classes, the old class is left before classId changes, and `place` counts the
    // remaining objects.
    Detach(ElementKind::object, id, (*objects.Find(id))->classId);
    objects.Modify(id, [&](ObjectValues& values) { values.classId = classId; });
    Attach(ElementKind::object, id, classId, place);
}

void Universe::MoveCondition(ElementId id, ElementId classId, std::size_t place) {
    if (!conditions.Find(id)) throw UniverseError("This condition no longer exists.");
    Detach(ElementKind::condition, id, (*conditions.Find(id))->classId);
    conditions.Modify(id, [&](ConditionValues& values) { values.classId = classId; });
    Attach(ElementKind::condition, id, classId, place);
}

void Universe::RemoveTable(ElementId id) {
    // Aliases and joins are gathered before they are removed, because removing takes them out of
    // the very lists being walked.
    std::vector<ElementId> aliases, lostJoins;
    for (const Table* table : tables) {
        if ((*table)->aliasOf == id) aliases.push_back(table->Id());
    }
    // An alias can't do without its base table, so it goes first, together with its own joins.
    for (ElementId alias : aliases) RemoveTable(alias);
    for (const Join* join : joins) {
        if ((*join)->ends[0].table == id || (*join)->ends[1].table == id) lostJoins.push_back(join->Id());
    }
    for (ElementId join : lostJoins) RemoveJoin(join);
    // Objects and conditions outlive the table and only lose its id from their lists.
    auto usesTable = [&](const auto& values) { return Holds(values.tables, id); };
    auto forgetTable = [&](auto& values) { Drop(values.tables, id); };
    ModifyWhere(objects, usesTable, forgetTable);
    ModifyWhere(conditions, usesTable, forgetTable);
    tables.Remove(id);
    selection.erase({ElementKind::table, id});
}

void Universe::RemoveJoin(ElementId id) {
    // Contexts keep their other joins.
    ModifyWhere(
        contexts, [&](const ContextValues& values) { return Holds(values.joins, id); },
        [&](ContextValues& values) { Drop(values.joins, id); });
    joins.Remove(id);
    // The selection holds pairs of kind and id, because each kind counts its own numbers: a join
    // and a table may share one.
    selection.erase({ElementKind::join, id});
}

void Universe::RemoveClass(ElementId id) {
    const Class* found = classes.Find(id);
    if (!found) throw UniverseError("This class no longer exists.");
    // A copy is needed: each child removed below detaches itself and so replaces this class's
    // values, lists included, during the loops.
    ClassValues values = **found;
    for (ElementId subclass : values.subclasses) RemoveClass(subclass);
    for (ElementId object : values.objects) RemoveObject(object);
    for (ElementId condition : values.conditions) RemoveCondition(condition);
    Detach(ElementKind::classKind, id, values.parent);
    classes.Remove(id);
    selection.erase({ElementKind::classKind, id});
}

void Universe::RemoveObject(ElementId id) {
    if (!objects.Find(id)) throw UniverseError("This object no longer exists.");
    // Details of the object stay, but without it they have nothing to describe, so they become
    // dimensions of their own.
    ModifyWhere(
        objects, [&](const ObjectValues& values) { return values.detailOf == id; },
        [](ObjectValues& values) {
            values.detailOf = 0;
            values.qualification = Qualification::dimension;
        });
    ModifyWhere(
        hierarchies, [&](const HierarchyValues& values) { return Holds(values.objects, id); },
        [&](HierarchyValues& values) { Drop(values.objects, id); });
    ModifyWhere(
        tables, [&](const TableValues& values) { return Holds(values.incompatibleObjects, id); },
        [&](TableValues& values) { Drop(values.incompatibleObjects, id); });
    // The class must be read while the object still exists, so detaching comes before the removal.
    Detach(ElementKind::object, id, (*objects.Find(id))->classId);
    objects.Remove(id);
    selection.erase({ElementKind::object, id});
}

void Universe::RemoveCondition(ElementId id) {
    if (!conditions.Find(id)) throw UniverseError("This condition no longer exists.");
    ModifyWhere(
        tables, [&](const TableValues& values) { return Holds(values.incompatibleConditions, id); },
        [&](TableValues& values) { Drop(values.incompatibleConditions, id); });
    Detach(ElementKind::condition, id, (*conditions.Find(id))->classId);
    conditions.Remove(id);
    selection.erase({ElementKind::condition, id});
}

// Picks the child list of a class for a kind; whatever is neither object nor condition goes to the
// subclasses.
std::vector<ElementId>& Universe::Siblings(ClassValues& values, ElementKind kind) {
    switch (kind) {
        case ElementKind::object: return values.objects;
        case ElementKind::condition: return values.conditions;
        default: return values.subclasses;
    }
}

void Universe::Attach(ElementKind kind, ElementId id, ElementId classId, std::size_t place) {
    // The top level has no class element to modify; its list belongs to the definition.
    if (classId == 0) {
        ModifyDefinition([&](UniverseDefinition& values) { InsertAt(values.classes, id, place); });
    } else {
        classes.Modify(classId, [&](ClassValues& values) { InsertAt(Siblings(values, kind), id, place); });
    }
}

void Universe::Detach(ElementKind kind, ElementId id, ElementId classId) {
    if (classId == 0) {
        ModifyDefinition([&](UniverseDefinition& values) { Drop(values.classes, id); });
    } else {
        classes.Modify(classId, [&](ClassValues& values) { Drop(Siblings(values, kind), id); });
    }
}

UniverseSnapshot Universe::TakeSnapshot() const {
    // Each list hands out the same saved state until it changes, so a snapshot copies pointers
    // rather than elements.
    return {definition,     tables.Save(),     joins.Save(), contexts.Save(),    classes.Save(),
            objects.Save(), conditions.Save(), notes.Save(), hierarchies.Save(), selection};
}

void Universe::Restore(const UniverseSnapshot& snapshot) {
    // Pointers to elements that the snapshot lacks end here; those to elements in both states stay
    // valid. `saved` isn't touched, so IsModified still compares with the last saved state.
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
    // Compares content, not a flag, so undoing back to the saved state makes the universe
    // unmodified again.
    return !TakeSnapshot().HasSameContent(saved);
}

void Universe::MarkSaved() {
    saved = TakeSnapshot();
}

}  // namespace mavik
