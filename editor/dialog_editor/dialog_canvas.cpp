/*
 * Draws a dialog into a pixmap with real control widgets that never appear on the screen, and
 * turns the mouse and the keyboard into changes of the design. The design is only a constant
 * reference here: each change leaves as a function in the signal `wanted`. Draw also finds
 * `units`, with which painting, hit tests and drags convert between dialog units and pixels, so it
 * has to run before they make sense. Pressing, moving and releasing the mouse share pressedAt,
 * draggedTo, draggedEdges and isDragging; until the release, a drag is only a preview that Dragged
 * computes and paintEvent outlines.
 */
#include "editor/dialog_editor/dialog_canvas.h"

#include <orx_windows.h>

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <algorithm>
#include <map>

#include "windows/dialogs/bmp_file.h"
#include "windows/dialogs/control_factory.h"
#include "windows/dialogs/controls/dialog_control.h"
#include "windows/dialogs/controls/picture_box.h"
#include "windows/dialogs/dialog_layout.h"
#include "windows/engine_text.h"

static constexpr int margin = 12;  // around the dialog, in pixels
static constexpr int reach = 4;    // pixels around an edge where the mouse can drag it
static constexpr int grid = 4;     // in dialog units

DialogCanvas::DialogCanvas(const DialogDesign& shownDesign) : design(shownDesign) {
    // Strong focus lets Tab as well as a click reach the canvas, and mouse tracking reports
    // movement without a pressed button, which the pointer's shape over edges depends on. Nothing
    // is drawn yet: the picture is empty and the units are 1 by 1 until the first Draw.
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
    setAccessibleName("Dialog");
}

void DialogCanvas::Refresh() {
    // A drag can't go on after a change, as the control that it began with may have moved or gone.
    draggedEdges = 0;
    isDragging = false;
    Draw();
}

void DialogCanvas::SnapToGrid(bool snaps) {
    snapsToGrid = snaps;
    Draw();
}

QRect DialogCanvas::PixelsOf(const Place& place) const {
    // The result is in the widget's coordinates. The picture itself has no margin, so code that
    // draws into it shifts the result back by the margin.
    return units.ToPixels(place.x, place.y, place.width, place.height).translated(margin, margin);
}

// ---- Drawing

namespace {

// A control for a single call of Draw. The widget belongs to the hidden dialog, its parent, and is
// deleted with it.
struct DrawnControl {
    QWidget* widget;
    Place place;
    bool isLabel;

    // Throws std::bad_cast if the widget is no DialogControl.
    DialogControl& Control() const { return dynamic_cast<DialogControl&>(*widget); }
};

DrawnControl makeDrawn(const DialogLine& line, QWidget& dialog) {
    const ControlKind& kind = *line.Kind();
    std::string text = line.Text().value_or("");
    if (kind.control == ORX_OK_BUTTON) text = "OK";
    if (kind.control == ORX_CANCEL_BUTTON) text = "Cancel";
    ORX_DIALOG description{};
    description.missingPicture = "Picture";
    ORX_CONTROL control{};
    control.kind = kind.control;
    control.flags = kind.flags;
    // `control` only borrows the characters of `text`, so the string must outlive the call of
    // makeControl. Items are left out here, as they are one string separated by tabs, and are set
    // one by one below.
    control.text = kind.HasItems() ? "" : text.c_str();
    const DrawnControl drawn{makeControl(control, description), placeOf(line), kind.control == ORX_LABEL};
    drawn.widget->setParent(&dialog);
    if (kind.HasItems()) drawn.Control().SetItems(fromEngineText(text).split('\t'));
    if (auto* box = dynamic_cast<PictureBox*>(drawn.widget))
        box->SetPicture(readBmpFile(fromEngineText(text)));
    // Otherwise a group box that is written after its controls would be painted over them.
    if (kind.IsFrame()) drawn.widget->lower();
    return drawn;
}

// The units grow until all captions fit, as in a running macro. Sizes are converted without their positions,
// as rounding would change them when a control is moved.
DialogUnits unitsFor(const std::vector<DrawnControl>& controls, const Place& whole, const QWidget& canvas) {
    // Whether every control has room for its content at these units. Labels are passed over unless
    // labelsCount is set.
    const auto shows = [&](const DialogUnits& grown, bool labelsCount) {
        return std::ranges::all_of(controls, [&](const DrawnControl& control) {
            const QSize size = grown.ToPixels(0, 0, control.place.width, control.place.height).size();
            return (control.isLabel && !labelsCount) || control.Control().FitsInto(size);
        });
    };
    const QSize room(canvas.screen()->availableSize().width(), QWIDGETSIZE_MAX);  // it scrolls vertically
    return unitsThatShow(DialogUnits::Of(canvas.font()), {whole.width, whole.height}, room, shows);
}

}  // namespace

