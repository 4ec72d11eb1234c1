#pragma once

#include <QObject>

namespace reporting {
class Progress;
}
class StructureCanvas;

// Lets the status bar tell where the mouse is in a drawing.
class MousePlace : public QObject {
    Q_OBJECT

public:
    MousePlace(StructureCanvas& ofCanvas, reporting::Progress& shown);
    ~MousePlace() override;

protected:
    bool eventFilter(QObject* viewport, QEvent* event) override;

private:
    StructureCanvas& canvas;
    reporting::Progress& progress;
};
