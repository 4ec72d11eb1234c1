#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/structure/structure_drawing.h"

// The text caret of the drawing. It stands in the text of a note, or free on the grid, where typing adds a
// note.
class StructureCaret {
public:
    StructureCaret(UniverseDocument& typedDocument, const StructureDrawing& shownDrawing,
                   const DesignerSettings& drawingSettings, TextWidth textWidth);

    bool IsShown() const { return isShown; }
    const TextEditor* Text() const { return editor ? &*editor : nullptr; }  // null: it stands free
    reporting::ElementId Note() const { return editor ? note : 0; }
    DrawingPoint Place() const;        // in a note: left of the next character, halfway up
    DrawingPoint PlaceForNew() const;  // beside the selection while the caret is hidden

    void PutAt(DrawingPoint point);  // in the text of a note, or free on the grid
    void ShowFree(DrawingPoint point);
    void Show() { isShown = true; }
    void Hide();
    void ExtendTo(DrawingPoint point);  // selects text up to this point
    void SelectWord();
    void SelectAllText();
    void Refresh();  // after the universe has changed

    void Move(CaretMove move, bool extendsSelection);
    void GoToNextItem(bool backwards);  // on its line
    // Text that is typed in a row is one command. Each call of the other functions is a command of its own.
    void Type(const std::string& typed);
    void BreakLine();
    void DeleteNext();
    void DeletePrevious();
    void PasteText(std::string pasted);
    std::string CutText();

private:
    const NoteShape* EditedNote() const;
    std::vector<int> StopsOnLine(bool backwards) const;
    void BeginNote(const std::string& typed);
    void Edit(const char* commandName, const std::function<void(TextEditor&)>& change);
    void Store(const char* commandName, TextEditor changed);

    UniverseDocument& document;
    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    TextWidth width;
    bool isShown = false;
    DrawingPoint place;  // while it stands free
    reporting::ElementId note = 0;
    std::optional<TextEditor> editor;
    bool isTyping = false;  // further text belongs to the last command
};