// Renders a window that is never shown into the picture.
void DialogCanvas::Draw() {
    QWidget dialog;
    dialog.setFont(font());
    dialog.setPalette(palette());
    std::vector<DrawnControl> controls;
    for (const DialogLine& line : design.Block().Lines())
        if (line.IsOnCanvas()) controls.push_back(makeDrawn(line, dialog));
    const Place place = placeOf(design.Line(0));
    // Has to come before the first call of PixelsOf, which converts with these units.
    units = unitsFor(controls, place, *this);
    const QSize size = PixelsOf(place).size();
    // A pixmap without width or height would be null, and nothing could be painted on it.
    dialog.resize(size.expandedTo({1, 1}));
    for (const DrawnControl& control : controls) {
        const QRect pixels = PixelsOf(control.place).translated(-margin, -margin);
        control.widget->setGeometry(control.Control().PlaceIn(pixels));
    }
    // The pixmap has device pixels, but is painted at its logical size: with a ratio of 1.5, a
    // dialog of 200 by 100 gets 300 by 150 pixels and still covers 200 by 100.
    picture = QPixmap(dialog.size() * devicePixelRatioF());
    picture.setDevicePixelRatio(devicePixelRatioF());
    picture.fill(palette().color(QPalette::Window));
    if (snapsToGrid) DrawGrid();
    // The dialog's own background is left out, as it would cover the grid that is already in the
    // picture.
    dialog.render(&picture, {}, {}, QWidget::DrawChildren);
    setMinimumSize(size + QSize(2 * margin, 2 * margin));
    update();
}

void DialogCanvas::DrawGrid() {
    QPainter painter(&picture);
    painter.setPen(palette().color(QPalette::Mid));
    const Place whole = placeOf(design.Line(0));
    // Counts in dialog units, so that the points are where Snapped puts an edge. Both loops begin
    // one step inside, which keeps the left and upper edges free of points.
    for (int x = grid; x < whole.width; x += grid)
        for (int y = grid; y < whole.height; y += grid)
            painter.drawPoint(PixelsOf({x, y, 1, 1}).topLeft() - QPoint(margin, margin));
}

void DialogCanvas::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    // The picture contains colours and fonts, and the units depend on the font, so a repaint alone
    // wouldn't do.
    if (event->type() == QEvent::PaletteChange || event->type() == QEvent::FontChange) Draw();
}

void DialogCanvas::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), palette().color(QPalette::Mid));
    painter.drawPixmap(margin, margin, picture);
    const QColor colour = palette().color(QPalette::Highlight);
    painter.setPen(QPen(colour, hasFocus() ? 2 : 1));
    // While a band is pulled, only the band is outlined.
    if (isDragging && draggedEdges == band) return painter.drawRect(QRect(pressedAt, draggedTo).normalized());

    const Place before = placeOf(design.Chosen()), after = Dragged();
    for (int control : design.Selection().All()) {
        const DialogLine& line = design.Line(control);
        if (!line.IsOnCanvas()) continue;
        Place place = placeOf(line);
        // When controls are moved, all chosen ones are outlined at the same distance: if the last
        // one goes from x 10 to 14, the others are shown 4 units further right. When an edge is
        // dragged, only the last one changes, and the others keep their outlines.
        if (draggedEdges == inside || draggedEdges == 0) {
            place.x += after.x - before.x;
            place.y += after.y - before.y;
        }
        painter.drawRect(PixelsOf(place).adjusted(-1, -1, 0, 0));
    }
    if (!design.Chosen().Kind() || !design.Chosen().Kind()->HasPlace()) return;
    QRect outline = PixelsOf(after).adjusted(-1, -1, 0, 0);
    painter.drawRect(outline);
    // Three by three points without the centre make eight handles. Only the last chosen control
    // gets them, as EdgesAt looks at no other.
    for (int x : {outline.left(), outline.center().x(), outline.right()}) {
        for (int y : {outline.top(), outline.center().y(), outline.bottom()}) {
            if (QPoint(x, y) == outline.center()) continue;
            painter.fillRect(x - 2, y - 2, 5, 5, colour);
        }
    }
}

