/*
 * Turns mouse, keyboard and input method events into calls of the mouse and caret objects, and
 * shows their state over the drawing. The drawing is shared with other canvases, so changes that
 * they must show too are announced by signals, while the zoom, the scroll position and the caret
 * belong to this view. Most actions on the drawing end in CaretChanged, which reveals the caret
 * and reports its move. A stored view is applied in two steps: the zoom and the caret at once, the
 * scroll position only after the widget is shown.
 */
#include "designeragent/windows/structure_canvas.h"

#include <QContextMenuEvent>
#include <QMouseEvent>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QTimerEvent>
#include <algorithm>

#include "designeragent/windows/structure_painter.h"
#include "designeragent/windows/universe_pages.h"

using mavik::ElementKind;
using mavik::ElementReference;

StructureCanvas::StructureCanvas(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings,
                                 StructureDrawing& shownDrawing)
    : DrawingArea(shownDrawing, drawingSettings),
      document(shownDocument),
      settings(drawingSettings),
      drawing(shownDrawing),
      caret(document, drawing, settings,
            [this](std::string_view text) { return structureTextWidth(text, int(settings.gridUnit)); }),
      mouse(document, drawing, settings, caret),
      columnBar(new QScrollBar(Qt::Vertical, viewport())) {
    // Moves arrive without a pressed button too, so the pointer's shape can follow what is under
    // it.
    viewport()->setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    columnBar->hide();
    columnBar->setCursor(Qt::ArrowCursor);
    connect(columnBar, &QScrollBar::valueChanged, this, [this](int first) {
        const TableShape* table = ScrolledTable();
        // Stops when the drawing already has this first row, so only a real scrolling reaches the
        // other canvases.
        if (!table || table->FirstRow() == first) return;
        drawing.ScrollTable(table->id, first);
        Q_EMIT tableScrolled();
    });
}

void StructureCanvas::Repaint() {
    DrawingArea::Repaint();
    UpdateColumnBar();
}

void StructureCanvas::DrawingChanged() {
    mouse.Cancel();  // what is dragged may be gone
    dragElsewhere = {};
    caret.Follow();
    LeaveCaretToSelection();
    ReachTo({});
    Repaint();
}

// Keys are for what is selected now.
void StructureCanvas::LeaveCaretToSelection() {
    if (!drawing.HasSelection() || !caret.IsShown()) return;
    caret.Hide();
    Q_EMIT caretMoved();
}

void StructureCanvas::SelectionChanged() {
    LeaveCaretToSelection();
    // During a press the drawing must not move away under the mouse; FinishPress centres once it
    // is over.
    if (!mouse.IsPressed()) CentreOnSelection();
    Repaint();
}

void StructureCanvas::LeaveCaret() {
    caret.Hide();
    CaretChanged();
}

void StructureCanvas::CentreOnSelection() {
    if (settings.centresOnSelection) ShowSelection();
}

// Exceptions must not pass through Qt's event loop, so what an action throws ends here as a
// message in the failed signal.
void StructureCanvas::Attempt(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        Q_EMIT failed(QString::fromUtf8(error.what()));
    }
}

void StructureCanvas::ShowSelection() {
    // The call queues itself again until the scroll queued by showEvent has taken viewToShow. A
    // hidden canvas goes on at once, as it would otherwise queue itself without end.
    if (viewToShow && isVisible()) {  // it gets its size and its view first
        QMetaObject::invokeMethod(this, &StructureCanvas::ShowSelection, Qt::QueuedConnection);
        return;
    }
    if (std::optional<DrawingBox> box = drawing.BoxOfSelection()) Show(*box);
}

void StructureCanvas::Propose(std::vector<mavik::JoinValues> joins) {
    drawing.Propose(std::move(joins));
    std::optional<DrawingBox> box;
    // The joins were moved into the drawing, so they are read back from there. The box grows to
    // hold the tables at both ends of each proposal.
    for (const JoinShape& join : drawing.ProposedJoins()) {
        for (const JoinShape::End& end : join.ends) {
            DrawingBox table = drawing.Tables()[end.table].Box();
            box = box ? box->With(table) : table;
        }
    }
    if (box) Show(*box);
    Repaint();
}

void StructureCanvas::resizeEvent(QResizeEvent* event) {
    DrawingArea::resizeEvent(event);
    UpdateColumnBar();
}

