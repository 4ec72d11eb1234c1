/*
 * Shows the drawing of tables and joins and turns events of mouse, keyboard and scroll bars into
 * calls on the mouse, keyboard, caret and drawing objects. A press goes from mousePressEvent
 * through mouseMoveEvent and the scroll timer to FinishPress or CancelPress, and a drag by
 * keyboard can end in the same two. The picture of the drawing is painted first, then the caret
 * and what is dragged on top, so that a drag only has to update the viewport. Caret and selection
 * compete for the keys, so the caret is hidden while elements are selected.
 */
#include "designeragent/windows/structure/structure_canvas.h"

#include <QContextMenuEvent>
#include <QMouseEvent>
#include <QScrollBar>
#include <QTimerEvent>
#include <algorithm>

#include "designeragent/windows/print/page_layout.h"
#include "designeragent/windows/structure/column_scroll_bar.h"
#include "designeragent/windows/structure/structure_painter.h"

using reporting::ElementKind;
using reporting::ElementReference;

// Members are built in the order in which the class declares them. The mouse is given the caret,
// and the keyboard is given the mouse and the column bar, so each has to be declared after what it
// takes.
StructureCanvas::StructureCanvas(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings,
                                 StructureDrawing& shownDrawing)
    : DrawingArea(shownDrawing, drawingSettings),
      document(shownDocument),
      settings(drawingSettings),
      drawing(shownDrawing),
      caret(document, drawing, settings,
            [this](std::string_view text) { return structureTextWidth(text, int(settings.gridUnit)); }),
      mouse(document, drawing, settings, caret),
      columnBar(new ColumnScrollBar(viewport())),
      keyboard(*this, mouse, *columnBar, document, settings) {
    // Moves have to arrive without a pressed button too, for the pointer's shape and for
    // mouseMoved().
    viewport()->setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    // A value that the table already shows is ignored, so that only a real change scrolls the
    // table and sends tableScrolled().
    connect(columnBar, &QScrollBar::valueChanged, this, [this](int first) {
        const TableShape* table = ScrolledTable();
        if (!table || table->FirstRow() == first) return;
        drawing.ScrollTable(table->id, first);
        Q_EMIT tableScrolled();
    });
}

// The column bar is a widget of its own above the drawing, so it has to be placed again whenever
// the drawing is repainted.
void StructureCanvas::Repaint() {
    DrawingArea::Repaint();
    UpdateColumnBar();
}

// The drag is dropped and the caret refreshed before anything is painted, as both may refer to
// elements of the earlier drawing.
void StructureCanvas::DrawingChanged() {
    mouse.Cancel();  // what is dragged may be gone
    dragElsewhere = {};
    caret.Refresh();
    HideCaretIfSelected();
    ReachTo({});
    Repaint();
}

// Hides the caret while elements are selected, as keys then act on these.
void StructureCanvas::HideCaretIfSelected() {
    if (!drawing.HasSelection() || !caret.IsShown()) return;
    caret.Hide();
    Q_EMIT caretMoved();
}

// The view stays where it is while the mouse is pressed, as the drawing would otherwise move away
// under the pointer. FinishPress centres on the selection afterwards.
void StructureCanvas::SelectionChanged() {
    HideCaretIfSelected();
    if (!mouse.IsPressed()) CentreOnSelection();
    Repaint();
}

void StructureCanvas::HideCaret() {
    caret.Hide();
    CaretChanged();
}

void StructureCanvas::CentreOnSelection() {
    if (settings.centresOnSelection) ShowSelection();
}

// Only exceptions derived from std::exception are caught. Qt doesn't support exceptions that leave
// an event handler, so actions that can fail belong in here.
void StructureCanvas::Attempt(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        Q_EMIT failed(QString::fromUtf8(error.what()));
    }
}

// While a view is still waiting in a visible window, the call puts itself back into the event
// queue. It then runs after the scrolling that showEvent has queued, which would otherwise move
// the selection out of sight again.
void StructureCanvas::ShowSelection() {
    if (viewToShow && isVisible()) {  // the window isn't laid out yet
        QMetaObject::invokeMethod(this, &StructureCanvas::ShowSelection, Qt::QueuedConnection);
        return;
    }
    if (std::optional<DrawingBox> box = drawing.BoxOfSelection()) Show(*box);
}

