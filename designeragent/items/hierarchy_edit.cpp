/*
 * Edits copies of a universe's own hierarchies and leaves the universe alone until Store. Each
 * copy has a key that is valid only here, so new hierarchies can be addressed before they have an
 * id. Places are given as the item to go behind, and Item() stands both for the beginning of the
 * list and for "nothing was done". Add and Move pass each placed item on as the next place, which
 * keeps several items in order. The universe given to the constructor is read again later, so it
 * must outlive the edit.
 */
#include "designeragent/items/hierarchy_edit.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "reporting/universe/names.h"

using namespace reporting;

// Hierarchies of linked universes can't be changed here, so they are left out.
HierarchyEdit::HierarchyEdit(const Universe& ofUniverse)
    : areUsed(ofUniverse.Definition().usesHierarchies), universe(ofUniverse) {
    // Keys start at 1, so the 0 of a default Item matches no hierarchy.
    for (const reporting::Hierarchy* hierarchy : universe.Hierarchies()) {
        if (hierarchy->IsOwn())
            hierarchies.push_back({++lastKey, hierarchy->Id(), (*hierarchy)->name, (*hierarchy)->objects});
    }
    for (const Object* object : universe.Objects()) {
        if ((*object)->derivedFrom != 0) periodsOf[(*object)->derivedFrom].push_back(object->Id());
    }
    // Sorted once here, so that AddObject can insert the periods in this order as they are.
    for (auto& [date, periods] : periodsOf)
        std::ranges::sort(periods, {}, [&](ElementId id) { return (*universe.Objects().Find(id))->period; });
}

// The pointer leads into the vector, so it holds only until a hierarchy is inserted or erased.
HierarchyEdit::Hierarchy* HierarchyEdit::Find(int key) {
    auto found = std::ranges::find(hierarchies, key, &Hierarchy::key);
    return found == hierarchies.end() ? nullptr : &*found;
}

bool HierarchyEdit::Holds(ElementId object) const {
    return std::ranges::any_of(hierarchies,
                               [&](const Hierarchy& hierarchy) { return has(hierarchy.objects, object); });
}

HierarchyEdit::Items HierarchyEdit::InOrder() const {
    Items items;
    for (const Hierarchy& hierarchy : hierarchies) {
        items.push_back({hierarchy.key});
        for (ElementId object : hierarchy.objects) items.push_back({hierarchy.key, object});
    }
    return items;
}

// ---- Adding and removing

HierarchyEdit::Hierarchy& HierarchyEdit::Insert(Item behind, std::string name) {
    // An object as the place counts as its hierarchy, so a new hierarchy never splits another. An
    // unknown key, such as that of Item(), leads to the beginning.
    auto place = std::ranges::find(hierarchies, behind.hierarchy, &Hierarchy::key);
    place = place == hierarchies.end() ? hierarchies.begin() : place + 1;
    areUsed = true;
    return *hierarchies.insert(place, {.key = ++lastKey, .name = std::move(name)});
}

// Adds the periods of a date before it, the longest first.
HierarchyEdit::Item HierarchyEdit::AddObject(ElementId object, Item behind) {
    Hierarchy* hierarchy = Find(behind.hierarchy);
    // An object occurs at most once in a hierarchy. The empty item tells the caller that nothing
    // was added.
    if (!hierarchy || has(hierarchy->objects, object)) return {};
    auto& objects = hierarchy->objects;
    // A hierarchy itself as the place means before its first object. Otherwise the object to go
    // behind must be in this hierarchy.
    auto place = behind.object == 0 ? objects.begin() : std::ranges::find(objects, behind.object) + 1;
    std::vector<ElementId> added;
    // Periods that are already in the hierarchy stay where they are. For date 5 with the periods 6
    // and 7, of which 7 is present, 6 and 5 are inserted.
    if (auto periods = periodsOf.find(object); periods != periodsOf.end())
        std::ranges::copy_if(periods->second, std::back_inserter(added),
                             [&](ElementId period) { return !has(objects, period); });
    added.push_back(object);
    objects.insert(place, added.begin(), added.end());
    return {behind.hierarchy, object};
}

