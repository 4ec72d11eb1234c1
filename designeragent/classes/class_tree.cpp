/*
 * Carries out the commands of the class tree on a universe document, and keeps the current item,
 * the selection and the formula bar in step. The document holds the selection; the tree filters it
 * through items, which knows what the present mode shows. A command works out its place or target
 * from the current item, the selection or a drop place, and then changes the universe inside
 * document.Run. New and pasted items are then selected through Select, which also sets current and
 * fills the formula bar. Changes of the contents arrive through the subscription, which refreshes
 * the items before the selection is read again.
 */
#include "designeragent/classes/class_tree.h"

#include <algorithm>

#include "designeragent/catalogue/table_classes.h"
#include "designeragent/classes/moved_items.h"
#include "designeragent/items/select_text.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/element_block.h"
#include "reporting/universe/names.h"
#include "reporting/universe/universe_error.h"

using namespace reporting;

static bool standsInTree(ElementReference element) {
    return element.kind == ElementKind::classKind || element.kind == ElementKind::object ||
           element.kind == ElementKind::condition;
}

ClassTree::ClassTree(UniverseDocument& treeDocument)
    : document(treeDocument),
      items(document.Universe()),
      subscription(document.Listen([this](DocumentChange change) {
          // The order matters: Refresh drops lists that may name removed elements, ShowSelection
          // then settles the mode and the current item, and ShowFormula reads that item.
          if (change != DocumentChange::contents) return;
          items.Refresh();
          ShowSelection();
          ShowFormula();
      })) {}

// ---- What is current and selected

void ClassTree::Show(TreeMode mode) {
    if (items.Mode() == mode) return;
    document.formula.Accept();
    // The class is noted before the switch, because Current() no longer returns an object once the
    // tree shows conditions, or a condition once it shows objects.
    ElementReference holder{ElementKind::classKind, items.ClassOf(Current())};
    items.Show(mode);
    if (onModeChange) onModeChange();
    // A selected object isn't shown among the conditions, so Selected() can be empty now, and the
    // class takes over. A selected class is shown in both modes and stays selected.
    if (Selected().empty() && items.Contains(holder)) Select(holder);
    ShowFormula();
}

// Undo and redo restore the selection, which may need the other mode.
void ClassTree::ShowSelection() {
    if (Selected().empty()) {
        for (ElementReference element : document.Universe().Selected()) {
            // Uses items.Show instead of the method Show, which would accept the formula bar and
            // could replace the restored selection by a class. If objects and conditions are both
            // selected, the last one visited decides the mode.
            if (element.kind == ElementKind::object) items.Show(TreeMode::objects);
            if (element.kind == ElementKind::condition) items.Show(TreeMode::conditions);
        }
        if (!Selected().empty() && onModeChange) onModeChange();
    }
    Selection selected = Selected();
    if (!selected.empty() && !selected.contains(current)) current = *selected.begin();
}

// The field current may name an item that was deleted or that the mode hides, so it is checked at
// each call. The first selected item stands in for it, or the root if nothing is selected.
ElementReference ClassTree::Current() const {
    if (items.Contains(current)) return current;
    Selection selected = Selected();
    return selected.empty() ? TreeItems::root : *selected.begin();
}

Selection ClassTree::Selected() const {
    Selection selected;
    for (ElementReference element : document.Universe().Selected()) {
        if (items.Contains(element)) selected.insert(element);
    }
    return selected;
}

// Tables and joins stay selected.
void ClassTree::Select(const Selection& selected, ElementReference newCurrent) {
    document.formula.Accept();
    Selection all = document.Universe().Selected();
    // Works on the selection of the document, not on Selected(), so that objects or conditions
    // hidden by the present mode are dropped as well.
    std::erase_if(all, standsInTree);
    all.insert(selected.begin(), selected.end());
    current = newCurrent;
    document.Select(std::move(all));
    ShowFormula();
}

// ---- New items

void ClassTree::Add(const std::string& name, const std::function<ElementReference(Universe&)>& add) {
    ElementReference added;
    document.Run(name, [&](Universe& universe) {
        added = add(universe);
        universe.Select({added});
    });
    Select(added);
}

// A new class follows the class of the current item.
TreePlace ClassTree::PlaceOfNewClass() const {
    // Places count from 0: if the current item is in the second of three sibling classes, the
    // place is 2, between the second and the third.
    ElementId holder = items.ClassOf(Current());
    return holder ? placeBehind(document.Universe(), {ElementKind::classKind, holder}) : TreePlace();
}

