#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// What stands with the classes in the tree.
enum class TreeMode { objects, conditions };

// The class tree as it is shown: each class with its objects, and details under the object that they belong
// to, or with its conditions, and then with its subclasses. Children are worked out when they are first asked
// for.
class TreeItems {
public:
    explicit TreeItems(const mavik::Universe& shownUniverse) : universe(shownUniverse) {}

    static constexpr mavik::ElementReference root{mavik::ElementKind::universe, 0};

    TreeMode Mode() const { return mode; }
    void Show(TreeMode newMode);
    void UniverseChanged();  // to be called after each change

    using Items = std::vector<mavik::ElementReference>;
    const Items& ChildrenOf(mavik::ElementReference parent) const;
    mavik::ElementReference ParentOf(mavik::ElementReference item) const;
    mavik::ElementId ClassOf(mavik::ElementReference item) const;  // a class is its own
    std::size_t PlaceOf(mavik::ElementReference item) const;       // among the children of its parent
    bool Contains(mavik::ElementReference item) const;             // whether it exists and has this mode

    Items InOrder() const;  // all of them, each before its children

private:
    const mavik::Object* ShownAbove(const mavik::Object& object) const;
    Items FindChildrenOf(mavik::ElementReference parent) const;

    const mavik::Universe& universe;
    TreeMode mode = TreeMode::objects;
    mutable std::map<mavik::ElementReference, Items> children;
    mutable std::map<mavik::ElementReference, std::size_t> places;
    mutable std::map<mavik::ElementId, std::vector<mavik::ElementId>> details;  // by object
    mutable bool knowsDetails = false;
};

const std::string& nameOf(const mavik::Universe& universe, mavik::ElementReference item);
const std::string& descriptionOf(const mavik::Universe& universe, mavik::ElementReference item);
bool isHidden(const mavik::Universe& universe, mavik::ElementReference item);
