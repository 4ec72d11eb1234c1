#pragma once

#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/structure_canvas.h"

// The content of the structure window: the drawing of tables and joins, with its commands.
class StructurePane : public DesignerPane {
    Q_OBJECT

public:
    explicit StructurePane(UniverseWindows& ofUniverse);

    StructureCanvas& Canvas() { return *canvas; }
    void SetActive(bool isActive) override;

private:
    void AddCommands();
    void JoinRows(StructureCanvas::Row from, StructureCanvas::Row to);
    void DeleteSelected();
    void ShowOtherColumns();
    bool HasSelection() const;

    UniverseDocument& document;
    StructureCanvas* canvas;
    bool isInFront = false;  // then the formula bar shows its joins
    Subscription subscription;
};
