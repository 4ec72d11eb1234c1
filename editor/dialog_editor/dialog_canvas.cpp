#include "editor/dialog_editor/dialog_canvas.h"

#include <orx_windows.h>

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <map>

#include "windows/dialogs/control_factory.h"
#include "windows/dialogs/controls/dialog_control.h"
#include "windows/engine_text.h"

static constexpr int margin = 12;  // around the dialog, in pixels
static constexpr int reach = 4;    // of an edge

DialogCanvas::DialogCanvas(const DialogBlock& shownBlock) : block(shownBlock) {
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
    setAccessibleName("Dialog");
}

void DialogCanvas::Show(std::size_t selectedLine) {
    selected = selectedLine;
    dragged.reset();
    Draw();
}

// What an expression tells can't be known here, so such a control stands where it can be seen.
QRect DialogCanvas::PlaceOf(std::size_t line) const {
    const DialogLine& shown = block.Lines()[line];
    auto number = [&](Measure measure, int otherwise) { return shown.Number(measure).value_or(otherwise); };
    QRect place(number(Measure::x, 4), number(Measure::y, 4), number(Measure::width, 60),
                number(Measure::height, 12));
    if (line == 0) place.moveTo(0, 0);
    return place;
}

QRect DialogCanvas::PixelsOf(const QRect& place) const {
    return units.ToPixels(place.x(), place.y(), place.width(), place.height()).translated(margin, margin);
}

// The window is never shown: its picture is.
void DialogCanvas::Draw() {
    struct Control {
        QWidget* widget;
        QRect place;
    };
    QWidget dialog;
    dialog.setFont(font());
    dialog.setPalette(palette());
    std::vector<Control> controls;
    ORX_DIALOG description{};
    description.missingPicture = "Picture";
    for (std::size_t line = 1; line < block.Lines().size(); line++) {
        const ControlKind* kind = block.Lines()[line].Kind();
        if (!kind || !kind->IsOnCanvas()) continue;
        std::string text = block.Lines()[line].Text().value_or("");
        if (kind->control == ORX_OK_BUTTON) text = "OK";
        if (kind->control == ORX_CANCEL_BUTTON) text = "Cancel";
        ORX_CONTROL control{};
        control.kind = kind->control;
        control.flags = kind->flags;
        control.text = text.c_str();
        QWidget* widget = makeControl(control, description);
        widget->setParent(&dialog);
        if (kind->control == ORX_GROUP_BOX) widget->lower();
        controls.push_back({widget, PlaceOf(line)});
    }
    // Macros' dialogs grow in the same way until their captions fit.
    units = DialogUnits::Of(font());
    auto fits = [&](const Control& control) {
        QSize size = PixelsOf(control.place).size();
        return dynamic_cast<DialogControl&>(*control.widget).FitsInto(size);
    };
    for (int step = 0; step < 17 && !std::ranges::all_of(controls, fits); step++) units = units.Grown(1.04);
    QRect whole = PixelsOf(PlaceOf(0));
    dialog.resize(whole.size().expandedTo({1, 1}));
    for (const Control& control : controls) {
        QRect pixels = PixelsOf(control.place).translated(-margin, -margin);
        control.widget->setGeometry(dynamic_cast<DialogControl&>(*control.widget).PlaceIn(pixels));
    }
    picture = QPixmap(dialog.size() * devicePixelRatioF());
    picture.setDevicePixelRatio(devicePixelRatioF());
    picture.fill(palette().color(QPalette::Window));
    dialog.render(&picture);
    setMinimumSize(whole.size() + QSize(2 * margin, 2 * margin));
    update();
}

void DialogCanvas::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    if (event->type() == QEvent::PaletteChange || event->type() == QEvent::FontChange) Draw();
}

void DialogCanvas::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), palette().color(QPalette::Mid));
    painter.drawPixmap(margin, margin, picture);
    const DialogLine& line = block.Lines()[selected];
    if (!line.Kind() || !line.Kind()->HasPlace()) return;
    QRect outline = PixelsOf(dragged.value_or(PlaceOf(selected))).adjusted(-1, -1, 0, 0);
    painter.setPen(QPen(palette().color(QPalette::Highlight), hasFocus() ? 2 : 1));
    painter.drawRect(outline);
    for (int x : {outline.left(), outline.center().x(), outline.right()}) {
        for (int y : {outline.top(), outline.center().y(), outline.bottom()}) {
            if (QPoint(x, y) == outline.center()) continue;
            painter.fillRect(x - 2, y - 2, 5, 5, palette().color(QPalette::Highlight));
        }
    }
}

