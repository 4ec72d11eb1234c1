/*
 * Offers each key to a chain of handlers until one takes it: paging of a drag, the caret, the
 * scroll bar of columns, and last the commands for the selection. Press fixes that order, and a
 * handler returns false to pass the key on. DragMouse imitates a pressed mouse button through
 * StructureMouse and sets `isDragging`, after which arrows continue the drag instead of moving the
 * selection. This class only sets that flag; ending the drag and resetting it are up to its user.
 */
#include "designeragent/windows/structure/structure_keyboard.h"

#include <QKeyEvent>
#include <algorithm>

#include "designeragent/windows/structure/column_scroll_bar.h"
#include "designeragent/windows/structure/structure_canvas.h"

using reporting::ElementKind;
using reporting::ElementReference;

// `drawing` and `caret` are taken from `canvas`, which is declared before them and so is
// initialized first.
StructureKeyboard::StructureKeyboard(StructureCanvas& shownCanvas, StructureMouse& canvasMouse,
                                     ColumnScrollBar& scrolledColumns, UniverseDocument& changedDocument,
                                     const DesignerSettings& drawingSettings)
    : canvas(shownCanvas),
      drawing(canvas.Drawing()),
      caret(canvas.Caret()),
      mouse(canvasMouse),
      columnBar(scrolledColumns),
      document(changedDocument),
      settings(drawingSettings) {}

// Nothing: not an arrow key.
static std::optional<DrawingPoint> directionOf(int key) {
    // y grows downwards, so Up is negative.
    switch (key) {
        case Qt::Key_Left: return DrawingPoint{-1, 0};
        case Qt::Key_Right: return DrawingPoint{1, 0};
        case Qt::Key_Up: return DrawingPoint{0, -1};
        case Qt::Key_Down: return DrawingPoint{0, 1};
        default: return std::nullopt;
    }
}

bool StructureKeyboard::Press(QKeyEvent& event) {
    std::optional<DrawingPoint> direction = directionOf(event.key());
    // In the text of a note, Shift extends the text selection, so it can't drag there.
    bool mayDrag = !caret.Text() && (event.modifiers() & Qt::ShiftModifier);
    if (mayDrag && (caret.IsShown() || isDragging) && PressPageKey(event)) return true;
    // Shift with an arrow skips the free caret and gets to PressArrow, which starts the drag.
    // Other keys with Shift still reach the caret, or capitals couldn't be typed.
    if (caret.IsShown() && !(direction && mayDrag) && PressCaretKey(event)) return true;
    if (columnBar.Press(event)) return true;
    // From here on the caret and the scroll bar have declined the key. An arrow always counts as
    // handled.
    if (!direction) return PressOtherKey(event);
    PressArrow(*direction, event);
    return true;
}

// ---- At the caret

bool StructureKeyboard::PressCaretKey(const QKeyEvent& event) {
    bool isControl = event.modifiers() & Qt::ControlModifier;
    bool extends = event.modifiers() & Qt::ShiftModifier;
    switch (event.key()) {
        case Qt::Key_Left: caret.Move(isControl ? CaretMove::wordLeft : CaretMove::left, extends); break;
        case Qt::Key_Right: caret.Move(isControl ? CaretMove::wordRight : CaretMove::right, extends); break;
        case Qt::Key_Up: caret.Move(CaretMove::up, extends); break;
        case Qt::Key_Down: caret.Move(CaretMove::down, extends); break;
        case Qt::Key_Home: caret.Move(CaretMove::lineStart, extends); break;
        case Qt::Key_End: caret.Move(CaretMove::lineEnd, extends); break;
        case Qt::Key_Tab: caret.GoToNextItem(false); break;
        case Qt::Key_Backtab: caret.GoToNextItem(true); break;
        case Qt::Key_Backspace: caret.DeletePrevious(); break;
        case Qt::Key_Delete: caret.DeleteNext(); break;
        case Qt::Key_Return:
        case Qt::Key_Enter: caret.BreakLine(); break;
        case Qt::Key_Escape:
            // Outside a note Escape is passed on. Inside one, it selects the note whose text had
            // the caret.
            if (caret.Note() == 0) return false;
            document.Select({{ElementKind::note, caret.Note()}});
            break;
        default:
            if (!TypeCharacter(event)) return false;
    }
    // Reached only for handled keys, as the other cases have returned.
    canvas.CaretChanged();
    return true;
}

bool StructureKeyboard::TypeCharacter(const QKeyEvent& event) {
    // Alt Gr is reported as Ctrl and Alt, and types characters.
    bool isCommand =
        bool(event.modifiers() & Qt::ControlModifier) != bool(event.modifiers() & Qt::AltModifier);
    // Exactly one of Ctrl and Alt makes a command: Ctrl+C is passed on, while Alt Gr, with both
    // set, types its character.
    if (event.text().isEmpty() || !event.text()[0].isPrint() || isCommand) return false;
    // At a free caret, Space selects the element below it instead of typing. The key is used up
    // even if there is none.
    if (event.key() == Qt::Key_Space && !caret.Text()) {
        if (auto element = drawing.ElementAt(caret.Place())) document.Select({*element});
    } else {
        canvas.Type(event.text());
    }
    return true;
}