HierarchyEdit::Items HierarchyEdit::Add(const std::vector<ElementReference>& added, Item behind) {
    Items selected, known;
    for (ElementReference element : added) {
        Item item;
        if (element.kind == ElementKind::object) {
            item = AddObject(element.id, behind);
        } else if (const Class* source = universe.Classes().Find(element.id)) {
            // A class whose name is taken isn't added, but its existing hierarchy becomes the
            // place for what follows: an object next in the list goes to the front of it.
            auto same = std::ranges::find(hierarchies, (*source)->name, &Hierarchy::name);
            if (same != hierarchies.end()) {
                behind = {same->key};
                known.push_back(behind);
                continue;
            }
            item = {Insert(behind, (*source)->name).key};
            Item last = item;
            // An object that came in earlier as the period of a date is skipped, and the place
            // stays. If a class lists date 5 and then its year 6, adding 5 gives 6, 5, and the
            // turn of 6 changes nothing.
            for (ElementId object : (*source)->objects) {
                if (Item next = AddObject(object, last); next != Item()) last = next;
            }
        }
        if (item == Item()) continue;
        selected.push_back(item);
        behind = item;
    }
    return selected.empty() ? known : selected;
}

static std::string takenText(const std::string& name) {
    return "There is already a hierarchy with the name " + name + '.';
}

// Compares by name with the present hierarchies and reports the first clash only. Objects among
// the elements are passed over.
std::string HierarchyEdit::WhyNotAdded(const std::vector<ElementReference>& added) const {
    for (ElementReference element : added) {
        const Class* source =
            element.kind == ElementKind::classKind ? universe.Classes().Find(element.id) : nullptr;
        if (source && std::ranges::find(hierarchies, (*source)->name, &Hierarchy::name) != hierarchies.end())
            return takenText((*source)->name);
    }
    return {};
}

HierarchyEdit::Item HierarchyEdit::AddEmpty() {
    // Goes behind the last hierarchy. Until Rename gives it a name, Store leaves it out.
    return {Insert(hierarchies.empty() ? Item() : Item{hierarchies.back().key}, "").key};
}

void HierarchyEdit::Remove(const Items& removed) {
    for (Item item : removed) {
        Hierarchy* hierarchy = Find(item.hierarchy);
        if (hierarchy && item.object != 0) std::erase(hierarchy->objects, item.object);
    }
    // Only an item without an object takes away the whole hierarchy; one with an object has been
    // dealt with above.
    std::erase_if(hierarchies, [&](const Hierarchy& hierarchy) {
        return std::ranges::find(removed, Item{hierarchy.key}) != removed.end();
    });
    // Without any hierarchy left, the classes count as hierarchies again.
    if (hierarchies.empty()) areUsed = false;
}

void HierarchyEdit::Rename(int key, std::string_view name) {
    Hierarchy* renamed = Find(key);
    if (!renamed) return;
    std::string newName = withoutOuterBlanks(name);
    if (newName.empty()) {
        if (renamed->name.empty()) Remove({{key}});
        return;
    }
    // Has to come before the search for duplicates, which would otherwise find this hierarchy
    // itself.
    if (newName == renamed->name) return;
    if (std::ranges::find(hierarchies, newName, &Hierarchy::name) != hierarchies.end())
        throw UniverseError(takenText(newName));
    if (countCharacters(newName) > longestName)
        throw UniverseError("A name has at most " + std::to_string(longestName) + " characters.");
    renamed->name = newName;
}

// ---- Moving

HierarchyEdit::Item HierarchyEdit::MoveHierarchy(Item moved, Item behind) {
    auto from = std::ranges::find(hierarchies, moved.hierarchy, &Hierarchy::key);
    if (from == hierarchies.end() || behind.hierarchy == moved.hierarchy) return {};
    Hierarchy taken = std::move(*from);
    hierarchies.erase(from);
    // Searched only after the erasing, which shifts the positions behind the moved hierarchy.
    auto place = std::ranges::find(hierarchies, behind.hierarchy, &Hierarchy::key);
    hierarchies.insert(place == hierarchies.end() ? hierarchies.begin() : place + 1, std::move(taken));
    return moved;
}

HierarchyEdit::Item HierarchyEdit::MoveObject(Item moved, Item behind) {
    Hierarchy *from = Find(moved.hierarchy), *to = Find(behind.hierarchy);
    // An object can't go behind itself, since it is erased before its new place is looked up.
    // Item() is refused as well, because an object needs a hierarchy to be in.
    if (!from || !to || moved == behind) return {};
    if (from != to && has(to->objects, moved.object)) return {};
    // Erasing first makes the place right within one hierarchy: moving 1 behind 3 in 1, 2, 3
    // leaves 2, 3 and then gives 2, 3, 1.
    std::erase(from->objects, moved.object);
    auto place = behind.object == 0 ? to->objects.begin() : std::ranges::find(to->objects, behind.object) + 1;
    to->objects.insert(place, moved.object);
    return {behind.hierarchy, moved.object};
}

