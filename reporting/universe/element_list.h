#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "platform/unicode_case.h"
#include "reporting/universe/element_id.h"
#include "reporting/universe/element_state.h"
#include "reporting/universe/universe_error.h"

namespace reporting {

// A table, a join, an object ...: an id and its present values. It keeps its address as long as its id
// exists.
template <class Values>
class Element {
public:
    Element(ElementId id, std::shared_ptr<const Values> values) : id(id), values(std::move(values)) {}
    Element(const Element&) = delete;
    Element& operator=(const Element&) = delete;

    ElementId Id() const { return id; }
    bool IsOwn() const { return isOwnElement(id); }
    const Values& operator*() const { return *values; }
    const Values* operator->() const { return values.get(); }

private:
    template <class>
    friend class ElementList;
    template <class>
    friend class ElementState;

    ElementId id;
    std::shared_ptr<const Values> values;  // shared with snapshots, so it is replaced and never changed
    mutable std::size_t index = 0;         // its index in the list, if hasIndexes
};

// All elements of one kind, in the universe's order, with an index by id and one by name.
template <class Values>
class ElementList {
public:
    using ElementType = Element<Values>;
    using State = std::shared_ptr<const ElementState<Values>>;

    auto begin() const { return order.begin(); }
    auto end() const { return order.end(); }
    std::size_t Count() const { return order.size(); }
    const ElementType& operator[](std::size_t index) const { return *order[index]; }
    std::size_t IndexOf(ElementId id) const {
        auto found = byId.find(id);
        if (found == byId.end()) return Count();
        if (!hasIndexes) {
            for (std::size_t i = 0; i < order.size(); i++) order[i]->index = i;
            hasIndexes = true;
        }
        return found->second->index;
    }

    // Null: there is none.
    const ElementType* Find(ElementId id) const {
        auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second.get();
    }
    // Names of objects and conditions are unique in their class. All other elements have no class.
    const ElementType* FindByName(std::string_view name, ElementId classId = 0) const {
        return FindNamed(name, classId, [&](const Values& values) { return values.name == name; });
    }
    const ElementType* FindIgnoringCase(std::string_view name, ElementId classId = 0) const {
        return FindNamed(name, classId, [](const Values&) { return true; });
    }

    // Appends an element with a new id.
    const ElementType& Add(Values values) { return Add(std::move(values), NextId()); }
    // Appends an element with an id from a file or a linked universe.
    const ElementType& Add(Values values, ElementId id) {
        ElementType& added = Create(id, std::make_shared<const Values>(std::move(values)));
        order.push_back(&added);
        OrderChanged();
        return added;
    }

    // Calls change(values) with a copy, which replaces the present values if it differs. Elements of linked
    // universes can only be changed in their layout in the drawing.
    template <class Change>
    void Modify(ElementId id, Change change) {
        ElementType& element = Existing(id);
        auto values = std::make_shared<Values>(*element);
        change(*values);
        if (*values == *element) return;
        if (!element.IsOwn() && !DifferOnlyInDrawing(*values, *element))
            throw UniverseError("This comes from a linked universe and can be changed only there.");
        Replace(element, std::move(values));
    }

    // Adds or replaces an element, also one of a linked universe.
    void Put(Values values, ElementId id) {
        if (!byId.contains(id)) {
            Add(std::move(values), id);
        } else if (ElementType& element = Existing(id); values != *element) {
            Replace(element, std::make_shared<const Values>(std::move(values)));
        }
    }

    // References to the elements stay: see Universe::Remove.
    void Remove(const std::unordered_set<ElementId>& ids) {
        std::erase_if(order, [&](const ElementType* element) { return ids.contains(element->id); });
        for (ElementId id : ids) Forget(id);
        OrderChanged();
    }

    // `index` is the index that the element has afterwards.
    void Move(ElementId id, std::size_t index) {
        ElementType& element = Existing(id);
        order.erase(std::ranges::find(order, &element));
        order.insert(order.begin() + std::ptrdiff_t(std::min(index, order.size())), &element);
        OrderChanged();
    }

    // The present state. It is the same object as long as nothing changes.
    State Save() const {
        if (!isStateCurrent) state = std::make_shared<const ElementState<Values>>(order, *state);
        isStateCurrent = true;
        return state;
    }

