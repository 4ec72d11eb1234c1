/*
 * Works out what the class tree shows from the universe and the mode: classes with their
 * subclasses, and either objects with their details or conditions. ChildrenOf computes a list when
 * it is first asked for and keeps it, with the place of each item, until Refresh. ParentOf and
 * Contains read the universe directly and see a change at once, while the lists stay as they were,
 * so Refresh has to follow a change of the contents.
 */
#include "designeragent/classes/tree_items.h"

using namespace reporting;

void TreeItems::Show(TreeMode newMode) {
    mode = newMode;
    Refresh();
}

void TreeItems::Refresh() {
    children.clear();
    places.clear();
    details.clear();
    knowsDetails = false;
}

const TreeItems::Items& TreeItems::ChildrenOf(ElementReference parent) const {
    // InOrder iterates over a returned list while nested calls add others, so the entries of
    // children must not move when one is added.
    auto [found, isNew] = children.try_emplace(parent);
    if (isNew) {
        found->second = FindChildrenOf(parent);
        for (std::size_t place = 0; place < found->second.size(); place++)
            places[found->second[place]] = place;
    }
    return found->second;
}

// The object under which the tree shows a detail, or a period of a date. Null: the object is shown in its
// class, since it is neither, or its owner is in another class or is a detail itself.
const Object* TreeItems::ShownAbove(const Object& object) const {
    // If both are set, detailOf decides. A month derived from a date in the same class stands
    // below that date, but a detail of this month stands in the class, since its owner is itself
    // derived. Nothing is thus nested deeper than one level below an object.
    const Object* above = universe.Objects().Find(object->detailOf ? object->detailOf : object->derivedFrom);
    bool stands = above && (*above)->classId == object->classId && (*above)->detailOf == 0 &&
                  (*above)->derivedFrom == 0;
    return stands ? above : nullptr;
}

TreeItems::Items TreeItems::FindChildrenOf(ElementReference parent) const {
    Items items;
    if (parent.kind == ElementKind::object) {
        // One pass over all objects fills the map for every owner, instead of a search for each
        // object shown.
        if (!knowsDetails) {
            for (const Object* object : universe.Objects()) {
                if ((*object)->detailOf == 0 && (*object)->derivedFrom == 0) continue;
                if (const Object* above = ShownAbove(*object)) details[above->Id()].push_back(object->Id());
            }
            knowsDetails = true;
        }
        auto found = details.find(parent.id);
        if (found != details.end()) {
            for (ElementId id : found->second) items.push_back({ElementKind::object, id});
        }
        return items;
    }
    if (const Class* shown =
            parent.kind == ElementKind::classKind ? universe.Classes().Find(parent.id) : nullptr) {
        if (mode == TreeMode::objects) {
            for (ElementId id : (*shown)->objects) {
                if (!ShownAbove(*universe.Objects().Find(id))) items.push_back({ElementKind::object, id});
            }
        } else {
            for (ElementId id : (*shown)->conditions) items.push_back({ElementKind::condition, id});
        }
    }
    if (parent.kind == ElementKind::classKind || parent == root) {
        // Subclasses come after the objects or conditions, and targetAt counts on this order.
        for (ElementId id : universe.SubclassesOf(parent.id)) items.push_back({ElementKind::classKind, id});
    }
    return items;
}

ElementReference TreeItems::ParentOf(ElementReference item) const {
    ElementId classId = 0;
    if (item.kind == ElementKind::classKind) {
        if (const Class* found = universe.Classes().Find(item.id)) classId = (*found)->parent;
    } else if (item.kind == ElementKind::condition) {
        if (const PredefinedCondition* found = universe.Conditions().Find(item.id))
            classId = (*found)->classId;
    } else if (const Object* found = universe.Objects().Find(item.id)) {
        if (const Object* above = ShownAbove(*found)) return {ElementKind::object, above->Id()};
        classId = (*found)->classId;
    }
    // An item that no longer exists gets the root as its parent, so loops that climb the tree end
    // there.
    return classId == 0 ? root : ElementReference{ElementKind::classKind, classId};
}

ElementId TreeItems::ClassOf(ElementReference item) const {
    while (item.kind == ElementKind::object || item.kind == ElementKind::condition) item = ParentOf(item);
    return item.id;
}

std::size_t TreeItems::IndexOf(ElementReference item) const {
    (void)ChildrenOf(ParentOf(item));
    // The call above is made for its side effect of filling places. An item that the tree doesn't
    // list, such as a condition among objects, may have no entry, and then at throws.
    return places.at(item);
}

// Depends on the mode: a selected object counts as absent while conditions are shown, but a class
// is found in both modes.
bool TreeItems::Contains(ElementReference item) const {
    switch (item.kind) {
        case ElementKind::classKind: return universe.Classes().Find(item.id);
        case ElementKind::object: return mode == TreeMode::objects && universe.Objects().Find(item.id);
        case ElementKind::condition:
            return mode == TreeMode::conditions && universe.Conditions().Find(item.id);
        default: return false;
    }
}

TreeItems::Items TreeItems::InOrder() const {
    Items items;
    // Puts a parent before its children, which NeighbourOfSelection depends on. The lambda gets
    // itself as an argument so that it can recurse.
    auto add = [&](auto& self, ElementReference parent) -> void {
        for (ElementReference item : ChildrenOf(parent)) {
            items.push_back(item);
            self(self, item);
        }
    };
    add(add, root);
    return items;
}

// Calls get with the values of the item, or with empty ones if it doesn't exist.
template <class Get>
static auto valueOf(const Universe& universe, ElementReference item, Get get) {
    if (const auto* found = universe.Classes().Find(item.id); found && item.kind == ElementKind::classKind)
        return get(**found);
    if (const auto* found = universe.Objects().Find(item.id); found && item.kind == ElementKind::object)
        return get(**found);
    if (const auto* found = universe.Conditions().Find(item.id); found && item.kind == ElementKind::condition)
        return get(**found);
    // Static, because nameOf and descriptionOf return references into it.
    static const ClassValues none;
    return get(none);
}

const std::string& nameOf(const Universe& universe, ElementReference item) {
    // The lambda returns a pointer, since auto would return the string by value and the reference
    // would dangle.
    return *valueOf(universe, item, [](const auto& values) { return &values.name; });
}

const std::string& descriptionOf(const Universe& universe, ElementReference item) {
    return *valueOf(universe, item, [](const auto& values) { return &values.description; });
}

bool isHidden(const Universe& universe, ElementReference item) {
    return valueOf(universe, item, [](const auto& values) { return values.isHidden; });
}
