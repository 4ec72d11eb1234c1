#include "designeragent/classes/class_tree.h"
#include "designeragent/catalogue/table_classes.h"

#include <algorithm>

#include "outside/mavik/universe/element_block.h"
#include "outside/mavik/universe/names.h"
#include "outside/mavik/universe/universe_error.h"

using namespace mavik;

static bool standsInTree(ElementReference element) {
    return element.kind == ElementKind::classKind || element.kind == ElementKind::object ||
           element.kind == ElementKind::condition;
}

ClassTree::ClassTree(UniverseDocument& treeDocument)
    : document(treeDocument),
      items(document.Universe()),
      subscription(document.Listen([this](DocumentChange change) {
          if (change != DocumentChange::contents) return;
          items.UniverseChanged();
          FollowSelection();
          ShowFormula();
      })) {}

static PasteTarget To(TreePlace classes, TreePlace items) {
    PasteTarget target;
    target.classes = classes;
    target.items = items;
    return target;
}

// ---- What is current and selected

void ClassTree::Show(TreeMode mode) {
    if (items.Mode() == mode) return;
    document.formula.Accept();
    ElementReference holder{ElementKind::classKind, ClassOf(Current())};
    items.Show(mode);
    if (onModeChange) onModeChange();
    if (Selected().empty() && items.Contains(holder)) Select(holder);
    ShowFormula();
}

// Undo and redo bring back what was selected then, which may need the other mode.
void ClassTree::FollowSelection() {
    if (Selected().empty()) {
        for (ElementReference element : document.Universe().Selected()) {
            if (element.kind == ElementKind::object) items.Show(TreeMode::objects);
            if (element.kind == ElementKind::condition) items.Show(TreeMode::conditions);
        }
        if (!Selected().empty() && onModeChange) onModeChange();
    }
    Selection selected = Selected();
    if (!selected.empty() && !selected.contains(current)) current = *selected.begin();
}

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

// Tables and joins that are selected stay so.
void ClassTree::Select(const Selection& selected, ElementReference newCurrent) {
    document.formula.Accept();
    Selection all = document.Universe().Selected();
    std::erase_if(all, standsInTree);
    all.insert(selected.begin(), selected.end());
    current = newCurrent;
    document.Select(std::move(all));
    ShowFormula();
}

ElementId ClassTree::ClassOf(ElementReference item) const {
    while (item.kind == ElementKind::object || item.kind == ElementKind::condition)
        item = items.ParentOf(item);
    return item.id;
}

// ---- New items

void ClassTree::Add(const std::string& name, const std::function<ElementReference(Universe&)>& add) {
    ElementReference added;
    document.Run(name, [&](Universe& universe) {
        added = add(universe);
        universe.Select({added});
        return true;
    });
    Select(added);
}

static std::size_t PlaceIn(const std::vector<ElementId>& siblings, ElementId id) {
    return std::size_t(std::ranges::find(siblings, id) - siblings.begin());
}

TreePlace ClassTree::BehindClass(const Class& before) const {
    return {before->parent, PlaceIn(document.Universe().SubclassesOf(before->parent), before.Id()) + 1};
}

// A new class follows the class of the current item.
TreePlace ClassTree::PlaceOfNewClass() const {
    const Class* current = document.Universe().Classes().Find(ClassOf(Current()));
    return current ? BehindClass(*current) : TreePlace();
}

// A new object or condition is the first of its class when that is the current item, else the next one.
TreePlace ClassTree::PlaceOfNewItem() const {
    ElementReference item = Current();
    const Class* holder = document.Universe().Classes().Find(ClassOf(item));
    if (!holder) return {};
    if (item.kind == ElementKind::classKind) return {item.id, 0};
    const auto& siblings = item.kind == ElementKind::object ? (*holder)->objects : (*holder)->conditions;
    return {holder->Id(), PlaceIn(siblings, item.id) + 1};
}

static std::string FreeClassName(const Universe& universe) {
    return freeNumberedName("Class",
                            [&](const std::string& name) { return universe.Classes().FindByName(name); });
}

void ClassTree::NewClass() {
    TreePlace place = PlaceOfNewClass();
    Add("New Class", [&](Universe& universe) -> ElementReference {
        const Class& added = universe.AddClass({.name = FreeClassName(universe)}, place.classId, place.place);
        return {ElementKind::classKind, added.Id()};
    });
}

