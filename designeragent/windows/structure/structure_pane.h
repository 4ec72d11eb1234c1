#pragma once

#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/structure/structure_editing.h"
#include "designeragent/windows/structure/structure_views.h"

// The content of the structure window: the drawing of tables and joins and the lists above it, with their
// commands.
class StructurePane : public DesignerPane {
    Q_OBJECT

public:
    explicit StructurePane(UniverseWindows& ofUniverse);

    StructureCanvas& Canvas() { return views->Canvas(); }
    StructureViews& Views() { return *views; }
    void SetActive(bool isActive) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void DocumentChanged(DocumentChange change);
    void AddCanvas(StructureCanvas* canvas);
    std::vector<DesignerCommand> CommandsForSelection() const;  // in the menu of the drawing
    void AddLists(StructureListArea* lists);
    void AddCommands();
    void AddViewCommands();
    void AddListCommands();
    void Open(reporting::ElementReference element);
    reporting::Cardinality CardinalityOf(const reporting::JoinValues& join);
    void JoinColumns(const DrawnLink& link);
    void AddColumn(const DrawnLink& link);
    void ShowOtherColumns(const reporting::Selection& elements);
    void ShowCaretPlace();

    UniverseDocument& document;
    StructureViews* views;
    StructureEditing editing;
    bool isInFront = false;  // then the formula bar shows its joins
    Subscription subscription;
};