// The selected items in the order of the list. If hierarchies are among them, their objects are left out.
HierarchyEdit::Items HierarchyEdit::MovingOf(const Items& selected) const {
    Items moving = InOrder();
    std::erase_if(moving, [&](Item item) { return std::ranges::find(selected, item) == selected.end(); });
    auto isHierarchy = [](Item item) { return item.object == 0; };
    // Objects go along with their hierarchy, so moving them separately would tear them out of it.
    if (std::ranges::any_of(moving, isHierarchy)) std::erase_if(moving, std::not_fn(isHierarchy));
    return moving;
}

HierarchyEdit::Items HierarchyEdit::Move(const Items& selected, Item behind) {
    Items moved;
    // Moving 1 and 3 behind 4 in 1, 2, 3, 4 gives first 2, 3, 4, 1 and then, behind 1, the order
    // 2, 4, 1, 3. Items that can't move are returned with their old place, so the selection stays
    // complete.
    for (Item item : MovingOf(selected)) {
        Item placed = item.object == 0 ? MoveHierarchy(item, behind) : MoveObject(item, behind);
        if (placed != Item()) behind = placed;
        moved.push_back(placed == Item() ? item : placed);
    }
    return moved;
}

// The items that this one can be moved past: for a hierarchy, only hierarchies.
HierarchyEdit::Items HierarchyEdit::NeighboursOf(Item item) const {
    Items neighbours = InOrder();
    if (item.object == 0) std::erase_if(neighbours, [](Item other) { return other.object != 0; });
    return neighbours;
}

std::optional<HierarchyEdit::Item> HierarchyEdit::PlaceAbove(const Items& selected) const {
    Items moving = MovingOf(selected);
    if (moving.empty()) return std::nullopt;
    Items neighbours = NeighboursOf(moving.front());
    auto first = std::ranges::find(neighbours, moving.front()) - neighbours.begin();
    // Move puts things behind a place, so going up by one means going behind the item two before.
    // In the list H1, a, H2, b, the object b has index 3 and goes behind a, which makes it the
    // last object of H1.
    if (first >= 2) return neighbours[std::size_t(first) - 2];
    // The second hierarchy moves to the beginning. An object at index 1 is the first one of the
    // first hierarchy and has nowhere to go.
    return first == 1 && moving.front().object == 0 ? std::optional(Item()) : std::nullopt;
}

std::optional<HierarchyEdit::Item> HierarchyEdit::PlaceBelow(const Items& selected) const {
    Items moving = MovingOf(selected);
    if (moving.empty()) return std::nullopt;
    Items neighbours = NeighboursOf(moving.back());
    auto next = std::ranges::find(neighbours, moving.back()) + 1;
    // The last object of a hierarchy is followed by the next hierarchy, and going behind that
    // makes it the first object there.
    return next == neighbours.end() ? std::nullopt : std::optional(*next);
}

// ---- The universe

void HierarchyEdit::Store(Universe& changed) const {
    // Collected first, so that the list isn't changed while it is being walked through.
    Selection gone;
    for (const reporting::Hierarchy* hierarchy : changed.Hierarchies()) {
        bool stays = std::ranges::find(hierarchies, hierarchy->Id(), &Hierarchy::id) != hierarchies.end();
        if (hierarchy->IsOwn() && !stays) gone.insert({ElementKind::hierarchy, hierarchy->Id()});
    }
    changed.Remove(gone);
    // The position in the universe's list, where linked hierarchies count too. With L linked, and
    // A and B to be stored as B, A, the list L, A, B has B moved to 1, and then A is already at 2.
    std::size_t place = 0;
    for (const Hierarchy& hierarchy : hierarchies) {
        if (hierarchy.name.empty()) continue;
        ElementId id = hierarchy.id;
        // The universe assigns the id, while the copy in this edit keeps its 0.
        if (id == 0) id = changed.Hierarchies().Add({}).Id();
        changed.Hierarchies().Modify(id, [&](HierarchyValues& values) {
            values.name = hierarchy.name;
            values.objects = hierarchy.objects;
        });
        while (!changed.Hierarchies()[place].IsOwn()) place++;  // linked ones stay where they are
        if (changed.Hierarchies().IndexOf(id) != place) changed.Hierarchies().Move(id, place);
        place++;
    }
    changed.ModifyDefinition([&](UniverseDefinition& values) { values.usesHierarchies = areUsed; });
}