// A new object or condition comes behind the current one, or first in the current class.
TreePlace ClassTree::PlaceOfNewItem() const {
    ElementReference item = Current();
    if (item == TreeItems::root) return {};
    if (item.kind == ElementKind::classKind) return {item.id, 0};
    return placeBehind(document.Universe(), item);
}

// A class name is tried without naming a parent class, while objects and conditions look for a
// name that is free in their own class.
static std::string freeClassName(const Universe& universe) {
    return freeNumberedName("Class",
                            [&](const std::string& name) { return universe.Classes().FindByName(name); });
}

void ClassTree::NewClass() {
    TreePlace place = PlaceOfNewClass();
    Add("New Class", [&](Universe& universe) -> ElementReference {
        const Class& added = universe.AddClass({.name = freeClassName(universe)}, place.classId, place.place);
        return {ElementKind::classKind, added.Id()};
    });
}

void ClassTree::NewSubclass() {
    ElementId parent = items.ClassOf(Current());
    Add("New Subclass", [&](Universe& universe) -> ElementReference {
        const Class& added = universe.AddClass({.name = freeClassName(universe)}, parent);
        return {ElementKind::classKind, added.Id()};
    });
}

bool ClassTree::CanHoldNewItems() const {
    ElementId id = items.ClassOf(Current());
    return id != 0 && isOwnElement(id);
}

void ClassTree::NewObject() {
    TreePlace place = PlaceOfNewItem();
    if (place.classId == 0) throw UniverseError("Objects stand in a class. Choose one first.");
    Show(TreeMode::objects);
    Add("New Object", [&](Universe& universe) -> ElementReference {
        std::string name = freeNumberedName("Object", [&](const std::string& tried) {
            return universe.Objects().FindByName(tried, place.classId);
        });
        return {ElementKind::object, universe.AddObject({.name = name}, place.classId, place.place).Id()};
    });
}

void ClassTree::NewCondition() {
    TreePlace place = PlaceOfNewItem();
    if (place.classId == 0) throw UniverseError("Conditions stand in a class. Choose one first.");
    Show(TreeMode::conditions);
    Add("New Condition", [&](Universe& universe) -> ElementReference {
        std::string name = freeNumberedName("Condition", [&](const std::string& tried) {
            return universe.Conditions().FindByName(tried, place.classId);
        });
        return {ElementKind::condition,
                universe.AddCondition({.name = name}, place.classId, place.place).Id()};
    });
}

// ---- Changes

static bool areOwn(const Selection& items) {
    // Holds for an empty selection too, which is why CanDelete tests for that itself.
    return std::ranges::all_of(items, [](ElementReference item) { return isOwnElement(item.id); });
}

static void checkOwn(const Selection& items) {
    if (!areOwn(items)) throw UniverseError("What comes from a linked universe can be changed only there.");
}

bool ClassTree::Rename(ElementReference item, std::string_view name) {
    std::string newName = withoutOuterBlanks(name);
    // Comes before checkOwn, so leaving the name of a linked item unchanged returns false and
    // doesn't throw.
    if (newName.empty() || newName == nameOf(document.Universe(), item)) return false;
    checkOwn({item});
    document.Run("Rename", [&](Universe& universe) {
        renameElement(universe, item, checkName(universe, item, newName));
    });
    return true;
}

// The current item after the selection is deleted: the next item, else the previous one, else the parent.
ElementReference ClassTree::NeighbourOfSelection() const {
    Selection selected = Selected();
    TreeItems::Items order = items.InOrder();
    auto first = std::ranges::find_if(order, [&](ElementReference item) { return selected.contains(item); });
    if (first == order.end()) return TreeItems::root;
    const TreeItems::Items& siblings = items.ChildrenOf(items.ParentOf(*first));
    auto at = std::ranges::find(siblings, *first);
    auto stays = [&](ElementReference item) { return !selected.contains(item); };
    // With siblings A, B, C and D, and B and C selected, the search starts at B and ends at D.
    // With C and D selected nothing stays from C on, so B is taken. The sibling before the first
    // selected item can't be selected itself, and neither can the parent, since both come earlier
    // in the order of the tree.
    if (auto next = std::find_if(at, siblings.end(), stays); next != siblings.end()) return *next;
    if (at != siblings.begin()) return *(at - 1);
    return items.ParentOf(*first);
}

