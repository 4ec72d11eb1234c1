/*
 * Turns a keyboard step into the parent and the row at which the selected items are to be dropped;
 * the tree itself stays as it is. placeOfStep lets rowsOf reduce the selection to one parent and
 * its outermost rows, then looks for a neighbour of the same kind. Objects and conditions that
 * have none go on to a neighbouring class through one of the two functions for that.
 */
#include "designeragent/classes/tree_step.h"

#include <algorithm>

using namespace reporting;

static bool isClass(ElementReference item) {
    return item.kind == ElementKind::classKind;
}

// An item that moves down out of its class becomes the first one of the next class, and the other way round.
static std::optional<DropPlace> beginningOfClassBelow(const TreeItems& items, ElementReference holder) {
    std::size_t from = 0;
    // Looks at the subclasses of the holder first, then at the classes behind it, then at those
    // behind its parent, and so on up to the root. Starting one behind the class just left keeps
    // the search from finding that class again.
    for (ElementReference above = holder;; above = items.ParentOf(above)) {
        const TreeItems::Items& children = items.ChildrenOf(above);
        auto next = std::find_if(children.begin() + std::ptrdiff_t(from), children.end(), isClass);
        if (next != children.end()) return DropPlace{*next, 0};
        if (above == TreeItems::root) return std::nullopt;
        from = items.IndexOf(above) + 1;
    }
}

static std::optional<DropPlace> endOfClassAbove(const TreeItems& items, ElementReference holder) {
    ElementReference above = items.ParentOf(holder);
    const std::size_t place = items.IndexOf(holder);
    // The class shown directly above is the innermost last subclass of the sibling before, hence
    // the way down along the last children. If no class stands before the holder, its parent is
    // the one above.
    if (place > 0 && isClass(items.ChildrenOf(above)[place - 1])) {
        above = items.ChildrenOf(above)[place - 1];
        while (!items.ChildrenOf(above).empty() && isClass(items.ChildrenOf(above).back()))
            above = items.ChildrenOf(above).back();
    }
    if (above == TreeItems::root) return std::nullopt;
    const TreeItems::Items& children = items.ChildrenOf(above);
    // Objects and conditions end where the subclasses begin: with two objects before three classes
    // the row is 2, and without subclasses it is the number of children.
    return DropPlace{above, std::size_t(std::ranges::find_if(children, isClass) - children.begin())};
}

namespace {

// The rows of one parent between which the selected items stand.
struct SelectedRows {
    ElementReference parent;
    std::size_t first, last;
};

// Nothing: the items have several parents or kinds, or are details, which stay with their object.
std::optional<SelectedRows> rowsOf(const TreeItems& items, const Selection& selected) {
    if (selected.empty()) return std::nullopt;
    const ElementReference parent = items.ParentOf(*selected.begin());
    if (parent.kind == ElementKind::object) return std::nullopt;
    // The bounds start the wrong way round, so that the first item sets both of them.
    SelectedRows rows{parent, items.ChildrenOf(parent).size(), 0};
    for (ElementReference item : selected) {
        if (items.ParentOf(item) != parent || item.kind != selected.begin()->kind) return std::nullopt;
        rows.first = std::min(rows.first, items.IndexOf(item));
        rows.last = std::max(rows.last, items.IndexOf(item));
    }
    return rows;
}

}  // namespace

std::optional<DropPlace> placeOfStep(const TreeItems& items, const Selection& selected, TreeStep step) {
    const std::optional<SelectedRows> rows = rowsOf(items, selected);
    if (!rows) return std::nullopt;
    const auto [parent, first, last] = *rows;
    const TreeItems::Items& siblings = items.ChildrenOf(parent);
    const ElementKind kind = selected.begin()->kind;
    const bool areClasses = kind == ElementKind::classKind;
    const bool hasOneAbove = first > 0 && siblings[first - 1].kind == kind;
    const bool hasOneBelow = last + 1 < siblings.size() && siblings[last + 1].kind == kind;
    switch (step) {
        case TreeStep::up:
            if (hasOneAbove) return DropPlace{parent, first - 1};
            return areClasses ? std::nullopt : endOfClassAbove(items, parent);
        case TreeStep::down:
            // Rows are counted with the moved items still in place. If rows 2 and 3 move down, row
            // 4 has to come before them, so they are dropped in front of row 5, which is last + 2.
            if (hasOneBelow) return DropPlace{parent, last + 2};
            return areClasses ? std::nullopt : beginningOfClassBelow(items, parent);
        case TreeStep::in:
            if (!areClasses || !hasOneAbove) return std::nullopt;
            // The class becomes the last child of the one above, behind its objects and
            // subclasses.
            return DropPlace{siblings[first - 1], items.ChildrenOf(siblings[first - 1]).size()};
        case TreeStep::out:
            if (!areClasses || parent == TreeItems::root) return std::nullopt;
            return DropPlace{items.ParentOf(parent), items.IndexOf(parent) + 1};
    }
    return std::nullopt;
}
