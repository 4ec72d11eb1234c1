#pragma once

#include <QObject>

#include "designeragent/windows/structure/structure_canvas.h"

class QDropEvent;
class QMimeData;
class QMouseEvent;
class StructureEditing;
class UniverseWindows;

// Drags tables and columns out of a drawing, with Alt or across its edge: to the class tree, to another
// universe or into another program. And takes tables from there.
class StructureDrag : public QObject {
    Q_OBJECT

public:
    StructureDrag(UniverseWindows& ofUniverse, StructureCanvas& shownCanvas, StructureEditing& edited);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool LeadsOut(const QMouseEvent& event) const;
    void DragOut();
    QMimeData* Dragged();
    void Drop(const QDropEvent& event);
    void Move(DrawingPoint to);

    UniverseWindows& universe;
    UniverseDocument& document;
    StructureCanvas& canvas;
    StructureEditing& editing;
    std::optional<reporting::ElementReference> pressed;  // a table, while the button is down
    DrawingPoint start;
    reporting::Selection dragged;
};