void StructureKeyboard::DragMouse(DrawingPoint direction) {
    // Only the first step presses, at the caret. Later steps continue from the mouse's current
    // point.
    if (!isDragging) mouse.Press(caret.Place(), {});
    isDragging = true;
    int unit = int(settings.gridUnit);
    DrawingPoint next = mouse.Current() + DrawingPoint{direction.x * unit, direction.y * unit};
    // Kept from going left of or above the origin: with a unit of 10, Left from x = 5 would give
    // -5 and gives 0.
    mouse.MoveTo({std::max(0, next.x), std::max(0, next.y)});
    // The box around a single point is grown by a grid unit, so that the surroundings of the point
    // come into view as well.
    canvas.Reveal(DrawingBox::Between(mouse.Current(), mouse.Current()).GrownBy(unit));
    canvas.DragChanged();
}

bool StructureKeyboard::PressPageKey(const QKeyEvent& event) {
    if (event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown) return false;
    DrawingBox visible = canvas.Visible();
    // One grid unit less than the visible height, so that consecutive pages overlap: 400 high with
    // a unit of 10 gives 39 steps.
    int page = (visible.bottom - visible.top) / int(settings.gridUnit) - 1;
    DragMouse({0, event.key() == Qt::Key_PageUp ? -page : page});
    return true;
}

// ---- On what is selected

void StructureKeyboard::PressArrow(DrawingPoint direction, const QKeyEvent& event) {
    // Arrows of the number pad carry this modifier, which would make the comparisons below fail.
    Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
    bool isFree = caret.IsShown() && !caret.Text();
    // A running drag takes the arrows whatever the modifiers, so it must be tested before the
    // other commands.
    if (isDragging || (isFree && modifiers == Qt::ShiftModifier)) return DragMouse(direction);
    if (modifiers == (Qt::ShiftModifier | Qt::ControlModifier)) {
        // With Ctrl and Shift, up and down resize while left and right move.
        if (direction.y) return mouse.ResizeSelected(direction.y);
        return mouse.MoveSelected(direction, true);
    }
    if (modifiers & Qt::ShiftModifier) return mouse.MoveSelected(direction);
    LeaveSelection(direction);
}

void StructureKeyboard::LeaveSelection(DrawingPoint direction) {
    // The box is copied before the selection is emptied, as it depends on what is selected. With
    // its corner at (100, 60) and a unit of 10, Left puts the caret at (90, 60).
    if (std::optional<DrawingBox> box = drawing.BoxOfSelection()) {
        document.Select({});
        int unit = int(settings.gridUnit);
        caret.ShowFree({box->left + direction.x * unit, box->top + direction.y * unit});
    } else {
        caret.Show();
    }
    canvas.CaretChanged();
}

bool StructureKeyboard::PressOtherKey(const QKeyEvent& event) {
    switch (event.key()) {
        case Qt::Key_Tab: SelectNext(false); break;
        case Qt::Key_Backtab: SelectNext(true); break;
        case Qt::Key_Backspace: Q_EMIT canvas.deletionRequested(); break;
        case Qt::Key_Plus: canvas.ZoomBy(1); break;
        case Qt::Key_Minus: canvas.ZoomBy(-1); break;
        case Qt::Key_Return:
        case Qt::Key_Enter: OpenSelected(); break;
        default: return false;
    }
    return true;
}

// The tables, each followed by its joins that weren't listed before, then the notes.
static std::vector<ElementReference> orderOfTab(const StructureDrawing& drawing) {
    // One list for each table, by its position in the drawing. A join goes to the end with the
    // lower position: one between tables 3 and 1 is listed after table 1, and just once.
    std::vector<std::vector<ElementReference>> joins(drawing.Tables().size());
    for (const JoinShape& join : drawing.Joins())
        joins[std::min(join.ends[0].table, join.ends[1].table)].push_back({ElementKind::join, join.id});
    std::vector<ElementReference> order;
    for (std::size_t i = 0; i < joins.size(); i++) {
        order.push_back({ElementKind::table, drawing.Tables()[i].id});
        order.insert(order.end(), joins[i].begin(), joins[i].end());
    }
    for (const NoteShape& note : drawing.Notes()) order.push_back({ElementKind::note, note.id});
    return order;
}

void StructureKeyboard::SelectNext(bool backwards) {
    // Ends a change made by keys before the selection it applies to is replaced.
    mouse.EndKeys();
    const std::vector<ElementReference> order = orderOfTab(drawing);
    if (order.empty()) return;
    auto selected =
        std::ranges::find_if(order, [&](ElementReference element) { return drawing.IsSelected(element); });
    std::size_t count = order.size(), place = std::size_t(selected - order.begin());
    // Nothing is selected, so start where the step below lands on an end: of 5 elements, forwards
    // goes from 4 to 0, and backwards from 0 to 4.
    if (selected == order.end()) place = backwards ? 0 : count - 1;
    // Going back adds count - 1, because subtracting 1 from an unsigned 0 would wrap around.
    place = (place + (backwards ? count - 1 : 1)) % count;
    document.Select({order[place]});
    canvas.ShowSelection();
}

void StructureKeyboard::OpenSelected() {
    // Opens just the first table, join or note it meets; other kinds, such as contexts, are
    // skipped.
    for (ElementReference element : document.Universe().Selected()) {
        if (element.kind == ElementKind::table || element.kind == ElementKind::join)
            return Q_EMIT canvas.elementActivated(element);
        if (element.kind == ElementKind::note) return EditNote(element.id);
    }
}

void StructureKeyboard::EditNote(reporting::ElementId id) {
    // The id must belong to a note of the drawing, as the result is dereferenced unchecked.
    const NoteShape& note = *drawing.FindNote(id);
    document.Select({});
    caret.PutAt({note.x, note.y});
    canvas.CaretChanged();
}
