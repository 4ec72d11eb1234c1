/*
 * Keeps the text caret and turns typing and editing into commands on the document. While `editor`
 * is set, the caret stands in the text of `note`; otherwise it stands free at `place`. An edit
 * changes a copy of the editor, stores its text in the document, and only then takes over the
 * copy. Refresh brings the editor in line with the document after other changes. `isTyping`
 * decides whether further text joins the last command, so whatever interrupts typing must clear
 * it.
 */
#include "designeragent/structure/structure_caret.h"

#include <algorithm>
#include <utility>

using reporting::ElementKind;

StructureCaret::StructureCaret(UniverseDocument& typedDocument, const StructureDrawing& shownDrawing,
                               const DesignerSettings& drawingSettings, TextWidth textWidth)
    : document(typedDocument),
      drawing(shownDrawing),
      settings(drawingSettings),
      width(std::move(textWidth)),
      place{int(settings.gridUnit), int(settings.gridUnit)} {}

// Null also when the drawing doesn't have the note; Place then falls back to `place`.
const NoteShape* StructureCaret::EditedNote() const {
    return editor ? drawing.FindNote(note) : nullptr;
}

DrawingPoint StructureCaret::Place() const {
    const NoteShape* shape = EditedNote();
    if (!shape) return place;
    auto [x, line] = editor->PlaceOf(editor->Caret());
    return {shape->x + x, shape->y + line * int(settings.gridUnit)};
}

DrawingPoint StructureCaret::PlaceForNew() const {
    std::optional<DrawingBox> selected = drawing.BoxOfSelection();
    if (!selected || isShown) return Place();
    return {selected->right + 2 * int(settings.gridUnit), selected->top};
}

void StructureCaret::PutAt(DrawingPoint point) {
    auto element = drawing.ElementAt(point);
    // Only a user's own notes can be edited. On anything else the caret stands free.
    if (!element || element->kind != ElementKind::note || !reporting::isOwnElement(element->id))
        return ShowFree(point);
    const NoteShape& shape = *drawing.FindNote(element->id);
    note = element->id;
    // Kept for the time after the editor: if the note is deleted, the free caret stands where the
    // note began.
    place = {shape.x, shape.y};
    editor.emplace(shape.text, width);
    editor->PutCaret(editor->IndexAt(shape.PlaceInText(point)));
    isShown = true;
    isTyping = false;
}

void StructureCaret::ShowFree(DrawingPoint point) {
    int unit = int(settings.gridUnit);
    // Must come before the new place is set, because Hide writes `place` itself.
    Hide();
    place = {std::max(0, snapped(point.x + unit / 2, unit)), std::max(0, snapped(point.y + unit / 2, unit))};
    isShown = true;
}

void StructureCaret::Hide() {
    // Read before the editor is reset, as Place depends on it: the caret stays near where it stood
    // in the text.
    place = {snapped(Place().x, int(settings.gridUnit)), Place().y};
    editor.reset();
    isShown = isTyping = false;
}

void StructureCaret::ExtendTo(DrawingPoint point) {
    if (const NoteShape* shape = EditedNote())
        editor->PutCaret(editor->IndexAt(shape->PlaceInText(point)), true);
}

void StructureCaret::SelectWord() {
    if (editor) editor->SelectWord();
}

void StructureCaret::SelectAllText() {
    if (editor) editor->SelectAll();
}

// If the text is the same, the editor keeps its caret and selection, and typing can go on in the
// same command.
void StructureCaret::Refresh() {
    if (!editor) return;
    const reporting::Note* edited = document.Universe().Notes().Find(note);
    if (!edited) {
        // `isShown` stays as it is, so a visible caret now stands free at `place`.
        editor.reset();
        isTyping = false;
    } else if ((*edited)->text != editor->Text()) {
        editor->Replace((*edited)->text);
        isTyping = false;
    }
}

void StructureCaret::Move(CaretMove move, bool extendsSelection) {
    isTyping = false;
    // Once the editor answers false, the caret leaves the text and goes on over the grid from
    // where it stood.
    if (editor && editor->Move(move, extendsSelection)) return;
    int unit = int(settings.gridUnit);
    DrawingPoint next = Place();
    switch (move) {
        case CaretMove::left:
        case CaretMove::wordLeft: next.x -= unit; break;
        case CaretMove::right:
        case CaretMove::wordRight: next.x += unit; break;
        case CaretMove::up: next.y -= unit; break;
        case CaretMove::down: next.y += unit; break;
        // Moves without a direction on the grid leave a free caret where it is.
        default: return;
    }
    // A step beyond the left or upper edge is ignored, and the caret stays as it was.
    if (next.x >= 0 && next.y >= 0) ShowFree(next);
}