void ClassTree::NewSubclass() {
    ElementId parent = ClassOf(Current());
    Add("New Subclass", [&](Universe& universe) -> ElementReference {
        const Class& added = universe.AddClass({.name = FreeClassName(universe)}, parent);
        return {ElementKind::classKind, added.Id()};
    });
}

bool ClassTree::CanHoldNewItems() const {
    ElementId id = ClassOf(Current());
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
    return std::ranges::all_of(items, [](ElementReference item) { return isOwnElement(item.id); });
}

static void checkOwn(const Selection& items) {
    if (!areOwn(items)) throw UniverseError("What comes from a linked universe can be changed only there.");
}

bool ClassTree::Rename(ElementReference item, std::string_view name) {
    std::string newName = withoutOuterBlanks(name);
    if (newName.empty() || newName == nameOf(document.Universe(), item)) return false;
    checkOwn({item});
    return document.Run("Rename", [&](Universe& universe) {
        renameElement(universe, item, checkName(universe, item, newName));
        return true;
    });
}

std::string ClassTree::QuestionBeforeDeleting(const std::string& commandName) const {
    const Universe& universe = document.Universe();
    Selection selected = Selected();
    const std::string them = commandName + (selected.size() > 1 ? " everything that is selected" : " it");
    for (ElementReference item : selected) {
        const Class* holder =
            item.kind == ElementKind::classKind ? universe.Classes().Find(item.id) : nullptr;
        if (!holder) continue;
        if ((*holder)->objects.empty() && (*holder)->conditions.empty() && (*holder)->subclasses.empty())
            continue;
        return "The class " + (*holder)->name + " isn't empty. " + them + " with all that it holds?";
    }
    Selection used = itemsInUse(universe);
    for (ElementReference item : selected) {
        if (!used.contains(item)) continue;
        return nameOf(universe, item) + " is used by other objects, by a hierarchy or in SQL texts. " + them +
               " all the same?";
    }
    return "";
}

// What becomes current when the selection is gone: the next item, else the one before, else the class.
ElementReference ClassTree::NeighbourOfSelection() const {
    Selection selected = Selected();
    TreeItems::Items order = items.InOrder();
    auto first = std::ranges::find_if(order, [&](ElementReference item) { return selected.contains(item); });
    if (first == order.end()) return TreeItems::root;
    const TreeItems::Items& siblings = items.ChildrenOf(items.ParentOf(*first));
    auto at = std::ranges::find(siblings, *first);
    auto stays = [&](ElementReference item) { return !selected.contains(item); };
    if (auto next = std::find_if(at, siblings.end(), stays); next != siblings.end()) return *next;
    if (at != siblings.begin()) return *(at - 1);
    return items.ParentOf(*first);
}

void ClassTree::Delete(const std::string& commandName) {
    Selection selected = Selected();
    if (selected.empty()) return;
    checkOwn(selected);
    ElementReference next = NeighbourOfSelection();
    document.formula.Clear();
    document.Run(commandName, [&](Universe& universe) {
        universe.Remove(selected);
        return true;
    });
    if (items.Contains(next)) {
        Select(next);
    } else {
        Select({}, TreeItems::root);
    }
}

std::string ClassTree::Cut() {
    cutBlock = Copy();
    Delete("Cut");
    return cutBlock;
}

std::string ClassTree::Copy() const {
    Selection selected = Selected();
    return selected.empty() ? "" : writeBlock(document.Universe(), selected);
}

void ClassTree::Paste(std::string_view block, bool isCurrentOpen) {
    PasteTarget target = To(PlaceOfNewClass(), PlaceOfNewItem());
    ElementReference item = Current();
    if (isCurrentOpen && item.kind == ElementKind::classKind) target.classes = {.classId = item.id};
    PasteInto("Paste", block, target);
}

void ClassTree::PasteInto(const std::string& name, std::string_view block, PasteTarget target) {
    target.bringsBack = block == cutBlock;
    Selection pasted;
    document.Run(name, [&](Universe& universe) {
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
        // Tables of the structure become classes here.
        pasted.merge(addClassesOfTables(universe, tables, target.classes));
        universe.Select(pasted);
        return true;
    });
    if (pasted.empty()) return;
    ElementReference first = *pasted.begin();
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
                    if constexpr (requires { values.isHidden; }) values.isHidden = hides;
                });
            }
        });
        return true;
    });
}

// ---- Drag and drop