void StructureCanvas::scrollContentsBy(int dx, int dy) {
    DrawingArea::scrollContentsBy(dx, dy);
    UpdateColumnBar();
}

DrawingView StructureCanvas::View() const {
    // Before the first scroll the corner isn't that of the stored view yet, so storing the layout
    // then must give back the view still waiting.
    if (viewToShow) return *viewToShow;
    DrawingPoint corner = PointAt({0, 0});
    return {ZoomIndex(), corner.x, corner.y, caret.Place().x, caret.Place().y};
}

void StructureCanvas::ShowView(const DrawingView& view) {
    viewToShow = view;
    SetZoomIndex(view.zoom);
    caret.ShowFree({view.caretX, view.caretY});
    // Caret and selection exclude each other: keys go to one of them.
    if (drawing.HasSelection()) caret.Hide();
}

// A window gets its size in several steps, and only then its scroll bars have their range.
void StructureCanvas::showEvent(QShowEvent* event) {
    DrawingArea::showEvent(event);
    if (!viewToShow) return;
    auto scroll = [this] {
        // Taking the view out makes a second queued call do nothing, should the canvas be shown
        // twice before the first one runs.
        std::optional<DrawingView> view = std::exchange(viewToShow, std::nullopt);
        if (!view) return;
        ScrollTo({view->x, view->y});
        // A view equal to the default one has no place worth keeping, so a better one may be
        // sought.
        if (*view == DrawingView()) ShowFirstTables();
    };
    QMetaObject::invokeMethod(this, scroll, Qt::QueuedConnection);
}

// The corner of a large drawing may be empty: then the most joined table is a better place to begin.
void StructureCanvas::ShowFirstTables() {
    const std::vector<TableShape>& tables = drawing.Tables();
    auto isVisible = [visible = Visible()](const TableShape& table) { return table.Box().Meets(visible); };
    if (tables.empty() || std::ranges::any_of(tables, isVisible)) return;
    Show(std::ranges::max_element(tables, {}, &TableShape::JoinEndCount)->Box());
}

// ---- Columns of a long table

const TableShape* StructureCanvas::ScrolledTable() const {
    const mavik::Selection& selected = document.Universe().Selected();
    // The bar serves a single selected table, and only if some of its rows are hidden. Any other
    // selection gives null, which hides the bar.
    if (selected.size() != 1 || selected.begin()->kind != ElementKind::table) return nullptr;
    const TableShape* table = drawing.FindTable(selected.begin()->id);
    return table && table->HiddenRowCount() > 0 ? table : nullptr;
}

void StructureCanvas::UpdateColumnBar() {
    const TableShape* table = mouse.IsMoved() ? nullptr : ScrolledTable();
    if (!table) return columnBar->hide();
    DrawingBox strip = table->ScrollStrip();
    QPointF corner = PlaceOf({strip.left, strip.top});
    columnBar->setGeometry(int(corner.x()) + 1, int(corner.y()), columnBar->sizeHint().width(),
                           int((strip.bottom - strip.top) * Scale()) + 1);
    QSignalBlocker shows(columnBar);  // where this table stands, which is no scrolling of it
    // The range comes before the value, because a scroll bar clamps its value to the range it has
    // at that moment.
    columnBar->setRange(0, table->LastFirstRow());
    // A page keeps one row in sight: 10 shown rows give a step of 9, and a single row still gives
    // 1.
    columnBar->setPageStep(std::max(1, table->ShownRowCount() - 1));
    columnBar->setValue(table->FirstRow());
    columnBar->show();
}

// ---- Painting

void StructureCanvas::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    PaintPicture(painter);
    TurnToUnits(painter);
    StructurePainter structure(painter, drawing, settings, palette());
    // Only the canvas with the focus draws its caret, so two views never show two of them.
    if (caret.IsShown() && hasFocus()) structure.DrawCaret(caret);
    structure.DrawOnTop(mouse.OnTop(Visible()));
    structure.DrawOnTop(dragElsewhere);
}

void StructureCanvas::PaintDrawing(QPainter& painter, const DrawingBox& visible) const {
    StructurePainter structure(painter, drawing, settings, palette());
    if (isGridShown) structure.DrawGrid(visible);
    if (arePageBreaksShown) PaintPageBreaks(painter);
    structure.DrawAll(visible);
}

