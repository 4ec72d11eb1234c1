#pragma once

#include <QObject>

#include "designeragent/windows/structure/structure_canvas.h"

class QDropEvent;
class QMimeData;
class QMouseEvent;
class StructureEditing;
class UniverseWindows;

// Drag and drop in the structure. With Alt or across the edge, tables and columns are dragged to the class
// tree, another universe or another program. Elements, and what the browsers offer, can be dropped on the
// drawing.
class StructureDrag : public QObject {
    Q_OBJECT

public:
    StructureDrag(UniverseWindows& ofUniverse, StructureCanvas& shownCanvas, StructureEditing& edited);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool StartsDragAndDrop(const QMouseEvent& event) const;
    void DragOut();
    QMimeData* Dragged();
    std::function<void()> ActionFor(const QDropEvent& event);
    void Move(DrawingPoint to);

    UniverseWindows& universe;
    UniverseDocument& document;
    StructureCanvas& canvas;
    StructureEditing& editing;
    std::optional<reporting::ElementReference> pressed;  // a table, while the button is down
    DrawingPoint start;
    reporting::Selection dragged;
};