// Where GoToNextItem stops on the caret's line: at the near edges of tables and notes, and at joins.
std::vector<int> StructureCaret::StopsOnLine(bool backwards) const {
    DrawingPoint from = Place();
    int unit = int(settings.gridUnit);
    std::vector<int> stops;
    for (const DrawingBox& box : drawing.BoxesOf(drawing.AllElements())) {
        if (from.y >= box.top && from.y <= box.bottom)
            stops.push_back(snapped(backwards ? box.right : box.left, unit));
    }
    for (const JoinShape& join : drawing.Joins()) {
        const DrawingBox& box = join.Box();
        // A join that the caret already touches is left out, or the caret would stop at it again.
        if (from.y < box.top || from.y > box.bottom || join.IsNear(from, unit)) continue;
        // Tries the grid places along the caret's line, since a join's box also covers places that
        // its lines don't touch. The extra unit reaches the first grid place beyond the box.
        for (int x = snapped(box.left, unit); x <= box.right + unit; x += unit) {
            if (join.IsNear({x, from.y}, unit)) stops.push_back(x);
        }
    }
    return stops;
}

// Behind the last item on the line, the caret moves by four grid units.
void StructureCaret::GoToNextItem(bool backwards) {
    DrawingPoint from = Place();
    int step = (backwards ? -4 : 4) * int(settings.gridUnit);
    std::optional<int> next;
    for (int stop : StopsOnLine(backwards)) {
        // Only stops strictly ahead count, and the nearest wins: from 40 forwards, stops at 20, 90
        // and 60 lead to 60. Without any, a grid unit of 10 leads to 80.
        if (backwards ? stop >= from.x : stop <= from.x) continue;
        if (!next || (backwards ? stop > *next : stop < *next)) next = stop;
    }
    ShowFree({next.value_or(from.x + step), from.y});
}

// ---- Typing

void StructureCaret::BeginNote(const std::string& typed) {
    int unit = int(settings.gridUnit);
    place.y = std::max(place.y, unit);  // at the upper edge the text would be cut off
    // No note is begun on top of another element; the typed text is dropped.
    if (drawing.ElementAt(place)) return;
    reporting::ElementId added = 0;
    document.Run("Typing", [&](reporting::Universe& universe) {
        // Notes keep their places in grid units, the caret in drawing units.
        added = universe.Notes().Add({.text = typed, .place = {place.x / unit, place.y / unit}}).Id();
    });
    note = added;
    // The editor is set only after the command, when the note has its id.
    editor.emplace(typed, width);
    editor->PutCaret(typed.size());
    isTyping = true;
}

void StructureCaret::Type(const std::string& typed) {
    if (!isShown) return;
    if (!editor) return BeginNote(typed);
    if (editor->HasSelection()) isTyping = false;  // so that Undo brings back the replaced text
    TextEditor changed = *editor;
    changed.Insert(typed);
    Store("Typing", std::move(changed));
    // Set after Store, which reads the old value to choose between a new command and a merged one.
    isTyping = true;
}

void StructureCaret::Edit(const char* commandName, const std::function<void(TextEditor&)>& change) {
    if (!editor) return;
    // Makes Store run a command of its own, and text typed afterwards starts another.
    isTyping = false;
    TextEditor changed = *editor;
    change(changed);
    Store(commandName, std::move(changed));
}

// Typing "ab", a line break and "cd" thus makes three commands.
void StructureCaret::BreakLine() {
    Edit("Typing", [](TextEditor& text) { text.Insert("\n"); });
}

void StructureCaret::DeleteNext() {
    Edit("Delete", &TextEditor::DeleteNext);
}

void StructureCaret::DeletePrevious() {
    Edit("Delete", &TextEditor::DeletePrevious);
}

void StructureCaret::PasteText(std::string pasted) {
    std::erase(pasted, '\r');  // of CRLF line ends
    Edit("Paste", [&](TextEditor& text) { text.Insert(pasted); });
}

std::string StructureCaret::CutText() {
    if (!editor || !editor->HasSelection()) return "";
    // Taken before Edit, which removes the selection.
    std::string text = editor->Selected();
    Edit("Cut", &TextEditor::DeleteNext);
    return text;
}

// Deletes the note when its text has become empty. The caret stays in its place.
void StructureCaret::Store(const char* commandName, TextEditor changed) {
    auto store = [&](reporting::Universe& universe) {
        if (changed.Text().empty()) {
            universe.Remove({{ElementKind::note, note}});
        } else {
            universe.Notes().Modify(note,
                                    [&](reporting::NoteValues& values) { values.text = changed.Text(); });
        }
    };
    bool isFurther = isTyping;
    if (isFurther) {
        document.RunMerged(commandName, store);
    } else {
        document.Run(commandName, store);
    }
    // The editor may be gone if Refresh ran during the command and the note was deleted. Otherwise
    // the copy also brings the new caret position.
    if (editor) *editor = std::move(changed);
}
