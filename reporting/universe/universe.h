#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "reporting/universe/business_elements.h"
#include "reporting/universe/element_list.h"
#include "reporting/universe/structure_elements.h"
#include "reporting/universe/universe_definition.h"

namespace reporting {

using Table = Element<TableValues>;
using Join = Element<JoinValues>;
using Context = Element<ContextValues>;
using Class = Element<ClassValues>;
using Object = Element<ObjectValues>;
using PredefinedCondition = Element<ConditionValues>;
using Note = Element<NoteValues>;
using Hierarchy = Element<HierarchyValues>;

using Selection = std::set<ElementReference>;

// The content of a universe at one moment. Snapshots share equal parts.
struct UniverseSnapshot {
    std::shared_ptr<const UniverseDefinition> definition;
    ElementList<TableValues>::State tables;
    ElementList<JoinValues>::State joins;
    ElementList<ContextValues>::State contexts;
    ElementList<ClassValues>::State classes;
    ElementList<ObjectValues>::State objects;
    ElementList<ConditionValues>::State conditions;
    ElementList<NoteValues>::State notes;
    ElementList<HierarchyValues>::State hierarchies;
    Selection selection;

    bool HasSameContent(const UniverseSnapshot& other) const;  // ignores the selection
};

// A semantic layer over a database: its tables and joins, and the classes of objects that users know. This is
// a pure model without files, connections or windows.
//
// Elements are read through their lists and changed by id:
//
//     universe.Tables().Modify(id, [](TableValues& values) { values.place = {3, 4}; });
//
// Changes of several elements, such as places in the class tree and removals, go through the functions below.
// Changes that a user can undo run inside a command of CommandHistory.
//
// Universes aren't thread-safe, not even for reading. Snapshots can be passed to other threads.
class Universe {
public:
    Universe();
    Universe(const Universe&) = delete;
    Universe& operator=(const Universe&) = delete;

    ElementList<TableValues>& Tables() { return tables; }
    const ElementList<TableValues>& Tables() const { return tables; }
    ElementList<JoinValues>& Joins() { return joins; }
    const ElementList<JoinValues>& Joins() const { return joins; }
    ElementList<ContextValues>& Contexts() { return contexts; }
    const ElementList<ContextValues>& Contexts() const { return contexts; }
    ElementList<ClassValues>& Classes() { return classes; }
    const ElementList<ClassValues>& Classes() const { return classes; }
    ElementList<ObjectValues>& Objects() { return objects; }
    const ElementList<ObjectValues>& Objects() const { return objects; }
    ElementList<ConditionValues>& Conditions() { return conditions; }
    const ElementList<ConditionValues>& Conditions() const { return conditions; }
    ElementList<NoteValues>& Notes() { return notes; }
    const ElementList<NoteValues>& Notes() const { return notes; }
    ElementList<HierarchyValues>& Hierarchies() { return hierarchies; }
    const ElementList<HierarchyValues>& Hierarchies() const { return hierarchies; }

    const UniverseDefinition& Definition() const { return *definition; }
    template <class Change>
    void ModifyDefinition(Change change) {
        auto changed = std::make_shared<UniverseDefinition>(*definition);
        change(*changed);
        if (*changed != *definition) definition = std::move(changed);
    }

    // Names of tables and columns compare by the rule of the database.
    bool IsSameName(std::string_view one, std::string_view other) const;
    const Table* FindTable(std::string_view name) const;
    const Table* FindTableOfAnyOwner(std::string_view name) const;        // "orders" finds public.orders
    const std::vector<TableColumn>& ColumnsOf(const Table& table) const;  // an alias has those of its table
    const TableColumn* FindColumn(const Table& table, std::string_view name) const;
    const Object* FindObject(std::string_view className, std::string_view objectName) const;
    const Object* FindObjectIn(ElementId classId, std::string_view name) const;
    const PredefinedCondition* FindConditionIn(ElementId classId, std::string_view name) const;