// ---- The mouse

// A chosen control has precedence, then the smallest one, so that a group box doesn't hide its controls.
int DialogCanvas::ControlAt(const QPoint& point) const {
    int found = 0, smallest = 0;
    for (const DialogLine& line : design.Block().Lines()) {
        QRect pixels = PixelsOf(closedPlaceOf(design.Block(), line));
        if (!line.IsOnCanvas() || !pixels.contains(point)) continue;
        bool isFrame = line.IsFrame();
        // A chosen group box doesn't end the search, or the controls in it couldn't be clicked any
        // more.
        if (!isFrame && design.Selection().Has(line.id)) return line.id;
        int area = pixels.width() * pixels.height();
        // In a box of 8000 pixels, a button of 700 is found whichever line comes first. Of two
        // equal areas, the later line wins.
        if (found && area > smallest) continue;
        found = line.id;
        smallest = area;
    }
    return found;
}

// The edges of the chosen control at a point, or `inside`; 0: the point is outside. The dialog itself has no
// position, so that only its right and lower edges can be dragged.
int DialogCanvas::EdgesAt(const QPoint& point) const {
    const DialogLine& chosen = design.Chosen();
    if (!chosen.Kind() || !chosen.Kind()->HasPlace()) return 0;
    QRect pixels = PixelsOf(placeOf(chosen));
    if (!pixels.adjusted(-reach, -reach, reach, reach).contains(point)) return 0;
    int edges = 0;
    // Right and bottom go first, and left and top count only without them, so that a tiny control
    // can still be enlarged: with 6 pixels from 0 to 5, x from 2 on is the right edge.
    if (point.x() > pixels.right() - reach) edges |= right;
    if (point.y() > pixels.bottom() - reach) edges |= bottom;
    // In the middle of the dialog this is 0 and not `inside`, so that a press there can begin a
    // band.
    if (chosen.id == 0) return edges;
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
        // Right with top, or left with bottom: EdgesAt doesn't combine opposite edges.
        default: setCursor(Qt::SizeBDiagCursor);
    }
}

int DialogCanvas::Snapped(int position) const {
    // To the nearest multiple: 5 becomes 4, and 7 becomes 8. An integer division would cut off
    // before qRound could round.
    return snapsToGrid ? qRound(double(position) / grid) * grid : position;
}

// The last chosen control's place while it is dragged.
Place DialogCanvas::Dragged() const {
    constexpr int smallest = 2;
    Place place = placeOf(design.Chosen());
    if (!isDragging || draggedEdges == band) return place;
    const int across = qRound((draggedTo.x() - pressedAt.x()) / units.width);
    const int down = qRound((draggedTo.y() - pressedAt.y()) / units.height);
    if (draggedEdges == inside) {
        // A direction without movement doesn't snap, so that a control at y 13 isn't pulled to 12
        // while it is moved sideways.
        if (across) place.x = Snapped(place.x + across);
        if (down) place.y = Snapped(place.y + down);
        return place;
    }
    // The opposite edge stays where it is. With x 10 and width 40, the left edge stops at 48
    // however far it is dragged, which leaves a width of 2.
    int endX = place.Right(), endY = place.Bottom();
    if (draggedEdges & left) place.x = std::min(Snapped(place.x + across), endX - smallest);
    if (draggedEdges & top) place.y = std::min(Snapped(place.y + down), endY - smallest);
    if (draggedEdges & right) endX = std::max(Snapped(endX + across), place.x + smallest);
    if (draggedEdges & bottom) endY = std::max(Snapped(endY + down), place.y + smallest);
    place.width = endX - place.x;
    place.height = endY - place.y;
    return place;
}

void DialogCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const bool adds = event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    int edges = adds ? 0 : EdgesAt(event->pos());
    // Inside the chosen control, there may be another one at the point.
    if (edges == 0 || edges == inside) {
        const int control = ControlAt(event->pos());
        Q_EMIT wanted([=](DialogDesign& changed) {
            if (adds) {
                changed.Toggle(control);
            } else if (changed.Selection().Has(control)) {
                changed.ChooseLast(control);  // all chosen controls can be dragged
            } else {
                changed.Choose(control);
            }
            return Refusal();
        });
        // A control that was hit can be dragged with the same press, unless Shift or Ctrl only
        // toggled it. If none was hit, the dialog itself is now chosen, so that EdgesAt finds its
        // edges; away from these, a band begins.
        edges = control && !adds ? inside : 0;
        if (!control && !adds) edges = EdgesAt(event->pos());  // of the dialog
        if (!control && !edges) edges = band;
    }
    // Stored after `wanted`, as a Refresh in answer to it would clear draggedEdges again.
    pressedAt = draggedTo = event->pos();
    draggedEdges = edges;
}

