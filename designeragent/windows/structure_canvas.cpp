#include "designeragent/windows/structure_canvas.h"

#include <QContextMenuEvent>
#include <QFontMetrics>
#include <QMouseEvent>
#include <QScrollBar>
#include <algorithm>
#include <cmath>

#include "designeragent/windows/structure_painter.h"
#include "designeragent/windows/universe_pages.h"

using mavik::ElementKind;
using mavik::ElementReference;

StructureCanvas::StructureCanvas(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings,
                                 QWidget* parent)
    : QAbstractScrollArea(parent),
      document(shownDocument),
      settings(drawingSettings),
      drawing(document.Universe(), settings,
              [this](std::string_view text) { return structureTextWidth(text, int(settings.gridUnit)); }),
      caret(document, drawing, settings,
            [this](std::string_view text) { return structureTextWidth(text, int(settings.gridUnit)); }) {
    viewport()->setBackgroundRole(QPalette::Base);
    viewport()->setAutoFillBackground(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
}

void StructureCanvas::Reload() {
    drawing.Reload();
    caret.Follow();
    UpdateScrollBars();
    viewport()->update();
}

void StructureCanvas::SelectionChanged() {
    if (drawing.HasSelection()) caret.Hide();
    if (drag == Drag::none) CentreOnSelection();
    viewport()->update();
}

void StructureCanvas::LeaveCaret() {
    caret.Hide();
    viewport()->update();
}

void StructureCanvas::CentreOnSelection() {
    if (settings.centresOnSelection) ShowSelection();
}

// ---- Places

double StructureCanvas::Scale() const {
    constexpr double steps[] = {4, 6, 8, 12, 16, 20, 24, 28, 32};
    return double(fontMetrics().height()) / settings.gridUnit * steps[zoomIndex] /
           steps[DrawingView::usualZoom];
}

QPointF StructureCanvas::Origin() const {
    return {-double(horizontalScrollBar()->value()), -double(verticalScrollBar()->value())};
}

DrawingPoint StructureCanvas::PointAt(const QPointF& position) const {
    QPointF point = (position - Origin()) / Scale();
    return {int(std::floor(point.x())), int(std::floor(point.y()))};
}

void StructureCanvas::UpdateScrollBars() {
    DrawingBox bounds = drawing.Bounds();
    double margin = 2 * settings.gridUnit;
    auto setRange = [](QScrollBar* bar, double length, int visible) {
        bar->setPageStep(visible);
        bar->setSingleStep(20);
        bar->setRange(0, std::max(0, int(length) - visible));
    };
    setRange(horizontalScrollBar(), (bounds.right + margin) * Scale(), viewport()->width());
    setRange(verticalScrollBar(), (bounds.bottom + margin) * Scale(), viewport()->height());
}

void StructureCanvas::SetZoomIndex(int index) {
    zoomIndex = std::clamp(index, 0, DrawingView::largestZoom);
    UpdateScrollBars();
    viewport()->update();
}

void StructureCanvas::ShowSelection() {
    if (std::optional<DrawingBox> box = drawing.BoxOfSelection()) Show(*box);
}

void StructureCanvas::Show(const DrawingBox& box) {
    auto centre = [&](QScrollBar* bar, int from, int to, int visible) {
        if (from * Scale() < bar->value() || to * Scale() > bar->value() + visible)
            bar->setValue(int((from + to) / 2.0 * Scale()) - visible / 2);
    };
    centre(horizontalScrollBar(), box.left, box.right, viewport()->width());
    centre(verticalScrollBar(), box.top, box.bottom, viewport()->height());
}

void StructureCanvas::Propose(std::vector<mavik::JoinValues> joins) {
    drawing.Propose(std::move(joins));
    std::optional<DrawingBox> box;
    for (const JoinShape& join : drawing.ProposedJoins()) {
        for (const JoinShape::End& end : join.ends) {
            DrawingBox table = drawing.Tables()[end.table].Box();
            box = box ? box->With(table) : table;
        }
    }
    if (box) Show(*box);
    viewport()->update();
}

QSize StructureCanvas::sizeHint() const {
    return {700, 500};
}

void StructureCanvas::resizeEvent(QResizeEvent*) {
    UpdateScrollBars();
}

DrawingView StructureCanvas::View() const {
    if (viewToShow) return *viewToShow;
    DrawingPoint corner = PointAt({0, 0});
    return {zoomIndex, corner.x, corner.y, caret.Place().x, caret.Place().y};
}

void StructureCanvas::ShowView(const DrawingView& view) {
    viewToShow = view;
    SetZoomIndex(view.zoom);
    caret.ShowFree({view.caretX, view.caretY});
    if (drawing.HasSelection()) caret.Hide();
}

// A window gets its size in several steps, and only then its scroll bars have their range.
void StructureCanvas::showEvent(QShowEvent* event) {
    QAbstractScrollArea::showEvent(event);
    if (!viewToShow) return;
    auto scroll = [this] {
        std::optional<DrawingView> view = std::exchange(viewToShow, std::nullopt);
        if (!view) return;
        horizontalScrollBar()->setValue(int(std::ceil(view->x * Scale())));
        verticalScrollBar()->setValue(int(std::ceil(view->y * Scale())));
    };
    QMetaObject::invokeMethod(this, scroll, Qt::QueuedConnection);
}

void StructureCanvas::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    painter.translate(Origin());
    painter.scale(Scale(), Scale());
    DrawingPoint from = PointAt(event->rect().topLeft()), to = PointAt(event->rect().bottomRight());
    DrawingBox visible{from.x, from.y, to.x + 1, to.y + 1};
    if (isGridShown) PaintGrid(painter, visible);
    if (arePageBreaksShown) PaintPageBreaks(painter);
    StructurePainter structure(painter, drawing, settings, palette());
    structure.DrawAll(visible);
    if (caret.IsShown() && hasFocus()) structure.DrawCaret(caret);
    PaintDrag(painter);
}

