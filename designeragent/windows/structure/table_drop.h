#pragma once

#include <QObject>
#include <optional>

#include "reporting/universe/structure_elements.h"

class QMimeData;
class StructurePane;

// Drag and drop from a browser to a free place of the structure.
class TableDrop : public QObject {
    Q_OBJECT

public:
    explicit TableDrop(StructurePane* pane);  // null: it isn't open
    ~TableDrop() override;

    // Runs the drag. Returns the place of the drop, or nothing if that wasn't a free place of the structure.
    std::optional<reporting::GridPoint> Run(QMimeData* dragged);
    std::optional<reporting::GridPoint> Run(const QString& text);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    StructurePane* structure;
    std::optional<reporting::GridPoint> place;
};
