#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// The items that the tree shows in the classes.
enum class TreeMode { objects, conditions };

// The class tree as it is shown: each class with its objects or conditions, followed by its subclasses.
// Details stand under the object that they belong to. Children are computed on first use.
class TreeItems {
public:
    explicit TreeItems(const reporting::Universe& shownUniverse) : universe(shownUniverse) {}

    static constexpr reporting::ElementReference root{reporting::ElementKind::universe, 0};

    TreeMode Mode() const { return mode; }
    void Show(TreeMode newMode);
    void Refresh();  // to be called after each change

    using Items = std::vector<reporting::ElementReference>;
    const Items& ChildrenOf(reporting::ElementReference parent) const;
    reporting::ElementReference ParentOf(reporting::ElementReference item) const;
    reporting::ElementId ClassOf(reporting::ElementReference item) const;  // of a class: itself
    std::size_t IndexOf(reporting::ElementReference item) const;           // among the children of its parent
    bool Contains(reporting::ElementReference item) const;  // whether it exists and is shown in this mode

    Items InOrder() const;  // all of them, each before its children

private:
    const reporting::Object* ShownAbove(const reporting::Object& object) const;
    Items FindChildrenOf(reporting::ElementReference parent) const;

    const reporting::Universe& universe;
    TreeMode mode = TreeMode::objects;
    mutable std::map<reporting::ElementReference, Items> children;
    mutable std::map<reporting::ElementReference, std::size_t> places;
    mutable std::map<reporting::ElementId, std::vector<reporting::ElementId>> details;  // by object
    mutable bool knowsDetails = false;
};

const std::string& nameOf(const reporting::Universe& universe, reporting::ElementReference item);
const std::string& descriptionOf(const reporting::Universe& universe, reporting::ElementReference item);
bool isHidden(const reporting::Universe& universe, reporting::ElementReference item);
