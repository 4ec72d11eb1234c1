#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "outside/mavik/universe/element_id.h"
#include "outside/mavik/universe/universe_error.h"
#include "platform/unicode_case.h"

namespace mavik {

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

    ElementId id;
    std::shared_ptr<const Values> values;  // shared with snapshots, so it is replaced and never changed
};

// All elements of one kind, in the universe's order. Ids and names are found without a walk.
template <class Values>
class ElementList {
public:
    using ElementType = Element<Values>;
    using Entry = std::pair<ElementId, std::shared_ptr<const Values>>;
    using State = std::shared_ptr<const std::vector<Entry>>;

    auto begin() const { return order.begin(); }
    auto end() const { return order.end(); }
    std::size_t Count() const { return order.size(); }
    const ElementType& operator[](std::size_t place) const { return *order[place]; }
    std::size_t PlaceOf(ElementId id) const {
        return std::size_t(std::ranges::find(order, id, &ElementType::Id) - order.begin());
    }

    // Null: there is none.
    const ElementType* Find(ElementId id) const {
        auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second.get();
    }
    const ElementType* FindByName(std::string_view name) const { return FindNamed(name, true); }
    const ElementType* FindIgnoringCase(std::string_view name) const { return FindNamed(name, false); }
    // Calls test(element) for those of a name in any case of letters, until it answers true.
    template <class Test>
    const ElementType* FindNamed(std::string_view name, Test test) const requires
        requires(const ElementType& element) {
        bool(test(element));
    }
    {
        auto [from, to] = byName.equal_range(platform::toLowerUnicode(name));
        for (auto found = from; found != to; ++found) {
            if (test(*found->second)) return found->second;
        }
        return nullptr;
    }

    // Behind the last element, with a new id.
    const ElementType& Add(Values values) { return Add(std::move(values), NextId()); }
    // With the id that a file or a linked universe gives it.
    const ElementType& Add(Values values, ElementId id) {
        return Insert(id, std::make_shared<const Values>(std::move(values)));
    }

    // change(values) works on a copy that takes the place of the present values when something differs.
    template <class Change>
    void Modify(ElementId id, Change change) {
        ElementType& element = Existing(id);
        auto values = std::make_shared<Values>(*element);
        change(*values);
        if (*values != *element) Replace(element, std::move(values));
    }

    void Remove(ElementId id) {
        ElementType& element = Existing(id);
        ForgetName(element);
        order.erase(std::ranges::find(order, &element));
        byId.erase(id);
        state.reset();
    }

    // To a place among the others, counted without the element.
    void Move(ElementId id, std::size_t place) {
        ElementType& element = Existing(id);
        order.erase(std::ranges::find(order, &element));
        order.insert(order.begin() + std::ptrdiff_t(std::min(place, order.size())), &element);
        state.reset();
    }

    // Shared until something changes.
    State Save() const {
        if (!state) {
            std::vector<Entry> entries;
            entries.reserve(order.size());
            for (const ElementType* element : order) entries.emplace_back(element->id, element->values);
            state = std::make_shared<const std::vector<Entry>>(std::move(entries));
        }
        return state;
    }

    // Elements that exist in both states keep their addresses.
    void Restore(const State& saved) {
        if (saved == Save()) return;
        std::unordered_map<ElementId, std::unique_ptr<ElementType>> before = std::exchange(byId, {});
        order.clear();
        for (const auto& [id, values] : *saved) {
            auto known = before.find(id);
            if (known == before.end()) {
                Insert(id, values);
                continue;
            }
            ElementType& element = *known->second;
            if (element.values != values) Replace(element, values);
            order.push_back(&element);
            byId.emplace(id, std::move(known->second));
            before.erase(known);
        }
        for (const auto& gone : before) ForgetName(*gone.second);
        state = saved;
    }

    static bool AreEqual(const State& one, const State& other) {
        if (one == other) return true;
        return std::ranges::equal(*one, *other, [](const Entry& a, const Entry& b) {
            return a.first == b.first && (a.second == b.second || *a.second == *b.second);
        });
    }

    // Numbers are given again only when all have been used; a file keeps how far they are.
    std::uint32_t LastNumber() const { return lastNumber; }
    void ContinueNumbersBehind(std::uint32_t number) { lastNumber = std::max(lastNumber, number); }

private:
    static constexpr bool hasNames = requires(const Values& values) { values.name; };

    const ElementType* FindNamed(std::string_view name, bool hasSameCase) const {
        return FindNamed(name,
                         [&](const ElementType& element) { return !hasSameCase || element->name == name; });
    }

    ElementType& Existing(ElementId id) {
        auto found = byId.find(id);
        if (found == byId.end()) throw UniverseError("This element no longer exists.");
        return *found->second;
    }

    ElementType& Insert(ElementId id, std::shared_ptr<const Values> values) {
        auto element = std::make_unique<ElementType>(id, std::move(values));
        ElementType& inserted = *element;
        if (!byId.emplace(id, std::move(element)).second)
            throw UniverseError("Two elements have the same id.");
        order.push_back(&inserted);
        RememberName(inserted);
        if (isOwnElement(id)) ContinueNumbersBehind(elementNumber(id));
        state.reset();
        return inserted;
    }

    void Replace(ElementType& element, std::shared_ptr<const Values> values) {
        ForgetName(element);
        element.values = std::move(values);
        RememberName(element);
        state.reset();
    }

    ElementId NextId() const {
        if (lastNumber < largestElementNumber) return lastNumber + 1;
        for (ElementId id = 1; id <= largestElementNumber; id++) {
            if (!byId.contains(id)) return id;
        }
        throw UniverseError("A universe holds at most 65535 elements of one kind.");
    }

    void RememberName(ElementType& element) {
        if constexpr (hasNames) byName.emplace(platform::toLowerUnicode(element->name), &element);
    }

    void ForgetName(ElementType& element) {
        if constexpr (hasNames) {
            auto [from, to] = byName.equal_range(platform::toLowerUnicode(element->name));
            byName.erase(std::find_if(from, to, [&](const auto& entry) { return entry.second == &element; }));
        }
    }

    std::unordered_map<ElementId, std::unique_ptr<ElementType>> byId;
    std::unordered_multimap<std::string, ElementType*> byName;  // in lower case
    std::vector<ElementType*> order;
    std::uint32_t lastNumber = 0;
    mutable State state;  // empty after a change
};

}  // namespace mavik