bool ClassTree::CanDelete() const {
    const Selection selected = Selected();
    return !selected.empty() && areOwn(selected);
}

void ClassTree::Delete(const std::string& commandName) {
    Selection selected = Selected();
    if (selected.empty()) return;
    checkOwn(selected);
    ElementReference next = NeighbourOfSelection();
    document.formula.Clear();
    document.Run(commandName, [&](Universe& universe) { universe.Remove(selected); });
    if (items.Contains(next)) {
        Select(next);
    } else {
        Select({}, TreeItems::root);
    }
}

std::string ClassTree::Cut() {
    const Universe& universe = document.Universe();
    const Selection selected = Selected();
    // The block is written before Delete, while the elements can still be read. Unlike Copy, it
    // includes the dependents of the selection. PasteInto compares a block with this text to
    // recognise a cut.
    lastCut = writeBlock(universe, universe.WithDependents(selected));
    Delete("Cut");
    return lastCut;
}

std::string ClassTree::Copy() const {
    Selection selected = Selected();
    return selected.empty() ? "" : writeBlock(document.Universe(), selected);
}

void ClassTree::Paste(std::string_view block, bool isCurrentOpen) {
    PasteTarget target;
    target.classes = PlaceOfNewClass();
    target.items = PlaceOfNewItem();
    ElementReference item = Current();
    if (isCurrentOpen && item.kind == ElementKind::classKind) target.classes = {.classId = item.id};
    PasteInto("Paste", block, target);
}

void ClassTree::PasteInto(const std::string& name, std::string_view block, PasteTarget target) {
    // The whole text is compared, so a block that was copied or comes from elsewhere doesn't ask
    // to keep its ids unless it equals the last cut.
    target.keepsIds = block == lastCut;
    Selection pasted;
    document.Run(name, [&](Universe& universe) {
        // Collects the tables that get a class: those named by takenTables, looked up before
        // pasteBlock changes the universe, and the newly pasted ones.
        std::vector<ElementId> tables;
        for (const std::string& taken : takenTables(universe, block))
            tables.push_back(universe.FindTable(taken)->Id());
        pasted = pasteBlock(universe, block, target);
        for (ElementReference element : pasted) {
            if (element.kind != ElementKind::table) continue;
            tables.push_back(element.id);
            universe.Tables().Modify(element.id, [](TableValues& values) { values.place.reset(); });
        }
        std::erase_if(pasted, [](ElementReference element) { return !standsInTree(element); });
        // Tables from the structure window become classes.
        pasted.merge(addClassesOfTables(universe, tables, target.classes));
        universe.Select(pasted);
    });
    if (pasted.empty()) return;
    ElementReference first = *pasted.begin();
    // The mode has to fit before Select runs, since Current() passes over an item that the tree
    // doesn't show, and the formula bar would then not get the text of the first pasted item.
    if (first.kind == ElementKind::object) Show(TreeMode::objects);
    if (first.kind == ElementKind::condition) Show(TreeMode::conditions);
    Select(pasted, first);
}

bool ClassTree::IsFirstHidden() const {
    Selection selected = Selected();
    return !selected.empty() && isHidden(document.Universe(), *selected.begin());
}

void ClassTree::ShowOrHide() {
    checkOwn(Selected());
    // The first item decides for all: with a visible first and a hidden second item, both are
    // hidden.
    bool hides = !IsFirstHidden();
    Selection changed = Selected();
    for (ElementReference item : Selected()) {
        if (item.kind != ElementKind::object) continue;
        for (ElementReference detail : items.ChildrenOf(item)) changed.insert(detail);
    }
    document.Run(hides ? "Hide" : "Show", [&](Universe& universe) {
        Selection all = universe.WithContents(changed);
        universe.VisitLists([&](ElementKind kind, auto& list) {
            for (ElementReference element : all) {
                if (element.kind != kind) continue;
                list.Modify(element.id, [&](auto& values) {
                    // The lambda is instantiated for the values of each kind of list. For a kind
                    // without isHidden it does nothing, where a plain assignment wouldn't compile.
                    if constexpr (requires { values.isHidden; }) values.isHidden = hides;
                });
            }
        });
    });
}

// ---- Moving and dropping

PasteTarget ClassTree::TargetAt(DropPlace place) const {
    return targetAt(document.Universe(), items, place);
}

void ClassTree::PasteAt(std::string_view block, DropPlace place) {
    PasteInto("Paste", block, TargetAt(place));
}

