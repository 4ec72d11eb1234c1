/*
 * Watches the canvas's viewport and reports the mouse's place in drawing units to the progress
 * display, or nothing once the mouse leaves.
 */
#include "designeragent/windows/structure/mouse_place.h"

#include <QMouseEvent>

#include "designeragent/windows/structure/structure_canvas.h"
#include "reporting/application/progress.h"

MousePlace::MousePlace(StructureCanvas& ofCanvas, reporting::Progress& shown)
    : QObject(&ofCanvas), canvas(ofCanvas), progress(shown) {
    // Without tracking, Qt sends moves only while a button is pressed.
    canvas.viewport()->setMouseTracking(true);
    canvas.viewport()->installEventFilter(this);
}

MousePlace::~MousePlace() {
    // Clears the last place. As the canvas owns this object, `progress` has to outlive the canvas.
    progress.ShowMouse(std::nullopt);
}

bool MousePlace::eventFilter(QObject* viewport, QEvent* event) {
    if (event->type() == QEvent::MouseMove) {
        DrawingPoint place = canvas.PointAt(static_cast<QMouseEvent*>(event)->position());
        progress.ShowMouse(reporting::Progress::Point{place.x, place.y});
    }
    if (event->type() == QEvent::Leave) progress.ShowMouse(std::nullopt);
    // The base class returns false, so the viewport still gets the events.
    return QObject::eventFilter(viewport, event);
}
