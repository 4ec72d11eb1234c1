#pragma once

#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/structure/structure_views.h"

// Cuts, copies, pastes and deletes in the structure window: the text of a note while the caret stands in one,
// contexts while their list has the keyboard, else tables, joins and notes.
class StructureEditing {
public:
    StructureEditing(UniverseWindows& ofUniverse, StructureViews& structureViews)
        : universe(ofUniverse), views(structureViews) {}

    void AddCommands(CommandTarget& commands);
    // The top left corner of what is pasted comes to the point.
    void PasteAt(const std::string& block, DrawingPoint corner);

private:
    StructureCaret& Caret() const { return views.Canvas().Caret(); }
    const TextEditor* Text() const { return Caret().Text(); }  // null: no note is edited
    bool IsInContexts() const;
    reporting::Selection Selected() const;
    reporting::Selection SelectedToCopy() const;
    // Only what the list with the keyboard shows, and nothing that belongs to a linked universe.
    reporting::Selection SelectedToDelete() const;
    bool CanCopy() const;
    bool CanCut() const;
    void Copy();
    void Cut();
    bool Delete(const char* commandName);  // false: the user doesn't want to
    void Paste();
    void SelectAll();
    reporting::GridPoint GridPointAt(DrawingPoint point) const;
    StructureDrawing DrawingOf(const reporting::Universe& changed) const;
    // Nothing: it can only be pasted as a copy.
    reporting::Selection MoveCutElements(reporting::Universe& changed, DrawingPoint corner) const;

    UniverseWindows& universe;
    StructureViews& views;
};