// Whether the selection is in sight must be asked before the zoom changes what is visible. A
// selection that was out of sight doesn't pull the view to it.
void StructureCanvas::ZoomBy(int steps) {
    std::optional<DrawingBox> selected = drawing.BoxOfSelection();
    bool wasSeen = selected && selected->Meets(Visible());
    SetZoomIndex(ZoomIndex() + steps);
    if (wasSeen) Show(*selected);
}

// The box grows to hold the tables at both ends of every proposed join, so that they are brought
// into view together. An empty list leaves the view where it is and only repaints.
void StructureCanvas::Propose(std::vector<reporting::JoinValues> joins) {
    drawing.Propose(std::move(joins));
    std::optional<DrawingBox> box;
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

// A view that is still waiting is returned as it was given, since the scroll bars don't show its
// place yet. Otherwise the place is the point of the drawing in the viewport's upper left corner.
DrawingView StructureCanvas::View() const {
    if (viewToShow) return *viewToShow;
    DrawingPoint corner = PointAt({0, 0});
    return {ZoomIndex(), corner.x, corner.y, caret.Place().x, caret.Place().y};
}

// Zoom and caret are set at once, but the place has to wait in viewToShow until showEvent can
// scroll to it.
void StructureCanvas::ShowView(const DrawingView& view) {
    viewToShow = view;
    SetZoomIndex(view.zoom);
    caret.ShowFree({view.caretX, view.caretY});
    if (drawing.HasSelection()) caret.Hide();
}

// A new window gets its size in several steps. The scroll bars have their range only after the last one.
void StructureCanvas::showEvent(QShowEvent* event) {
    DrawingArea::showEvent(event);
    if (!viewToShow) return;
    // The view is taken out before it is used. If the window was shown twice before this runs, the
    // second call finds nothing and leaves the scroll bars alone.
    auto scroll = [this] {
        std::optional<DrawingView> view = std::exchange(viewToShow, std::nullopt);
        if (!view) return;
        // A view equal to the default one holds no place to return to.
        if (*view == DrawingView())
            ShowBeginning();
        else
            ScrollTo({view->x, view->y});
    };
    QMetaObject::invokeMethod(this, scroll, Qt::QueuedConnection);
}

// Shows the first table if the corner of the drawing is empty.
void StructureCanvas::ShowBeginning() {
    ScrollTo({0, 0});
    // The visible part is read here, after the scrolling above, so the tables are tested against
    // the corner and not against the earlier place.
    auto isVisible = [visible = Visible()](const TableShape& table) { return table.Box().Meets(visible); };
    const std::vector<TableShape>& tables = drawing.Tables();
    if (!tables.empty() && std::ranges::none_of(tables, isVisible)) Show(tables.front().Box());
}

// ---- Columns of a long table

const TableShape* StructureCanvas::ScrolledTable() const {
    const reporting::Selection& selected = document.Universe().Selected();
    if (selected.size() != 1 || selected.begin()->kind != ElementKind::table) return nullptr;
    const TableShape* table = drawing.FindTable(selected.begin()->id);
    return table && table->HiddenColumnCount() > 0 ? table : nullptr;
}

// The bar is hidden while the mouse moves something and comes back through FinishPress or
// CancelPress. Its strip is known in units of the drawing and turned into viewport positions,
// which is why scrolling and resizing call this as well.
void StructureCanvas::UpdateColumnBar() {
    const TableShape* table = mouse.IsMoved() ? nullptr : ScrolledTable();
    if (!table) return columnBar->hide();
    DrawingBox strip = table->ScrollStrip();
    columnBar->ShowFor(*table,
                       QRectF(PlaceOf({strip.left, strip.top}), PlaceOf({strip.right, strip.bottom})));
}

// ---- Painting

void StructureCanvas::paintEvent(QPaintEvent*) {
    // The order is from back to front. The picture is drawn before the painter is turned to the
    // units of the drawing, in which the caret and the dragged marks are given.
    QPainter painter(viewport());
    PaintPicture(painter);
    TurnToUnits(painter);
    StructurePainter structure(painter, drawing, settings, palette());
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

// The lines mark the right and lower edges of the pages, so the loops count from 1 up to and
// including the number of pages. With 2 pages across and 1 down, each 100 by 150, there are
// vertical lines at x = 100 and 200 and a horizontal one at y = 150.
void StructureCanvas::PaintPageBreaks(QPainter& painter) const {
    DrawingBox bounds = drawing.Bounds();
    DrawingPages pages(pageSetupOf(document.Universe()), bounds.right + 1, bounds.bottom + 1);
    int width = pages.across * pages.pageWidth, height = pages.down * pages.pageHeight;
    QPen pen(Qt::red, 1, Qt::DotLine);
    // A cosmetic pen keeps its width of one pixel at every zoom.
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
    // Any value that PointerAt can return needs a row here, as the result of the search is used
    // without a test.
    constexpr std::pair<StructureMouse::Pointer, Qt::CursorShape> shapes[] = {
        {usual, Qt::ArrowCursor},     {text, Qt::IBeamCursor},        {item, Qt::PointingHandCursor},
        {movable, Qt::SizeAllCursor}, {upAndDown, Qt::SizeVerCursor}, {leftAndRight, Qt::SizeHorCursor},
        {link, Qt::CrossCursor},
    };
    viewport()->setCursor(std::ranges::find(shapes, mouse.PointerAt(PointAt(position)),
                                            &std::pair<StructureMouse::Pointer, Qt::CursorShape>::first)
                              ->second);
}

void StructureCanvas::DragChanged() {
    viewport()->update();
    Q_EMIT dragged();
}

// The marks come from the other view's mouse but are asked for with the part visible here, as the
// two views can be scrolled differently.
void StructureCanvas::ShowDragOf(const StructureCanvas& other) {
    dragElsewhere = other.mouse.OnTop(Visible());
    viewport()->update();
}

void StructureCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    pointer = event->position();
    // A press of the mouse takes over from a drag by keyboard. With the flag still set,
    // mouseMoveEvent would ignore the moves.
    keyboard.isDragging = false;
    Attempt([&] {
        mouse.Press(PointAt(pointer), {.switches = bool(event->modifiers() & Qt::ControlModifier),
                                       .adds = bool(event->modifiers() & Qt::ShiftModifier)});
    });
    CaretChanged();
}

void StructureCanvas::mouseMoveEvent(QMouseEvent* event) {
    Q_EMIT mouseMoved(PointAt(event->position()));
    // A message that opened during the drag has received the release of the button.
    bool isReleased = !(event->buttons() & Qt::LeftButton);
    if (mouse.IsPressed() && !keyboard.isDragging && isReleased) CancelPress();
    if (mouse.IsPressed() && !keyboard.isDragging) {
        pointer = event->position();
        mouse.MoveTo(PointAt(pointer));
        constexpr int stepTime = 30;
        // A pointer that rests outside sends no more move events, so the timer has to keep the
        // drawing scrolling.
        if (!viewport()->rect().contains(pointer.toPoint()) && !scrollTimer.isActive())
            scrollTimer.start(stepTime, this);
        UpdateColumnBar();
        DragChanged();
    }
    ShowPointer(event->position());
}

// In a viewport 400 wide, x may lie between -24 and 423.
bool StructureCanvas::ScrollsBy(const QPointF& position) const {
    constexpr int edge = 24;
    return viewport()->rect().adjusted(-edge, -edge, edge, edge).contains(position.toPoint());
}

// Dragging beyond the edge scrolls the drawing.
void StructureCanvas::timerEvent(QTimerEvent* event) {
    if (event->timerId() != scrollTimer.timerId()) return DrawingArea::timerEvent(event);
    QRect visible = viewport()->rect();
    // The timer ends itself here once nothing is pressed or the pointer is back inside.
    if (!mouse.IsPressed() || visible.contains(pointer.toPoint())) return scrollTimer.stop();
    // Farther out the scrolling only pauses. The timer goes on, so that it resumes when the
    // pointer comes back near the edge.
    if (mouse.MovesElements() && !ScrollsBy(pointer)) return;
    int step = int(settings.gridUnit * Scale());
    auto scroll = [&](QScrollBar* bar, double position, int length) {
        if (position < 0) bar->setValue(bar->value() - step);
        if (position >= length) bar->setValue(bar->value() + step);
    };
    if (mouse.MovesElements()) {
        // A scroll bar doesn't go beyond its range, so ReachTo is called with the point one step
        // farther before the bars are moved. With a width of 400 and a step of 10, a pointer
        // beyond the right edge asks for 410.
        int right = visible.width() + (pointer.x() >= visible.width() ? step : 0);
        int bottom = visible.height() + (pointer.y() >= visible.height() ? step : 0);
        ReachTo(PointAt(QPointF(right, bottom)));
    }
    scroll(horizontalScrollBar(), pointer.x(), visible.width());
    scroll(verticalScrollBar(), pointer.y(), visible.height());
    // The drawing has moved under a pointer that may rest, so the same position now means another
    // place in the drawing.
    mouse.MoveTo(PointAt(pointer));
    DragChanged();
}

void StructureCanvas::FinishPress() {
    // The flag is cleared but its old value is kept, as it decides below whether the caret goes to
    // where the drag ended.
    bool isByKeyboard = std::exchange(keyboard.isDragging, false);
    scrollTimer.stop();
    Attempt([&] {
        if (std::optional<DrawnLink> link = mouse.Release()) Q_EMIT linkDrawn(*link);
    });
    DragChanged();
    if (isByKeyboard && !drawing.HasSelection()) caret.ShowFree(mouse.Current());
    // SelectionChanged left this out while the mouse was pressed.
    CentreOnSelection();
    UpdateColumnBar();
    CaretChanged();
}

// The scroll timer isn't stopped here, as timerEvent stops it when it finds nothing pressed.
void StructureCanvas::CancelPress() {
    keyboard.isDragging = false;
    mouse.Cancel();
    if (!drawing.HasSelection()) caret.Show();
    DragChanged();
    ReachTo({});
    UpdateColumnBar();
}

void StructureCanvas::mouseReleaseEvent(QMouseEvent* event) {
    // After a drag was cancelled with Escape, the button is still released later. That release
    // must not finish anything.
    if (event->button() != Qt::LeftButton || !mouse.IsPressed()) return;
    // The release can come at a place for which no move was reported, so the mouse is taken there
    // first.
    mouse.MoveTo(PointAt(event->position()));
    FinishPress();
    ShowPointer(event->position());
}

// Qt sends this in place of the second press, so no new press begins and the release that follows
// is ignored.
void StructureCanvas::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    auto element = drawing.ElementAt(PointAt(event->position()));
    if (!element) {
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
        // In the note that holds the caret, the caret is left as it is, so that the menu can act
        // on the text there.
        bool isEdited = element && element->kind == ElementKind::note && element->id == caret.Note();
        if (!isEdited) {
            // Press sets the place that PressedColumn() looks at, and Cancel keeps a drag from
            // starting.
            mouse.Press(point, {});
            mouse.Cancel();
            if (!element) caret.ShowFree(point);
            // An element that is already selected leaves the selection alone, so the menu acts on
            // all that is selected.
            if (element && !drawing.IsSelected(*element)) Attempt([&] { document.Select({*element}); });
            CaretChanged();
        }
    }
    Q_EMIT menuRequested(event->globalPos());
}