void StructureCanvas::PaintPageBreaks(QPainter& painter) const {
    DrawingBox bounds = drawing.Bounds();
    // The bounds are the last places used, hence one more for the size.
    DrawingPages pages(pageSetupOf(document.Universe()), bounds.right + 1, bounds.bottom + 1);
    int width = pages.across * pages.pageWidth, height = pages.down * pages.pageHeight;
    QPen pen(Qt::red, 1, Qt::DotLine);
    // A cosmetic pen stays one pixel wide at every zoom.
    pen.setCosmetic(true);
    painter.setPen(pen);
    for (int column = 1; column <= pages.across; column++)
        painter.drawLine(column * pages.pageWidth, 0, column * pages.pageWidth, height);
    for (int row = 1; row <= pages.down; row++)
        painter.drawLine(0, row * pages.pageHeight, width, row * pages.pageHeight);
}

// ---- Mouse

void StructureCanvas::ShowPointer(const QPointF& position) {
    using enum StructureMouse::Pointer;
    constexpr std::pair<StructureMouse::Pointer, Qt::CursorShape> shapes[] = {
        {usual, Qt::ArrowCursor},     {text, Qt::IBeamCursor},        {item, Qt::PointingHandCursor},
        {movable, Qt::SizeAllCursor}, {upAndDown, Qt::SizeVerCursor}, {leftAndRight, Qt::SizeHorCursor},
        {link, Qt::CrossCursor},
    };
    // The result of the search is dereferenced unchecked, so each value that PointerAt can return
    // needs an entry in the table above.
    viewport()->setCursor(std::ranges::find(shapes, mouse.PointerAt(PointAt(position)),
                                            &std::pair<StructureMouse::Pointer, Qt::CursorShape>::first)
                              ->second);
}

void StructureCanvas::DragChanged() {
    viewport()->update();
    Q_EMIT dragged();
}

void StructureCanvas::ShowDragOf(const StructureCanvas& other) {
    dragElsewhere = other.mouse.OnTop(Visible());
    viewport()->update();
}

void StructureCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Kept in viewport coordinates, since the timer needs the place again after the drawing has
    // scrolled beneath it.
    pointer = event->position();
    isKeyboardDrag = false;
    Attempt([&] {
        mouse.Press(PointAt(pointer), {.switches = bool(event->modifiers() & Qt::ControlModifier),
                                       .adds = bool(event->modifiers() & Qt::ShiftModifier)});
    });
    CaretChanged();
}

void StructureCanvas::mouseMoveEvent(QMouseEvent* event) {
    if (mouse.IsPressed() && !isKeyboardDrag) {
        pointer = event->position();
        mouse.MoveTo(PointAt(pointer));
        constexpr int stepTime = 30;
        // A pointer resting outside sends no more moves, so a timer goes on scrolling every 30
        // milliseconds.
        if (!viewport()->rect().contains(pointer.toPoint()) && !scrollTimer.isActive())
            scrollTimer.start(stepTime, this);
        UpdateColumnBar();
        DragChanged();
    }
    ShowPointer(event->position());
}

bool StructureCanvas::ScrollsBy(const QPointF& position) const {
    constexpr int edge = 24;
    // The viewport and a margin of 24 pixels around it: at a width of 400, an x of 410 still
    // scrolls and 430 doesn't.
    return viewport()->rect().adjusted(-edge, -edge, edge, edge).contains(position.toPoint());
}

// What is dragged over the edge takes the drawing along.
void StructureCanvas::timerEvent(QTimerEvent* event) {
    if (event->timerId() != scrollTimer.timerId()) return DrawingArea::timerEvent(event);
    QRect visible = viewport()->rect();
    if (!mouse.IsPressed() || visible.contains(pointer.toPoint())) return scrollTimer.stop();
    // Dragged elements pause the scrolling beyond the margin, but the timer runs on and resumes
    // when the pointer comes nearer. Other drags scroll at any distance.
    if (mouse.MovesElements() && !ScrollsBy(pointer)) return;
    int step = int(settings.gridUnit * Scale());
    auto scroll = [&](QScrollBar* bar, double position, int length) {
        if (position < 0) bar->setValue(bar->value() - step);
        if (position >= length) bar->setValue(bar->value() + step);
    };
    // The drawing's reach is extended by a step before the bars are moved, as a bar can't go past
    // its maximum. At a width of 400 and a step of 10 the reach goes to 410, but only on the side
    // where the pointer is outside.
    if (mouse.MovesElements()) {
        int right = visible.width() + (pointer.x() >= visible.width() ? step : 0);
        int bottom = visible.height() + (pointer.y() >= visible.height() ? step : 0);
        ReachTo(PointAt(QPointF(right, bottom)));
    }
    scroll(horizontalScrollBar(), pointer.x(), visible.width());
    scroll(verticalScrollBar(), pointer.y(), visible.height());
    // The pointer rests, but after the scroll it stands over another point of the drawing.
    mouse.MoveTo(PointAt(pointer));
    DragChanged();
}