PasteTarget ClassTree::TargetAt(DropPlace place) const {
    const Universe& universe = document.Universe();
    ElementReference item = place.item;
    const Class* holder = universe.Classes().Find(ClassOf(item));
    if (item.kind == ElementKind::object || item.kind == ElementKind::condition) {
        const auto& siblings = item.kind == ElementKind::object ? (*holder)->objects : (*holder)->conditions;
        return To(BehindClass(*holder), {holder->Id(), PlaceIn(siblings, item.id) + 1});
    }
    PasteTarget target = To({.classId = item.id}, {.classId = item.id, .place = 0});
    if (!place.row || *place.row == 0) {
        if (place.row) target.classes.place = 0;
        return target;
    }
    // Behind the item above, or behind all objects when that is a class.
    ElementReference above = items.ChildrenOf(item)[*place.row - 1];
    if (above.kind == ElementKind::classKind) {
        target.classes.place = PlaceIn(universe.SubclassesOf(item.id), above.id) + 1;
        target.items.place = Universe::last;
    } else {
        target.classes.place = 0;
        target.items.place =
            PlaceIn(above.kind == ElementKind::object ? (*holder)->objects : (*holder)->conditions,
                    above.id) +
            1;
    }
    return target;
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

namespace {

// Moves elements of one kind, one behind the other, to a place among those that stay.
template <class Move>
void MoveInOrder(const std::vector<ElementId>& siblings, TreePlace target,
                 const std::vector<ElementId>& moved, Move move) {
    std::size_t place = std::min(target.place, siblings.size());
    place -=
        std::size_t(std::count_if(siblings.begin(), siblings.begin() + std::ptrdiff_t(place),
                                  [&](ElementId id) { return std::ranges::find(moved, id) != moved.end(); }));
    for (ElementId id : moved) move(id, target.classId, place++);
}

// A name that the new class has already gets a number.
template <class List>
void GiveFreeName(List& list, ElementId id, ElementId classId) {
    std::string name = (*list.Find(id))->name;
    std::string freeName = freeNameLike(name, [&](const std::string& tried) {
        const auto* other = list.FindByName(tried, classId);
        return other && other->Id() != id;
    });
    if (freeName != name) list.Modify(id, [&](auto& values) { values.name = freeName; });
}

}  // namespace

// What stands under a selected item goes along with it: the content of a class by itself, details one by one.
ClassTree::MovedItems ClassTree::ItemsToMove() const {
    Selection selected = Selected();
    MovedItems moved;
    for (ElementReference item : items.InOrder()) {
        bool moves = selected.contains(item), isInMovedClass = false;
        for (ElementReference above = items.ParentOf(item); above != TreeItems::root;
             above = items.ParentOf(above)) {
            if (!selected.contains(above)) continue;
            moves = true;
            if (above.kind == ElementKind::classKind) isInMovedClass = true;
        }
        if (!moves || isInMovedClass) continue;
        if (item.kind == ElementKind::classKind) moved.classes.push_back(item.id);
        if (item.kind == ElementKind::object) moved.objects.push_back(item.id);
        if (item.kind == ElementKind::condition) moved.conditions.push_back(item.id);
    }
    return moved;
}

bool ClassTree::CanMoveTo(DropPlace place) const {
    Selection selected = Selected();
    if (!areOwn(selected)) return false;
    for (ElementReference at = place.item; at != TreeItems::root; at = items.ParentOf(at)) {
        if (selected.contains(at)) return false;
    }
    MovedItems moved = ItemsToMove();
    return TargetAt(place).items.classId != 0 || (moved.objects.empty() && moved.conditions.empty());
}

void ClassTree::MoveTo(DropPlace place) {
    if (!CanMoveTo(place)) return;
    PasteTarget to = TargetAt(place);
    auto [classes, objects, conditions] = ItemsToMove();
    document.Run("Move", [&](Universe& universe) {
        keepReferences(universe, [&] {
            MoveInOrder(
                universe.SubclassesOf(to.classes.classId), to.classes, classes,
                [&](ElementId id, ElementId parent, std::size_t at) { universe.MoveClass(id, parent, at); });
            if (to.items.classId == 0) return;
            ClassValues holder = **universe.Classes().Find(to.items.classId);
            MoveInOrder(holder.objects, to.items, objects,
                        [&](ElementId id, ElementId classId, std::size_t at) {
                            GiveFreeName(universe.Objects(), id, classId);
                            universe.MoveObject(id, classId, at);
                        });
            MoveInOrder(holder.conditions, to.items, conditions,
                        [&](ElementId id, ElementId classId, std::size_t at) {
                            GiveFreeName(universe.Conditions(), id, classId);
                            universe.MoveCondition(id, classId, at);
                        });
        });
        return true;
    });
}

// ---- Moving step by step

static bool isClass(ElementReference item) {
    return item.kind == ElementKind::classKind;
}

// Objects or conditions that leave their class at one end go on at the other end of the next one.
std::optional<ClassTree::DropPlace> ClassTree::BeginningOfClassBelow(ElementReference holder) const {
    std::size_t from = 0;
    for (ElementReference above = holder;; above = items.ParentOf(above)) {
        const TreeItems::Items& children = items.ChildrenOf(above);
        auto next = std::find_if(children.begin() + std::ptrdiff_t(from), children.end(), isClass);
        if (next != children.end()) return DropPlace{*next, 0};
        if (above == TreeItems::root) return std::nullopt;
        from = items.PlaceOf(above) + 1;
    }
}

std::optional<ClassTree::DropPlace> ClassTree::EndOfClassAbove(ElementReference holder) const {
    ElementReference above = items.ParentOf(holder);
    const std::size_t place = items.PlaceOf(holder);
    if (place > 0 && isClass(items.ChildrenOf(above)[place - 1])) {
        above = items.ChildrenOf(above)[place - 1];
        while (!items.ChildrenOf(above).empty() && isClass(items.ChildrenOf(above).back()))
            above = items.ChildrenOf(above).back();
    }
    if (above == TreeItems::root) return std::nullopt;
    const TreeItems::Items& children = items.ChildrenOf(above);
    return DropPlace{above, std::size_t(std::ranges::find_if(children, isClass) - children.begin())};
}

std::optional<ClassTree::DropPlace> ClassTree::PlaceOfStep(Step step) const {
    Selection selected = Selected();
    if (selected.empty() || !areOwn(selected)) return std::nullopt;
    const ElementReference parent = items.ParentOf(*selected.begin());
    const ElementKind kind = selected.begin()->kind;
    const TreeItems::Items& siblings = items.ChildrenOf(parent);
    std::size_t first = siblings.size(), last = 0;
    for (ElementReference item : selected) {
        if (items.ParentOf(item) != parent || item.kind != kind) return std::nullopt;
        first = std::min(first, items.PlaceOf(item));
        last = std::max(last, items.PlaceOf(item));
    }
    if (parent.kind == ElementKind::object) return std::nullopt;  // a detail stays with its object
    const bool areClasses = kind == ElementKind::classKind;
    const bool hasOneAbove = first > 0 && siblings[first - 1].kind == kind;
    const bool hasOneBelow = last + 1 < siblings.size() && siblings[last + 1].kind == kind;
    switch (step) {
        case Step::up:
            if (hasOneAbove) return DropPlace{parent, first - 1};
            return areClasses ? std::nullopt : EndOfClassAbove(parent);
        case Step::down:
            if (hasOneBelow) return DropPlace{parent, last + 2};
            return areClasses ? std::nullopt : BeginningOfClassBelow(parent);
        case Step::in:
            if (!areClasses || !hasOneAbove) return std::nullopt;
            return DropPlace{siblings[first - 1], items.ChildrenOf(siblings[first - 1]).size()};
        case Step::out:
            if (!areClasses || parent == TreeItems::root) return std::nullopt;
            return DropPlace{items.ParentOf(parent), items.PlaceOf(parent) + 1};
    }
    return std::nullopt;
}

// ---- The formula bar

void ClassTree::StoreText(ElementReference item, const std::string& text) {
    document.Run("Edit Text", [&](Universe& universe) {
        if (item.kind == ElementKind::object) {
            universe.Objects().Modify(item.id, [&](ObjectValues& values) { values.select = text; });
        } else {
            universe.Conditions().Modify(item.id, [&](ConditionValues& values) { values.where = text; });
        }
        return true;
    });
    ShowFormula();
}

void ClassTree::ShowFormula() {
    if (!ownsFormulaBar) return;
    const Universe& universe = document.Universe();
    ElementReference item = Current();
    if (item.kind != ElementKind::object && item.kind != ElementKind::condition)
        return document.formula.Clear();
    FormulaText::Subject subject;
    subject.stored = item.kind == ElementKind::object ? (*universe.Objects().Find(item.id))->select
                                                      : (*universe.Conditions().Find(item.id))->where;
    if (isOwnElement(item.id) && !document.isReadOnly)
        subject.store = [this, item](const std::string& text) { StoreText(item, text); };
    document.formula.Show(std::move(subject));
}