void StructureCanvas::PaintGrid(QPainter& painter, const DrawingBox& visible) const {
    constexpr double least = 3;  // pixels between two dots
    int unit = int(settings.gridUnit);
    if (unit * Scale() <= least) return;
    QPolygonF dots;
    for (int y = snapped(visible.top, unit); y <= visible.bottom; y += unit) {
        for (int x = snapped(visible.left, unit); x <= visible.right; x += unit) dots << QPointF(x, y);
    }
    QPen pen(palette().color(QPalette::Mid), 1);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawPoints(dots);
}

void StructureCanvas::PaintPageBreaks(QPainter& painter) const {
    DrawingBox bounds = drawing.Bounds();
    DrawingPages pages(pageSetupOf(document.Universe()), bounds.right + 1, bounds.bottom + 1);
    int width = pages.across * pages.pageWidth, height = pages.down * pages.pageHeight;
    QPen pen(Qt::red, 1, Qt::DotLine);
    pen.setCosmetic(true);
    painter.setPen(pen);
    for (int column = 1; column <= pages.across; column++)
        painter.drawLine(column * pages.pageWidth, 0, column * pages.pageWidth, height);
    for (int row = 1; row <= pages.down; row++)
        painter.drawLine(0, row * pages.pageHeight, width, row * pages.pageHeight);
}

void StructureCanvas::PaintDrag(QPainter& painter) const {
    painter.setPen(QPen(palette().color(QPalette::Highlight), 1, Qt::DashLine));
    painter.setBrush(Qt::NoBrush);
    QPointF from(pressed.x, pressed.y), to(current.x, current.y);
    if (drag == Drag::band) painter.drawRect(QRectF(from, to).normalized());
    if (drag == Drag::link) painter.drawLine(from, to);
    if (drag != Drag::move) return;
    DrawingPoint distance = drawing.LimitedMove({current.x - pressed.x, current.y - pressed.y});
    for (const DrawingBox& box : drawing.SelectedBoxes())
        painter.drawRect(box.left + distance.x, box.top + distance.y, box.right - box.left,
                         box.bottom - box.top);
}

// ---- Mouse

std::optional<StructureCanvas::Row> StructureCanvas::RowAt(DrawingPoint point) const {
    std::optional<ElementReference> element = drawing.ElementAt(point);
    if (!element || element->kind != ElementKind::table) return std::nullopt;
    int column = drawing.FindTable(element->id)->RowAt(point);
    return column < 0 ? std::nullopt : std::optional(Row{element->id, column});
}