    // The class tree. Class 0 is the universe itself, which holds only classes. A place counts among the
    // elements of the same kind in the class; `last` is behind them all.
    static constexpr std::size_t last = static_cast<std::size_t>(-1);
    const std::vector<ElementId>& SubclassesOf(ElementId classId) const;
    std::vector<ElementId> ClassesInOrder() const;  // as a tree shows them, each before its subclasses
    const Class& AddClass(ClassValues values, ElementId parent = 0, std::size_t place = last);
    const Object& AddObject(ObjectValues values, ElementId classId, std::size_t place = last);
    const PredefinedCondition& AddCondition(ConditionValues values, ElementId classId,
                                            std::size_t place = last);
    void MoveClass(ElementId id, ElementId parent, std::size_t place = last);  // never into itself
    void MoveObject(ElementId id, ElementId classId, std::size_t place = last);
    void MoveCondition(ElementId id, ElementId classId, std::size_t place = last);

    // Removes elements with everything that depends on them, and all references to them: a table goes with
    // its aliases and their joins, a class with its contents, and a date with its periods. Details of removed
    // objects become dimensions. Many elements are removed as fast as one.
    void Remove(const Selection& elements);
    // Removes only these elements, also those of linked universes, and all references to them.
    void RemoveAlone(const Selection& gone);

    // Calls visit(ElementKind, list) for each kind of elements.
    template <class Visit>
    void VisitLists(Visit visit) {
        VisitListsOf(*this, visit);
    }
    template <class Visit>
    void VisitLists(Visit visit) const {
        VisitListsOf(*this, visit);
    }
    bool Exists(ElementReference element) const;
    Selection WithDependents(const Selection& elements) const;  // all that Remove removes
    Selection WithContents(const Selection& elements) const;    // including the contents of classes

    const Selection& Selected() const { return selection; }
    void Select(Selection selected) { selection = std::move(selected); }

    UniverseSnapshot TakeSnapshot() const;
    void Restore(const UniverseSnapshot& snapshot);

    // Whether the content differs from that which was last saved.
    bool IsModified() const;
    void MarkSaved();
    const UniverseSnapshot& Saved() const { return saved; }

    UniverseRevision revision;
    // Windows, zoom and lists as the user left them, by number. They are saved, but are no part of undo, and
    // don't count as a change.
    std::map<std::int32_t, std::string> view;

private:
    template <class Self, class Visit>
    static void VisitListsOf(Self& self, Visit visit) {
        visit(ElementKind::table, self.tables);
        visit(ElementKind::join, self.joins);
        visit(ElementKind::context, self.contexts);
        visit(ElementKind::classKind, self.classes);
        visit(ElementKind::object, self.objects);
        visit(ElementKind::condition, self.conditions);
        visit(ElementKind::note, self.notes);
        visit(ElementKind::hierarchy, self.hierarchies);
    }

    void RequireOwnClass(ElementId id) const;
    void ForgetReferencesTo(const Selection& gone);
    std::vector<ElementId>& Siblings(ClassValues& values, ElementKind kind);
    void Attach(ElementKind kind, ElementId id, ElementId classId, std::size_t place);
    void Detach(ElementKind kind, ElementId id, ElementId classId);

    std::shared_ptr<const UniverseDefinition> definition;
    ElementList<TableValues> tables;
    ElementList<JoinValues> joins;
    ElementList<ContextValues> contexts;
    ElementList<ClassValues> classes;
    ElementList<ObjectValues> objects;
    ElementList<ConditionValues> conditions;
    ElementList<NoteValues> notes;
    ElementList<HierarchyValues> hierarchies;
    Selection selection;
    UniverseSnapshot saved;

    // An index of tables by their names without owners, for the state indexedTables.
    mutable ElementList<TableValues>::State indexedTables;
    mutable std::unordered_multimap<std::string, ElementId> tablesWithOwner;
};

}  // namespace reporting