// The smallest control there, so that a group box doesn't hide what it frames.
std::size_t DialogCanvas::LineAt(const QPoint& point) const {
    std::size_t found = 0;
    int smallest = 0;
    for (std::size_t line = 1; line < block.Lines().size(); line++) {
        const ControlKind* kind = block.Lines()[line].Kind();
        if (!kind || !kind->IsOnCanvas()) continue;
        QRect pixels = PixelsOf(PlaceOf(line));
        int area = pixels.width() * pixels.height();
        if (!pixels.contains(point) || (found && area > smallest)) continue;
        found = line;
        smallest = area;
    }
    return found;
}

// Of what is chosen: 0 is outside. The dialog itself has no place, only a size.
int DialogCanvas::EdgesAt(const QPoint& point) const {
    const ControlKind* kind = block.Lines()[selected].Kind();
    if (!kind || !kind->HasPlace()) return 0;
    QRect pixels = PixelsOf(PlaceOf(selected));
    if (!pixels.adjusted(-reach, -reach, reach, reach).contains(point)) return 0;
    int edges = 0;
    if (point.x() > pixels.right() - reach) edges |= right;
    if (point.y() > pixels.bottom() - reach) edges |= bottom;
    if (selected == 0) return edges;
    if (!(edges & right) && point.x() < pixels.left() + reach) edges |= left;
    if (!(edges & bottom) && point.y() < pixels.top() + reach) edges |= top;
    return edges ? edges : inside;
}

void DialogCanvas::ShowPointerFor(int edges) {
    switch (edges) {
        case 0: return unsetCursor();
        case inside: return setCursor(Qt::SizeAllCursor);
        case left:
        case right: return setCursor(Qt::SizeHorCursor);
        case top:
        case bottom: return setCursor(Qt::SizeVerCursor);
        case left | top:
        case right | bottom: return setCursor(Qt::SizeFDiagCursor);
        default: setCursor(Qt::SizeBDiagCursor);
    }
}

QRect DialogCanvas::Moved(int across, int down, int edges) const {
    QRect place = PlaceOf(selected);
    if (edges == inside) return place.translated(across, down);
    constexpr int smallest = 2;
    int endX = place.x() + place.width(), endY = place.y() + place.height();
    int x = edges & left ? std::min(place.x() + across, endX - smallest) : place.x();
    int y = edges & top ? std::min(place.y() + down, endY - smallest) : place.y();
    if (edges & right) endX = std::max(endX + across, x + smallest);
    if (edges & bottom) endY = std::max(endY + down, y + smallest);
    return {x, y, endX - x, endY - y};
}

void DialogCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    int edges = EdgesAt(event->pos());
    // An edge belongs to what is chosen, the inside to what lies there.
    if (edges == 0 || edges == inside) {
        if (std::size_t line = LineAt(event->pos()); line != selected) Q_EMIT chosen(line);
        edges = EdgesAt(event->pos());
    }
    pressedAt = event->pos();
    draggedEdges = edges;
}

void DialogCanvas::mouseMoveEvent(QMouseEvent* event) {
    if (!draggedEdges) return ShowPointerFor(EdgesAt(event->pos()));
    QPoint way = event->pos() - pressedAt;
    dragged = Moved(qRound(way.x() / units.width), qRound(way.y() / units.height), draggedEdges);
    update();
}

void DialogCanvas::mouseReleaseEvent(QMouseEvent*) {
    draggedEdges = 0;
    if (!dragged) return;
    QRect place = *dragged;
    dragged.reset();
    if (place != PlaceOf(selected)) Q_EMIT placed(place);
    update();
}

void DialogCanvas::keyPressEvent(QKeyEvent* event) {
    static const std::map<int, QPoint> ways{
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    auto way = ways.find(event->key());
    if (event->key() == Qt::Key_Escape && dragged) {
        draggedEdges = 0;
        dragged.reset();
        return update();
    }
    const ControlKind* kind = block.Lines()[selected].Kind();
    if (way == ways.end() || !kind || !kind->HasPlace()) return QWidget::keyPressEvent(event);
    bool sizes = selected == 0 || event->modifiers() & Qt::ShiftModifier;
    int distance = event->modifiers() & Qt::ControlModifier ? 8 : 1;
    Q_EMIT placed(
        Moved(way->second.x() * distance, way->second.y() * distance, sizes ? right | bottom : inside));
}

// Tab goes through the controls, as it does in the finished dialog, and then out of it.
bool DialogCanvas::focusNextPrevChild(bool next) {
    auto isOnCanvas = [&](std::size_t line) {
        return block.Lines()[line].Kind() && block.Lines()[line].Kind()->IsOnCanvas();
    };
    std::size_t line = selected;
    do {
        line += next ? 1 : std::size_t(-1);
        if (line >= block.Lines().size()) return QWidget::focusNextPrevChild(next);
    } while (line > 0 && !isOnCanvas(line));
    Q_EMIT chosen(line);
    return true;
}