void StructureCanvas::Click(bool extendsSelection) {
    std::optional<ElementReference> element = drawing.ElementAt(pressed);
    mavik::Selection selection;
    if (extendsSelection) selection = document.Universe().Selected();
    if (element && selection.erase(*element) == 0) selection.insert(*element);
    document.Select(std::move(selection));
    if (!element) caret.ShowFree(pressed);
    CaretChanged();
}

// What is selected moves; a row of another table begins a join, and its title moves that table. In a note
// that isn't selected one types.
void StructureCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    pressed = current = PointAt(event->position());
    std::optional<ElementReference> element = drawing.ElementAt(pressed);
    bool addsToSelection = event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier);
    caret.Hide();
    if (!element) {
        drag = Drag::band;
    } else if (element->kind == ElementKind::join) {
        drag = Drag::none;
    } else if (element->kind == ElementKind::table && !drawing.IsSelected(*element) && RowAt(pressed)) {
        drag = Drag::link;
    } else if (element->kind == ElementKind::table) {
        drag = Drag::move;
        if (!drawing.IsSelected(*element)) document.Select({*element});
    } else if (element->kind == ElementKind::note && drawing.IsSelected(*element)) {
        drag = Drag::move;
    } else if (element->kind == ElementKind::note && mavik::isOwnElement(element->id) && !addsToSelection) {
        drag = Drag::text;
        document.Select({});
        caret.PutAt(pressed);
    }
    CaretChanged();
}

void StructureCanvas::mouseMoveEvent(QMouseEvent* event) {
    if (drag == Drag::none) return;
    current = PointAt(event->position());
    if (drag == Drag::text) caret.ExtendTo(current);
    viewport()->update();
}

void StructureCanvas::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    Drag finished = std::exchange(drag, Drag::none);
    current = PointAt(event->position());
    std::optional<Row> from = RowAt(pressed), to = RowAt(current);
    if (finished == Drag::text) {
        caret.ExtendTo(current);
    } else if (current == pressed) {
        Click(event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier));
    } else if (finished == Drag::move) {
        MoveSelection({current.x - pressed.x, current.y - pressed.y});
    } else if (finished == Drag::band) {
        DrawingBox start{pressed.x, pressed.y, pressed.x, pressed.y};
        document.Select(drawing.ElementsIn(start.With({current.x, current.y, current.x, current.y})));
    } else if (finished == Drag::link && from && to && *from != *to) {
        Q_EMIT joinDrawn(*from, *to);
    }
    CentreOnSelection();
    viewport()->update();
}

void StructureCanvas::mouseDoubleClickEvent(QMouseEvent* event) {
    auto element = drawing.ElementAt(PointAt(event->position()));
    if (!element) return;
    if (caret.Note() == element->id && element->kind == ElementKind::note) {
        caret.SelectWord();
        return CaretChanged();
    }
    Q_EMIT elementActivated(*element);
}

void StructureCanvas::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    SetZoomIndex(zoomIndex + (event->angleDelta().y() > 0 ? 1 : -1));
}

void StructureCanvas::contextMenuEvent(QContextMenuEvent* event) {
    if (event->reason() == QContextMenuEvent::Mouse) {
        pressed = PointAt(event->pos());
        std::optional<ElementReference> element = drawing.ElementAt(pressed);
        bool isEdited = element && element->kind == ElementKind::note && element->id == caret.Note();
        if (!element) caret.ShowFree(pressed);
        if (element && !isEdited && !drawing.IsSelected(*element)) document.Select({*element});
    }
    Q_EMIT menuRequested(event->globalPos());
}

// ---- Keyboard

void StructureCanvas::MoveSelection(DrawingPoint wish) {
    DrawingPoint distance = drawing.LimitedMove(wish);
    if (distance == DrawingPoint()) return;
    document.Run("Move", [&](mavik::Universe& universe) {
        drawing.MoveSelected(universe, distance);
        return true;
    });
}

void StructureCanvas::SelectNext(bool backwards) {
    const std::vector<TableShape>& tables = drawing.Tables();
    if (tables.empty()) return;
    auto selected = std::ranges::find_if(tables, [&](const TableShape& table) {
        return drawing.IsSelected({ElementKind::table, table.id});
    });
    std::size_t count = tables.size(), place = std::size_t(selected - tables.begin());
    if (selected == tables.end()) place = backwards ? 0 : count - 1;
    place = (place + (backwards ? count - 1 : 1)) % count;
    document.Select({{ElementKind::table, tables[place].id}});
    ShowSelection();
}

