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
    void AddEditCommands();
    mavik::Selection SelectedElements() const;
    mavik::Selection SelectedToCopy() const;
    void Copy();
    void Cut();
    bool DeleteSelected(const char* commandName);  // false: its user doesn't want to
    void PasteAt(const std::string& block, DrawingPoint corner);
    void ShowCaretPlace();
    void ShowOtherColumns();

    UniverseDocument& document;
    StructureCanvas* canvas;
    bool isInFront = false;  // then the formula bar shows its joins
    Subscription subscription;
};