void DialogCanvas::mouseMoveEvent(QMouseEvent* event) {
    if (!draggedEdges) return ShowPointerFor(EdgesAt(event->pos()));
    draggedTo = event->pos();
    // A click with a slightly unsteady hand is no drag: 1 pixel across and 1 down don't count yet,
    // 2 and 1 do. Once set, it stays set even if the mouse returns.
    isDragging |= (draggedTo - pressedAt).manhattanLength() > 2;
    update();
}

void DialogCanvas::mouseReleaseEvent(QMouseEvent*) {
    // Dragged reads isDragging and draggedEdges, so it has to be called before they are reset
    // below.
    const Place before = placeOf(design.Chosen()), after = Dragged();
    const bool wasDragging = std::exchange(isDragging, false);
    const int edges = std::exchange(draggedEdges, 0);
    if (!wasDragging) {
        // A click on one of several chosen controls chooses it alone.
        if (edges != inside) return;
        Q_EMIT wanted([](DialogDesign& changed) {
            changed.Choose(changed.Selection().Last());
            return Refusal();
        });
    } else if (edges == band) {
        QRect pixels = QRect(pressedAt, draggedTo).normalized().translated(-margin, -margin);
        // Fractions are cut off and 1 is added, so that even a thin band covers a unit: at 2
        // pixels per unit, a width of 5 becomes 3.
        Place touched{int(pixels.x() / units.width), int(pixels.y() / units.height),
                      int(pixels.width() / units.width) + 1, int(pixels.height() / units.height) + 1};
        Q_EMIT wanted([=](DialogDesign& changed) {
            changed.ChooseIn(touched);
            return Refusal();
        });
    } else if (edges == inside) {
        // Passes the distance and not the place, as all chosen controls move by it.
        Q_EMIT wanted(
            [=](DialogDesign& changed) { return changed.MoveBy(after.x - before.x, after.y - before.y); });
    } else {
        Q_EMIT wanted([=](DialogDesign& changed) { return changed.SetPlace(after); });
    }
}

void DialogCanvas::mouseDoubleClickEvent(QMouseEvent*) {
    Q_EMIT editing();
}

// ---- The keyboard

void DialogCanvas::keyPressEvent(QKeyEvent* event) {
    static const std::map<int, QPoint> ways{
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return Q_EMIT editing();
    if (event->key() == Qt::Key_Escape) {
        // Escape first gives up a drag, and chooses the dialog only if there was none. With no
        // edges held, neither further movement nor the release changes anything.
        draggedEdges = 0;
        if (std::exchange(isDragging, false)) return update();
        return Q_EMIT wanted([](DialogDesign& changed) {
            changed.Choose(0);
            return Refusal();
        });
    }
    auto way = ways.find(event->key());
    if (way == ways.end() || event->modifiers() & Qt::AltModifier) return QWidget::keyPressEvent(event);
    // With no control chosen, the arrows size the dialog itself, even without Shift.
    bool sizes = design.Selection().All().empty() || event->modifiers() & Qt::ShiftModifier;
    // One unit, or 8 with Ctrl. Neither snaps to the grid.
    QPoint by = way->second * (event->modifiers() & Qt::ControlModifier ? 2 * grid : 1);
    Q_EMIT wanted([=](DialogDesign& changed) {
        return sizes ? changed.SizeBy(by.x(), by.y()) : changed.MoveBy(by.x(), by.y());
    });
}

// Tab goes through the controls as in the finished dialog, and then leaves the canvas.
bool DialogCanvas::focusNextPrevChild(bool next) {
    bool hasMoved = false;
    // `hasMoved` is captured by reference, so the receiver must run the function before the signal
    // returns. If it stays false, the focus leaves the canvas.
    Q_EMIT wanted([&](DialogDesign& changed) {
        hasMoved = changed.ChooseNext(next);
        return Refusal();
    });
    return hasMoved || QWidget::focusNextPrevChild(next);
}