void StructureCanvas::SelectAtCaret() {
    if (auto element = drawing.ElementAt(caret.Place())) document.Select({*element});
}

void StructureCanvas::LeaveSelection(DrawingPoint direction) {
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
        int unit = int(settings.gridUnit);
        auto reveal = [&](QScrollBar* bar, int from, int to, int visible) {
            if (from * Scale() < bar->value()) bar->setValue(int(from * Scale()));
            if (to * Scale() > bar->value() + visible) bar->setValue(int(to * Scale()) - visible);
        };
        reveal(horizontalScrollBar(), place.x - unit, place.x + unit, viewport()->width());
        reveal(verticalScrollBar(), place.y - unit, place.y + unit, viewport()->height());
    }
    viewport()->update();
    Q_EMIT caretMoved();
}

void StructureCanvas::Type(const QString& letters) {
    try {
        caret.Type(letters.toStdString());
    } catch (const std::exception& error) {
        Q_EMIT failed(QString::fromUtf8(error.what()));
    }
    CaretChanged();
}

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
        case Qt::Key_Backspace: caret.DeletePrevious(); break;
        case Qt::Key_Delete: caret.DeleteNext(); break;
        case Qt::Key_Return:
        case Qt::Key_Enter: caret.BreakLine(); break;
        case Qt::Key_Escape:
            if (caret.Note() == 0) return false;
            document.Select({{ElementKind::note, caret.Note()}});
            break;
        default: {
            // Alt Gr writes letters with Ctrl and Alt.
            bool isCommand = isControl != bool(event.modifiers() & Qt::AltModifier);
            if (event.text().isEmpty() || !event.text()[0].isPrint() || isCommand) return false;
            if (event.key() == Qt::Key_Space && !caret.Text()) {
                SelectAtCaret();
            } else {
                Type(event.text());
            }
        }
    }
    CaretChanged();
    return true;
}

void StructureCanvas::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape && drag != Drag::none) {
        drag = Drag::none;
        return viewport()->update();
    }
    if (caret.IsShown() && PressCaretKey(*event)) return;
    int step = int(settings.gridUnit);
    auto go = [&](DrawingPoint direction) {
        if (event->modifiers() & Qt::ShiftModifier)
            return MoveSelection({direction.x * step, direction.y * step});
        LeaveSelection(direction);
    };
    switch (event->key()) {
        case Qt::Key_Tab: return SelectNext(false);
        case Qt::Key_Backtab: return SelectNext(true);
        case Qt::Key_F6: QAbstractScrollArea::focusNextPrevChild(true); return;
        case Qt::Key_Left: return go({-1, 0});
        case Qt::Key_Right: return go({1, 0});
        case Qt::Key_Up: return go({0, -1});
        case Qt::Key_Down: return go({0, 1});
        case Qt::Key_Plus: return SetZoomIndex(zoomIndex + 1);
        case Qt::Key_Minus: return SetZoomIndex(zoomIndex - 1);
        case Qt::Key_Return:
            for (ElementReference element : document.Universe().Selected()) {
                if (element.kind == ElementKind::table || element.kind == ElementKind::join)
                    return Q_EMIT elementActivated(element);
                if (element.kind == ElementKind::note) return EditNote(element.id);
            }
            return;
        default: QAbstractScrollArea::keyPressEvent(event);
    }
}

void StructureCanvas::EditNote(mavik::ElementId id) {
    const NoteShape& note = *drawing.FindNote(id);
    document.Select({});
    caret.PutAt({note.x, note.y});
    CaretChanged();
}

void StructureCanvas::inputMethodEvent(QInputMethodEvent* event) {
    if (!event->commitString().isEmpty()) Type(event->commitString());
    event->accept();
}

QVariant StructureCanvas::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled) return caret.IsShown();
    if (query != Qt::ImCursorRectangle) return QAbstractScrollArea::inputMethodQuery(query);
    QPointF place = QPointF(caret.Place().x, caret.Place().y) * Scale() + Origin();
    return QRectF(place, QSizeF(1, settings.gridUnit * Scale()));
}

void StructureCanvas::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    if (!drawing.HasSelection()) caret.Show();
    viewport()->update();
}

void StructureCanvas::focusOutEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusOutEvent(event);
    viewport()->update();
}