// ---- Keyboard

void StructureCanvas::CaretChanged() {
    if (caret.IsShown()) {
        DrawingPoint place = caret.Place();
        Reveal(DrawingBox::Between(place, place).GrownBy(int(settings.gridUnit)));
    }
    viewport()->update();
    Q_EMIT caretMoved();
}

void StructureCanvas::Type(const QString& text) {
    // Only the typing is guarded. The view follows the caret even if the typing failed.
    Attempt([&] { caret.Type(text.toStdString()); });
    CaretChanged();
}

void StructureCanvas::keyPressEvent(QKeyEvent* event) {
    // This comes before the other keys, so Escape ends a drag first, whether it was begun by mouse
    // or by keyboard.
    if (event->key() == Qt::Key_Escape && mouse.IsPressed()) return CancelPress();
    Attempt([&] {
        if (!keyboard.Press(*event)) DrawingArea::keyPressEvent(event);
    });
}

// A drag by keyboard lasts as long as Shift is held, so letting go of the key finishes it as
// releasing the button finishes one by mouse.
void StructureCanvas::keyReleaseEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Shift) {
        mouse.EndKeys();
        if (keyboard.isDragging) return FinishPress();
    }
    DrawingArea::keyReleaseEvent(event);
}

void StructureCanvas::inputMethodEvent(QInputMethodEvent* event) {
    // Only finished text is typed. Text that is still being composed isn't drawn.
    if (!event->commitString().isEmpty()) Type(event->commitString());
    event->accept();
}

// This is also the place of a context menu that is opened by a key.
QVariant StructureCanvas::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled) return caret.IsShown();
    if (query != Qt::ImCursorRectangle) return DrawingArea::inputMethodQuery(query);
    DrawingPoint place = caret.Place();
    // The caret is hidden while elements are selected, so their upper left corner stands in for
    // it.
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
    // The release of Shift would go to another widget, so a drag by keyboard can't be finished
    // later and is cancelled. A drag by mouse goes on, and mouseMoveEvent notices if its release
    // was missed.
    mouse.EndKeys();
    if (std::exchange(keyboard.isDragging, false)) {
        mouse.Cancel();
        DragChanged();
    }
    viewport()->update();
}
