#pragma once

#include <QObject>
#include <optional>

#include "reporting/universe/structure_elements.h"

class QMimeData;
class StructurePane;

// Drags something from a browser onto the structure beside it. Items that stand there take nothing.
class TableDrop : public QObject {
    Q_OBJECT

public:
    explicit TableDrop(StructurePane* pane);  // null: it isn't open
    ~TableDrop() override;

    // Waits until the user lets go. Nothing: it wasn't on a free place of the structure.
    std::optional<reporting::GridPoint> Run(QMimeData* dragged);
    std::optional<reporting::GridPoint> Run(const QString& text);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    StructurePane* structure;
    std::optional<reporting::GridPoint> place;
};
