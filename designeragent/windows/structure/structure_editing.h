#pragma once

#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/structure/structure_views.h"

// Cuts, copies, pastes and deletes in the structure window: the text of a note while it is edited, contexts
// while their list has the focus, else tables, joins and notes.
class StructureEditing {
public:
    StructureEditing(UniverseWindows& ofUniverse, StructureViews& structureViews)
        : universe(ofUniverse), views(structureViews) {}

    void AddCommands(CommandTarget& commands);
    // `corner` is the top left corner of the pasted elements.
    void PasteAt(const std::string& block, DrawingPoint corner);

private:
    StructureCaret& Caret() const { return views.Canvas().Caret(); }
    const TextEditor* Text() const { return Caret().Text(); }  // null: no note is edited
    bool IsInContexts() const;
    reporting::Selection Selected() const;
    reporting::Selection SelectedToCopy() const;
    // Elements of the list that has the focus, if one has it, and none of linked universes.
    reporting::Selection SelectedToDelete() const;
    bool CanCopy() const;
    bool CanCut() const;
    void Copy();
    void Cut();
    bool Delete(const char* commandName);  // false: the user declined
    void Paste();
    void SelectAll();
    reporting::GridPoint GridPointAt(DrawingPoint point) const;

    UniverseWindows& universe;
    StructureViews& views;
};