void StructureCanvas::FinishPress() {
    // The flag is cleared first, so that the press counts as over even if the release fails.
    // Attempt catches that failure, and the steps below still bring the view up to date.
    bool isByKeyboard = std::exchange(isKeyboardDrag, false);
    scrollTimer.stop();
    Attempt([&] {
        if (std::optional<DrawnLink> link = mouse.Release()) Q_EMIT linkDrawn(*link);
    });
    DragChanged();
    // After a drag by keys that selected nothing, the caret goes on from where the drag ended.
    if (isByKeyboard && !drawing.HasSelection()) caret.ShowFree(mouse.Current());
    CentreOnSelection();
    UpdateColumnBar();
    CaretChanged();
}

void StructureCanvas::mouseReleaseEvent(QMouseEvent* event) {
    // The press may have been cancelled meanwhile, by Escape or a changed drawing; then the
    // release has nothing to finish.
    if (event->button() != Qt::LeftButton || !mouse.IsPressed()) return;
    mouse.MoveTo(PointAt(event->position()));
    FinishPress();
    ShowPointer(event->position());
}

void StructureCanvas::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    auto element = drawing.ElementAt(PointAt(event->position()));
    if (!element) {
        // In the note being edited a double click selects a word. Elsewhere it activates the
        // element, or reports the empty spot.
        Q_EMIT emptySpotActivated();
    } else if (caret.Note() == element->id && element->kind == ElementKind::note) {
        caret.SelectWord();
        CaretChanged();
    } else {
        Q_EMIT elementActivated(*element);
    }
}

void StructureCanvas::contextMenuEvent(QContextMenuEvent* event) {
    if (event->reason() == QContextMenuEvent::Mouse) {
        DrawingPoint point = PointAt(event->pos());
        std::optional<ElementReference> element = drawing.ElementAt(point);
        // A click into the note being edited keeps its caret and marked text for the menu's
        // commands. A menu opened by key changes neither caret nor selection.
        bool isEdited = element && element->kind == ElementKind::note && element->id == caret.Note();
        if (!isEdited) {
            mouse.Press(point, {});
            mouse.Cancel();
            if (!element) caret.ShowFree(point);
            // An element that is already selected keeps the whole selection, so the menu can act
            // on several.
            if (element && !drawing.IsSelected(*element)) document.Select({*element});
            CaretChanged();
        }
    }
    Q_EMIT menuRequested(event->globalPos());
}

// ---- Keyboard

void StructureCanvas::SelectNext(bool backwards) {
    mouse.EndKeys();
    const std::vector<TableShape>& tables = drawing.Tables();
    if (tables.empty()) return;
    auto selected = std::ranges::find_if(tables, [&](const TableShape& table) {
        return drawing.IsSelected({ElementKind::table, table.id});
    });
    std::size_t count = tables.size(), place = std::size_t(selected - tables.begin());
    // Starts beside the end, so the step below lands on it. With three tables and none selected,
    // forwards gives (2 + 1) % 3 = 0, the first, and backwards (0 + 2) % 3 = 2, the last. Adding
    // count - 1 instead of subtracting 1 keeps the unsigned place from going below zero.
    if (selected == tables.end()) place = backwards ? 0 : count - 1;
    place = (place + (backwards ? count - 1 : 1)) % count;
    document.Select({{ElementKind::table, tables[place].id}});
    ShowSelection();
}

void StructureCanvas::LeaveSelection(DrawingPoint direction) {
    // The box is taken before the selection is cleared, since the caret starts one grid step from
    // its corner.
    if (std::optional<DrawingBox> box = drawing.BoxOfSelection()) {
        document.Select({});
        int unit = int(settings.gridUnit);
        caret.ShowFree({box->left + direction.x * unit, box->top + direction.y * unit});
    } else {
        caret.Show();
    }
    CaretChanged();
}