void ClassTree::AddObjectOf(const std::string& table, const std::string& column, DropPlace place) {
    TreePlace target = TargetAt(place).items;
    if (target.classId == 0) throw UniverseError("Objects stand in a class. Drop the column onto one.");
    Show(TreeMode::objects);
    Add("New Object", [&](Universe& universe) {
        const Table* owner = universe.FindTable(table);
        const TableColumn* selected = owner ? universe.FindColumn(*owner, column) : nullptr;
        if (!selected)
            throw UniverseError("This universe has no table " + table + " with a column " + column + ".");
        return ElementReference{ElementKind::object, addObjectOfColumn(universe, *owner, *selected, target)};
    });
}

bool ClassTree::CanMoveTo(DropPlace place) const {
    Selection selected = Selected();
    if (!areOwn(selected)) return false;
    // Walks from the drop place up to the root, so that a class can't go into itself or into
    // something below it.
    for (ElementReference at = place.item; at != TreeItems::root; at = items.ParentOf(at)) {
        if (selected.contains(at)) return false;
    }
    MovedItems moved = itemsToMove(items, selected);
    // Class id 0 is the top level, which takes classes but no objects or conditions. An object
    // whose class moves along isn't listed in moved and doesn't prevent the drop.
    return TargetAt(place).items.classId != 0 || (moved.objects.empty() && moved.conditions.empty());
}

void ClassTree::MoveTo(DropPlace place) {
    if (!CanMoveTo(place)) return;
    PasteTarget target = TargetAt(place);
    MovedItems moved = itemsToMove(items, Selected());
    document.Run("Move", [&](Universe& universe) { moveItems(universe, moved, target); });
}

std::optional<DropPlace> ClassTree::PlaceOfStep(TreeStep step) const {
    Selection selected = Selected();
    return areOwn(selected) ? placeOfStep(items, selected, step) : std::nullopt;
}

// ---- The formula bar

static const std::string& textOf(const Universe& universe, ElementReference item) {
    return item.kind == ElementKind::object ? (*universe.Objects().Find(item.id))->select
                                            : (*universe.Conditions().Find(item.id))->where;
}

void ClassTree::StoreText(ElementReference item, const std::string& text) {
    ObjectValues object;
    if (item.kind == ElementKind::object) {
        // Works on a copy outside the command, which then stores it whole. What takeSelectText and
        // findTypeOfNewText set in it is thus part of the same command as the text.
        object = **document.Universe().Objects().Find(item.id);
        takeSelectText(document.Universe(), object, text);
        findTypeOfNewText(document, object);
    }
    document.Run("Edit Text", [&](Universe& universe) {
        if (item.kind == ElementKind::object)
            universe.Objects().Modify(item.id, [&](ObjectValues& values) { values = object; });
        else
            universe.Conditions().Modify(item.id, [&](ConditionValues& values) { values.where = text; });
    });
    ShowFormula();
}

// Prepares the values as if the text had been stored, without changing the document. The returned
// check owns its copy, so it stays usable when the item changes or the tree goes away.
FormulaText::Check ClassTree::CheckOf(ElementReference item, const std::string& text) const {
    const Universe& universe = document.Universe();
    if (item.kind == ElementKind::object) {
        ObjectValues object = **universe.Objects().Find(item.id);
        takeSelectText(universe, object, text);
        return [object](const Universe& copy, Connection& connection) {
            return faultOf(copy, connection, object);
        };
    }
    ConditionValues condition = **universe.Conditions().Find(item.id);
    condition.where = text;
    return [condition](const Universe& copy, Connection& connection) {
        return faultOf(copy, connection, condition);
    };
}

void ClassTree::ShowFormula() {
    if (!ownsFormulaBar) return;
    const Universe& universe = document.Universe();
    ElementReference item = Current();
    if (item.kind != ElementKind::object && item.kind != ElementKind::condition)
        return document.formula.Clear();
    FormulaText::Subject subject;
    subject.stored = textOf(universe, item);
    if (isOwnElement(item.id) && !document.isReadOnly) {
        // The item is captured by value, so text stored later goes to the item that the bar
        // showed, not to the one that is current by then. For linked items and read-only documents
        // store and checkOf stay unset, and the bar gets just the text.
        subject.store = [this, item](const std::string& text) { StoreText(item, text); };
        subject.checkOf = [this, item](const std::string& text) { return CheckOf(item, text); };
    }
    document.formula.Show(std::move(subject));
}