    // Elements that exist in both states keep their addresses.
    void Restore(const State& saved) {
        State present = Save();
        if (saved == present) return;
        std::unordered_set<ElementId> gone;
        present->ForEachApartFrom(*saved, [&](const auto& entry) { gone.insert(entry.first); });
        saved->ForEachApartFrom(*present, [&](const auto& entry) {
            const auto& [id, values] = entry;
            gone.erase(id);
            auto known = byId.find(id);
            if (known == byId.end()) {
                Create(id, values);
            } else if (known->second->values != values) {
                Replace(*known->second, values);
            }
        });
        for (ElementId id : gone) Forget(id);
        order.clear();
        saved->ForEach([&](const auto& entry) { order.push_back(byId.find(entry.first)->second.get()); });
        OrderChanged();
        state = saved;
        isStateCurrent = true;
    }

    // The last number that was given to an element. Files store it, so that numbers of removed elements are
    // used again only when there are no others.
    std::uint32_t LastNumber() const { return lastNumber; }
    void ContinueNumbersBehind(std::uint32_t number) { lastNumber = std::max(lastNumber, number); }

private:
    // Linked universes may have the same names; the universe's own elements come first.
    template <class Test>
    const ElementType* FindNamed(std::string_view name, ElementId classId, Test test) const {
        const ElementType* linked = nullptr;
        auto [from, to] = byName.equal_range(NameKey(name, classId));
        for (auto found = from; found != to; ++found) {
            if (!test(**found->second)) continue;
            if (found->second->IsOwn()) return found->second;
            if (!linked || found->second->Id() < linked->Id()) linked = found->second;
        }
        return linked;
    }

    static bool DifferOnlyInDrawing(const Values& one, Values other) {
        if constexpr (requires { other.TakeDrawing(one); }) other.TakeDrawing(one);
        return other == one;
    }

    ElementType& Existing(ElementId id) {
        auto found = byId.find(id);
        if (found == byId.end()) throw UniverseError("This element no longer exists.");
        return *found->second;
    }

    ElementType& Create(ElementId id, std::shared_ptr<const Values> values) {
        if (elementNumber(id) == 0) throw UniverseError("An element has no number.");
        auto [entry, isNew] = byId.emplace(id, nullptr);
        if (!isNew) throw UniverseError("Two elements have the same id.");
        entry->second = std::make_unique<ElementType>(id, std::move(values));
        RememberName(*entry->second);
        if (isOwnElement(id)) ContinueNumbersBehind(elementNumber(id));
        return *entry->second;
    }

    void Replace(ElementType& element, std::shared_ptr<const Values> values) {
        ForgetName(element);
        element.values = std::move(values);
        RememberName(element);
        isStateCurrent = false;
    }

    void Forget(ElementId id) {
        ForgetName(Existing(id));
        byId.erase(id);
    }

    void OrderChanged() {
        hasIndexes = false;
        isStateCurrent = false;
    }

    ElementId NextId() const {
        if (lastNumber < largestElementNumber) return lastNumber + 1;
        for (ElementId id = 1; id <= largestElementNumber; id++) {
            if (!byId.contains(id)) return id;
        }
        throw UniverseError("A universe holds at most 65535 elements of one kind.");
    }

    static std::string NameKey(std::string_view name, ElementId classId) {
        return std::to_string(classId) + ':' + platform::toLowerUnicode(name);
    }

    static std::string NameKey(const Values& values) {
        if constexpr (requires { values.classId; })
            return NameKey(values.name, values.classId);
        else
            return NameKey(values.name, 0);
    }

    static constexpr bool hasNames = requires(const Values& values) { values.name; };

    void RememberName(ElementType& element) {
        if constexpr (hasNames) byName.emplace(NameKey(*element), &element);
    }

    void ForgetName(ElementType& element) {
        if constexpr (hasNames) {
            auto [from, to] = byName.equal_range(NameKey(*element));
            byName.erase(std::find_if(from, to, [&](const auto& entry) { return entry.second == &element; }));
        }
    }

    std::unordered_map<ElementId, std::unique_ptr<ElementType>> byId;
    std::unordered_multimap<std::string, ElementType*> byName;
    std::vector<ElementType*> order;
    std::uint32_t lastNumber = 0;
    mutable bool hasIndexes = false;
    mutable bool isStateCurrent = true;
    mutable State state = std::make_shared<const ElementState<Values>>();
};

}  // namespace reporting