void StructureCanvas::CaretChanged() {
    if (caret.IsShown()) {
        DrawingPoint place = caret.Place();
        Reveal(DrawingBox::Between(place, place).GrownBy(int(settings.gridUnit)));
    }
    viewport()->update();
    Q_EMIT caretMoved();
}

void StructureCanvas::Type(const QString& letters) {
    Attempt([&] { caret.Type(letters.toStdString()); });
    CaretChanged();
}

// Returns whether the key was used. False lets PressKey try the columns, the arrows and the
// general keys.
bool StructureCanvas::PressCaretKey(const QKeyEvent& event) {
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
            // Outside a note Escape isn't for the caret. Inside one it ends the editing by
            // selecting the note, which takes the caret away.
            if (caret.Note() == 0) return false;
            document.Select({{ElementKind::note, caret.Note()}});
            break;
        default: {
            // Alt Gr writes letters with Ctrl and Alt.
            bool isCommand = isControl != bool(event.modifiers() & Qt::AltModifier);
            if (event.text().isEmpty() || !event.text()[0].isPrint() || isCommand) return false;
            // A space outside of text selects the element under the caret instead of being typed.
            if (event.key() == Qt::Key_Space && !caret.Text()) {
                if (auto element = drawing.ElementAt(caret.Place())) document.Select({*element});
            } else {
                Type(event.text());
            }
        }
    }
    CaretChanged();
    return true;
}

// The columns of a long table scroll by the keys of its scroll bar.
bool StructureCanvas::PressColumnKey(const QKeyEvent& event) {
    if (!columnBar->isVisible() || event.modifiers() != Qt::NoModifier) return false;
    int step = 0;
    switch (event.key()) {
        case Qt::Key_Up: step = -1; break;
        case Qt::Key_Down: step = 1; break;
        case Qt::Key_PageUp: step = -columnBar->pageStep(); break;
        case Qt::Key_PageDown: step = columnBar->pageStep(); break;
        // The steps for Home and End overshoot and the bar clamps them: at value 3 of 12, Home
        // gives -9 and so 0, End 15 and so 12.
        case Qt::Key_Home: step = -columnBar->maximum(); break;
        case Qt::Key_End: step = columnBar->maximum(); break;
        default: return false;
    }
    columnBar->setValue(columnBar->value() + step);
    return true;
}

// Shift presses the mouse's button where the free caret stands, until the key is released.
void StructureCanvas::DragCaret(DrawingPoint direction) {
    // Only the first step presses; later ones move the press that is already held.
    if (!isKeyboardDrag) mouse.Press(caret.Place(), {});
    isKeyboardDrag = true;
    int unit = int(settings.gridUnit);
    DrawingPoint next = mouse.Current() + DrawingPoint{direction.x * unit, direction.y * unit};
    // The drag stops at the left and upper edges: with a unit of 10, a step left from x 0 gives
    // -10 and so 0.
    mouse.MoveTo({std::max(0, next.x), std::max(0, next.y)});
    Reveal(DrawingBox::Between(mouse.Current(), mouse.Current()).GrownBy(unit));
    DragChanged();
}

void StructureCanvas::PressArrow(DrawingPoint direction, Qt::KeyboardModifiers modifiers) {
    bool isFree = caret.IsShown() && !caret.Text();
    // The order matters: a drag under way takes every arrow. After that, Ctrl and Shift together
    // resize for up and down and move for left and right, Shift alone moves, and an arrow without
    // Shift leaves the selection.
    if (isKeyboardDrag || (isFree && modifiers == Qt::ShiftModifier)) return DragCaret(direction);
    if (modifiers == (Qt::ShiftModifier | Qt::ControlModifier))
        return direction.y ? mouse.ResizeSelected(direction.y) : mouse.MoveSelected(direction, true);
    if (modifiers & Qt::ShiftModifier) return mouse.MoveSelected(direction);
    LeaveSelection(direction);
}

void StructureCanvas::keyPressEvent(QKeyEvent* event) {
    // A running drag takes Escape before the caret can. The reach that scrolling may have extended
    // is reset too.
    if (event->key() == Qt::Key_Escape && mouse.IsPressed()) {
        isKeyboardDrag = false;
        mouse.Cancel();
        if (!drawing.HasSelection()) caret.Show();
        DragChanged();
        ReachTo({});
        return UpdateColumnBar();
    }
    Attempt([&] { PressKey(event); });
}

