#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "designeragent/classes/moved_items.h"
#include "designeragent/classes/tree_step.h"
#include "designeragent/document/universe_document.h"

// The commands of the class tree. Each changes the current item or the selection, as one command of the
// document, and throws a UniverseError if the universe refuses it.
class ClassTree {
public:
    explicit ClassTree(UniverseDocument& treeDocument);

    const TreeItems& Items() const { return items; }
    void Show(TreeMode mode);

    // The item that has the keyboard focus; id 0: none.
    reporting::ElementReference Current() const;
    reporting::Selection Selected() const;  // items that the tree shows
    void Select(const reporting::Selection& selected, reporting::ElementReference newCurrent);
    void Select(reporting::ElementReference item) { Select({item}, item); }

    // The new item becomes the current one, and has the first free name.
    void NewClass();
    void NewSubclass();
    void NewObject();
    void NewCondition();
    bool CanHoldNewItems() const;  // whether there is a class for a new object or condition

    // False: the name is empty or unchanged.
    bool Rename(reporting::ElementReference item, std::string_view name);

    bool CanDelete() const;  // false: an item comes from a linked universe
    void Delete(const std::string& commandName = "Delete");
    std::string Copy() const;  // an element block; empty: nothing is selected
    std::string Cut();         // pasting it into this tree again moves the items
    void Paste(std::string_view block, bool isCurrentOpen);
    bool IsFirstHidden() const;  // of the selection
    void ShowOrHide();           // the selection with its contents, depending on its first item

    reporting::PasteTarget TargetAt(DropPlace place) const;
    bool CanMoveTo(DropPlace place) const;  // what is selected
    void MoveTo(DropPlace place);
    void PasteAt(std::string_view block, DropPlace place);
    void AddObjectOf(const std::string& table, const std::string& column, DropPlace place);

    std::optional<DropPlace> PlaceOfStep(TreeStep step) const;  // nothing: the step isn't possible

    // The SQL text that the formula bar shows: SELECT of an object, WHERE of a condition.
    void ShowFormula();
    bool ownsFormulaBar = true;  // false: another window of the universe uses it

    std::function<void()> onModeChange;

private:
    void ShowSelection();
    void Add(const std::string& name,
             const std::function<reporting::ElementReference(reporting::Universe&)>& add);
    reporting::TreePlace PlaceOfNewClass() const;
    reporting::TreePlace PlaceOfNewItem() const;
    void PasteInto(const std::string& name, std::string_view block, reporting::PasteTarget target);
    void StoreText(reporting::ElementReference item, const std::string& text);
    FormulaText::Check CheckOf(reporting::ElementReference item, const std::string& text) const;
    reporting::ElementReference NeighbourOfSelection() const;

    UniverseDocument& document;
    std::string lastCut;  // as it went to the clipboard
    TreeItems items;
    reporting::ElementReference current = TreeItems::root;
    Subscription subscription;
};