void StructureCanvas::PressKey(QKeyEvent* event) {
    constexpr std::pair<Qt::Key, DrawingPoint> arrows[] = {
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    auto arrow = std::ranges::find(arrows, event->key(), &std::pair<Qt::Key, DrawingPoint>::first);
    bool isArrow = arrow != std::end(arrows);
    bool isCaretDrag = !caret.Text() && (event->modifiers() & Qt::ShiftModifier);
    if (isCaretDrag && (caret.IsShown() || isKeyboardDrag)) {
        // A page is the visible height in grid steps less one: 300 units at a grid of 10 give 29.
        int page = (Visible().bottom - Visible().top) / int(settings.gridUnit) - 1;
        if (event->key() == Qt::Key_PageUp) return DragCaret({0, -page});
        if (event->key() == Qt::Key_PageDown) return DragCaret({0, page});
    }
    // Shift with an arrow at a free caret is kept from PressCaretKey, which would only move the
    // caret, so that it reaches PressArrow and drags.
    if (caret.IsShown() && !(isArrow && isCaretDrag) && PressCaretKey(*event)) return;
    if (PressColumnKey(*event)) return;
    if (isArrow) return PressArrow(arrow->second, event->modifiers() & ~Qt::KeypadModifier);
    switch (event->key()) {
        case Qt::Key_Tab: return SelectNext(false);
        case Qt::Key_Backtab: return SelectNext(true);
        case Qt::Key_Backspace: return Q_EMIT deletionWished();
        case Qt::Key_Plus: return SetZoomIndex(ZoomIndex() + 1);
        case Qt::Key_Minus: return SetZoomIndex(ZoomIndex() - 1);
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // The first table, join or note decides. Each branch returns at once, because
            // activating or editing can change the selection that the loop runs over, as EditNote
            // does by clearing it.
            for (ElementReference element : document.Universe().Selected()) {
                if (element.kind == ElementKind::table || element.kind == ElementKind::join)
                    return Q_EMIT elementActivated(element);
                if (element.kind == ElementKind::note) return EditNote(element.id);
            }
            return;
        default: DrawingArea::keyPressEvent(event);
    }
}

void StructureCanvas::keyReleaseEvent(QKeyEvent* event) {
    // Releasing Shift is to a drag by keys what releasing the button is to a drag by mouse.
    if (event->key() == Qt::Key_Shift) {
        mouse.EndKeys();
        if (isKeyboardDrag) return FinishPress();
    }
    DrawingArea::keyReleaseEvent(event);
}

void StructureCanvas::EditNote(mavik::ElementId id) {
    // The note must exist, as the result of the search isn't checked.
    const NoteShape& note = *drawing.FindNote(id);
    document.Select({});
    caret.PutAt({note.x, note.y});
    CaretChanged();
}

void StructureCanvas::inputMethodEvent(QInputMethodEvent* event) {
    // Only finished text is typed; what is still being composed isn't shown.
    if (!event->commitString().isEmpty()) Type(event->commitString());
    event->accept();
}

// Also where the menu key opens the menu.
QVariant StructureCanvas::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled) return caret.IsShown();
    if (query != Qt::ImCursorRectangle) return DrawingArea::inputMethodQuery(query);
    DrawingPoint place = caret.Place();
    // A selection goes before the caret, so the menu opens at its upper left corner.
    if (std::optional<DrawingBox> selected = drawing.BoxOfSelection())
        place = {selected->left, selected->top};
    return QRectF(PlaceOf(place), QSizeF(1, settings.gridUnit * Scale()));
}

void StructureCanvas::focusInEvent(QFocusEvent* event) {
    DrawingArea::focusInEvent(event);
    if (!drawing.HasSelection()) caret.Show();
    viewport()->update();
}

void StructureCanvas::focusOutEvent(QFocusEvent* event) {
    DrawingArea::focusOutEvent(event);
    mouse.EndKeys();
    // Without the focus the release of Shift would never arrive, so a drag by keys is given up.
    // One by mouse goes on.
    if (std::exchange(isKeyboardDrag, false)) {
        mouse.Cancel();
        DragChanged();
    }
    viewport()->update();
}
